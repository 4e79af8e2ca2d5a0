import { memo, useEffect, useLayoutEffect } from 'react';
import { View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { detailScreens } from '../../social/plaza/plazaItem';
import { Button } from '../../ui/widgets';
import { subscribeIOSBookmarkChange } from '../social/bookmarkChanges';
import { useStay } from '../useStay';
import { createRowInteraction, standingOf } from './createRowInteraction';
import type { FeedItem } from './feedPage';
import { FallbackLink, SocialFeedRow } from './SocialFeedRow';
import { useFeedItemShare } from './usePublicContentShare';

export interface SocialPlazaItemProps {
  item: FeedItem;
  token: string;
  navigate: Navigate;
  onMessage: (text: string) => void;
}

export const SocialPlazaItem = memo(function SocialPlazaItem(props: SocialPlazaItemProps) {
  const { item, token, navigate, onMessage } = props;
  const { subjectType, subjectId, community, publisher } = item;
  const latest = useLatest(props);
  const row = useScoped([token, subjectId, community.id], () => createRowInteraction(() => latest.current));
  const { confirmed, running, unverified, changedElsewhere } = useViewState(row);
  const stay = useStay(token, [row]);
  const { share, sharing, fallbackUrl } = useFeedItemShare(item, token, onMessage);

  useLayoutEffect(() => row.open(stay), [row, stay]);
  useEffect(() => {
    if (subjectType === 'post') return subscribeIOSBookmarkChange(token, subjectId, row.noteChangeElsewhere);
  }, [row, token, subjectType, subjectId]);
  useEffect(() => {
    if (changedElsewhere && stay.active && !running) void row.reconcile(false);
  }, [row, stay, changedElsewhere, running]);

  return (
    <View>
      <SocialFeedRow
        item={item}
        {...standingOf(item, confirmed)}
        busy={running !== null || unverified}
        shareBusy={sharing}
        onLike={() => void row.toggle('like')}
        onSave={() => void row.toggle('save')}
        onOpen={() => navigate(detailScreens[subjectType], subjectId)}
        onCommunity={() => navigate('community', community.id)}
        onAuthor={() => navigate('author', publisher.userId)}
        onShare={share}
      />
      {unverified && (
        <Button
          title="查询当前互动状态"
          variant="light"
          disabled={running !== null}
          onPress={() => void row.reconcile()}
        />
      )}
      <FallbackLink url={fallbackUrl} />
    </View>
  );
});
