/*
 * Lays out the signed-in user's own referral above the list of people they invited. State and
 * actions come from `useReferralPanel`; this component only decides which blocks fit that state
 * and passes presses back as `act`, `refresh` or `loadMore`. The list is drawn only once the
 * overview is there, so a failure that clears the overview hides the rows too.
 */
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import {
  Button,
  Card,
  Empty,
  Notice,
  Outcome,
  Row,
  Screen,
  SectionTitle,
  SkeletonRows,
  SpacedButton,
} from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { IOSReferralPoster } from './IOSReferralPoster';
import { personalReferralsEnabled } from './personalReferral';
import { ReferralCard } from './ReferralCard';
import { useReferralPanel } from './useReferralPanel';

export interface IOSPersonalReferralPanelProps {
  token: string;
  accountId: string;
  header: ReactNode;
  footer: ReactNode;
}

export function IOSPersonalReferralPanel({
  token,
  accountId,
  header,
  footer,
}: IOSPersonalReferralPanelProps) {
  const text = useTextStyles();
  const panel = useReferralPanel(accountId, token);
  const { overview, posterSource, list, busy, loading, createPending, message, act, refresh } = panel;
  // Gates the poster and the notice about closed features. Reading one's own referral goes on
  // either way.
  const isOpen = personalReferralsEnabled();

  // The button to open a referral needs a loaded overview without a profile and no pending
  // opening. Without the last condition, an opening whose answer was lost could be submitted
  // twice. Both titles of the button above it run the same `refresh`, so asking for the result is
  // a read. The count uses `??`, so 0 is shown as 0 and only a missing number is worded as
  // unavailable.
  const ownReferral = (
    <>
      {header}
      <SectionTitle>个人邀请</SectionTitle>
      {!isOpen && <Notice>可查询本人的邀请资料；公开邀请、复制、分享和海报暂未开放。</Notice>}
      {message !== '' && <Outcome>{message}</Outcome>}
      {createPending && <Notice>开通结果待核对，只查询原结果，不重复申请。</Notice>}
      {(createPending || panel.failed) && (
        <SpacedButton
          title={createPending ? '查询开通结果' : '重试个人邀请'}
          variant="light"
          disabled={busy}
          onPress={refresh}
        />
      )}
      {loading && <SkeletonRows />}
      {overview && (
        <Row
          title="邀请成功注册人数"
          value={String(overview.invitedRegistrationCount ?? '暂时无法查询')}
          meta="以实际成功注册记录统计为准"
        />
      )}
      {overview?.profile && <ReferralCard profile={overview.profile} busy={busy} onPassOn={act} />}
      {overview && !overview.profile && !createPending && (
        <Button title="开通个人邀请" disabled={busy} onPress={() => act('create')} />
      )}
      {isOpen && posterSource && <IOSReferralPoster profile={posterSource} {...{ accountId, token }} />}
    </>
  );

  // `ownReferral` is passed as `keptAbove`, apart from the virtualised rows. Pulling to refresh
  // waits until an overview exists; before that, the buttons in that block do the retrying. The
  // cards are keyed by position, which suits them as long as they hold no state of their own. The
  // empty text needs a finished load and a total of 0, so it can't flash up during a reload.
  return (
    <Screen
      virtualized
      refreshing={loading || list.loading}
      onRefresh={refresh}
      pullable={overview !== null}
      keptAbove={ownReferral}
    >
      <SectionTitle>我邀请的用户</SectionTitle>
      {list.error !== '' && <Notice>{list.error}</Notice>}
      {list.loading && <SkeletonRows />}
      {overview && list.loaded && (
        <>
          {!list.loading && list.total === 0 && <Empty>暂无成功注册的邀请记录</Empty>}
          {list.visibleItems.map(({ publicId, displayName, registeredAt }, place) => (
            <Card key={place}>
              <Text style={text.headline}>{displayName}</Text>
              <Text style={text.footnote}>{`${publicId} · ${registeredAt}`}</Text>
            </Card>
          ))}
          <Notice>{`已显示 ${list.visibleItems.length} / 共 ${list.total} 条注册记录`}</Notice>
        </>
      )}
      {list.error !== '' && <Button title="重试邀请记录" variant="light" disabled={busy} onPress={refresh} />}
      {overview && list.hasMore && (
        <Button title="更多邀请记录" variant="light" disabled={busy} onPress={panel.loadMore} />
      )}
      {footer}
    </Screen>
  );
}
