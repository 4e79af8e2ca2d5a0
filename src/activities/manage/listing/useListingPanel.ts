import { useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { askToDropReason, CLOSE } from './askToDropReason';
import type { ActivityListingClient, ListingOutcome } from './createActivityListingClient';
import { type ListingScope, openActivityListingClient } from './openActivityListingClient';

const YES = { text: '确认' };

const askToUnlist = () =>
  isConfirmed('下架活动？', '停止公开展示及新报名；既有报名、订单、签到和退款权利均保留，不触发退款。', YES);
const askToRelist = () =>
  isConfirmed('重新上架活动？', '活动将恢复公开展示；是否可以报名仍由活动状态、截止时间和名额决定。', YES);
const askToLeaveRecord = () =>
  isConfirmed(
    '上次操作尚未确认',
    '记录会保留，关闭不会再次提交。请稍后核对原活动，不要重复操作。',
    CLOSE,
    '继续核对',
  );

export function useListingPanel(scope: ListingScope) {
  const [open, setOpen] = useState(false);
  const [outcome, setOutcome] = useState<ListingOutcome | null>(null);
  const [reason, setReason] = useState('');
  const latest = useLatest({ outcome, reason });
  const unsettled = outcome?.state === 'pending' || outcome?.state === 'current_state';
  const hasReason = reason.trim() !== '';

  function fold(): void {
    setOpen(false);
    setOutcome(null);
  }
  const { isCurrent, busy, asking, message, failed, run, askAndRun } = useOperation([], {
    sentenceFor: nonpaymentError,
    onLeave: fold,
  });

  async function show(
    running: RunningOperation,
    call: (client: ActivityListingClient) => Promise<ListingOutcome>,
  ) {
    setOutcome(null);
    const result = await call(openActivityListingClient(scope, running.isCurrent));
    if (!running.isCurrent()) return;
    setOutcome(result);
    // The phone's record has it. An older one that is still open takes no other.
    if (result.state !== 'ready') setReason('');
  }

  function load(): void {
    void run((running) => {
      setOpen(true);
      return show(running, (client) => client.load());
    });
  }

  function change(): void {
    if (!outcome) return;
    const { activity } = outcome;
    void askAndRun(activity.isListed ? askToUnlist : askToRelist, async (running) => {
      if (latest.current.outcome !== outcome || latest.current.reason !== reason) {
        return '内容或页面已变化，请重新核对后确认。';
      }
      return show(running, (client) => client.change(activity, !activity.isListed, reason));
    });
  }

  function leave(): void {
    fold();
    setReason('');
  }

  function close(): void {
    if (!open || busy || asking || !isCurrent()) return;
    if (!unsettled && !hasReason) return leave();
    void askAndRun(unsettled ? askToLeaveRecord : askToDropReason, async () => leave());
  }

  useAndroidLocalBack('manageActivities', open, close);
  // The shell has asked before it discards, so the panel doesn't ask again. Folded, it still holds the reason.
  useAndroidPendingChanges('manageActivities', hasReason, leave, busy || asking);

  return {
    open,
    outcome,
    unsettled,
    reason,
    hasReason,
    setReason,
    busy,
    message,
    failed,
    load,
    change,
    close,
  };
}
