import { useCallback, useRef, useState } from 'react';

import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import type { DirectoryCommunity } from './directoryCommunity';

export interface OpenCommunityOptions {
  /** The page may be used, and still shows what the member pressed on. */
  isReady: boolean;
  isCurrent: () => boolean;
  filter: string;
  /** The member belongs to these. */
  joined: readonly DirectoryCommunity[];
  onSelectCommunity: (communityId: string) => Promise<boolean>;
  navigate: Navigate;
}

/** Opens a community, one's own only once it's the current one. Whoever does something else meanwhile stays. */
export function useOpenCommunity(options: OpenCommunityOptions) {
  const latest = useLatest(options);
  const lastPress = useRef(0);
  const [error, setError] = useState('');

  const open = useCallback(
    async ({ id }: DirectoryCommunity) => {
      const press = ++lastPress.current;
      const { isCurrent, filter, joined, onSelectCommunity, navigate } = latest.current;
      const isWanted = () =>
        isCurrent() &&
        latest.current.isReady &&
        latest.current.filter === filter &&
        lastPress.current === press;
      if (!isWanted()) return;
      setError('');
      const isSelected = !joined.some((community) => community.id === id) || (await onSelectCommunity(id));
      if (!isWanted()) return;
      if (isSelected) navigate('community', id);
      else setError(mobileUserCopy('服务端未确认该社群成员身份，请刷新后重试'));
    },
    [latest],
  );
  return { open, error };
}
