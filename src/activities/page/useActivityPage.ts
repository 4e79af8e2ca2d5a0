import { useCallback, useEffect, useMemo, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { useViewState } from '../../core/useController';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import type { ActivityPageRecord } from '../free/activityPageRecord';
import { BLANK_DETAILS, hasUnsentDetails } from './activityPageState';
import { type ActivityVisitor, createActivityPage } from './createActivityPage';

export type ActivityPage = ReturnType<typeof useActivityPage>;

/** The page is read when it's shown and at every return to the app. Another visitor needs a new instance. */
export function useActivityPage(visitor: ActivityVisitor) {
  const [page] = useState(() => createActivityPage(visitor));
  const state = useViewState(page);
  const [isPanelBusy, setPanelBusy] = useState(false);
  const { isCurrent, busy, message, failed, run, askAndRun, say } = useOperation([page], {
    sentenceFor: nonpaymentError,
    onLeave: page.clear,
  });
  const actions = useMemo(() => page.during(isCurrent), [page, isCurrent]);
  useAndroidPendingChanges('activities', hasUnsentDetails(state), () => page.edit(BLANK_DETAILS));
  useEffect(() => {
    void run(actions.load);
  }, [run, actions]);

  // Reading takes the paid panel off the page, so the page itself has to tell of a failure.
  const refreshForPanel = useCallback(async () => {
    say('');
    try {
      await actions.load();
    } catch (failure) {
      say(nonpaymentError(failure), { failed: true });
      throw failure;
    }
  }, [actions, say]);

  const mayRetry = async () =>
    (await isConfirmed('恢复同一原报名请求？', '只恢复此前确认的报名资料，不会创建新的报名请求。', {
      text: '确认恢复原请求',
    })) && page.getSnapshot().lookup === state.lookup;
  const mayCancel = () =>
    isConfirmed('取消报名', '确认取消本次免费报名？', { text: '确认取消', style: 'destructive' }, '保留');

  return {
    state,
    message,
    failed,
    refreshing: busy,
    busy: busy || isPanelBusy,
    edit: page.edit,
    setPanelBusy,
    noteStored: page.noteStored,
    refreshForPanel,
    reload: () => {
      if (!isPanelBusy) void run(actions.load);
    },
    register: (activity: ActivityPageRecord) => void run(() => actions.register(activity)),
    retryOriginal: (activity: ActivityPageRecord) =>
      void askAndRun(mayRetry, () => actions.retryOriginal(activity)),
    cancel: (registrationId: string) => void askAndRun(mayCancel, () => actions.cancel(registrationId)),
  };
}
