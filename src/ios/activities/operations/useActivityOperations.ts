import { useEffect, useState } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useOperation } from '../../../core/currentness/useOperation';
import { hasEdits, unsavedEdits } from '../../../core/edits';
import { ensure } from '../../../core/ensure';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { useIOSPendingAction } from '../../../ui/useIOSPendingAction';
import { readFailure, writeFailure } from '../../failureSentences';
import { activityRegistrationPage } from '../activityPages';
import type { ActivityRegistration } from '../activityRegistration';
import { scheduleOfActivity } from '../activitySchedule';
import { exportRegistrations } from '../export/exportRegistrations';
import { useExportCleanup } from '../export/useExportCleanup';
import type { ActivityContext, ManagedActivityRecord } from '../managedActivity';
import { checkinCode, requireFreeCancellation, type TimeAndPlace } from '../operationRules';
import { useIOSActivityPages } from '../useIOSActivityPages';
import { createOperationsClient, type OperationPlan } from './createOperationsClient';

export interface ActivityPanelProps {
  context: ActivityContext;
  contextVersion: string;
  activityId: string;
  onExit: () => void;
}

export type ActivityOperations = ReturnType<typeof useActivityOperations>;
type Client = ReturnType<typeof createOperationsClient>;

export const MAX_REASON = 1000;
export const CHECKED_IN = '签到状态已核对，凭证不能重复核销';
const UNCONFIRMED_CHECKIN = '签到结果尚未确认，请查询原报名记录，不要重复核销';
const LISTING = '确认调整当前活动状态？完成后请查看更新结果。';

const CONFIRMATIONS = {
  unlist: { title: '下架活动', message: LISTING },
  relist: { title: '重新上架', message: LISTING },
  postpone: { title: '变更时间或地点', message: '将保存新的时间、地点并通知报名者，请核对全部安排。' },
  cancel: {
    title: '取消免费活动',
    message: '仅取消已确认无费用的活动，并通知报名者。付费活动及退款不能从此处执行。',
  },
  complete: { title: '确认履约完成', message: '仅提交活动完成情况，平台还需核验，不会立即结算。' },
};

export function useActivityOperations({ context, contextVersion, activityId }: ActivityPanelProps) {
  const { token, accountId } = context;
  const { focused } = useIOSRouteFocus();
  const { perform, pending } = useIOSPendingAction({
    accountId,
    sessionKey: token,
    entityId: activityId,
    contextVersion,
  });
  const { run, say, busy, message, isCurrent } = useOperation([], {
    active: focused,
    followsForeground: false,
    sentenceFor: readFailure('活动经营数据读取失败'),
  });
  const inFront = useLease([], { active: focused });
  const cleanup = useExportCleanup(inFront);
  const list = useIOSActivityPages({
    token,
    accountId,
    activityId,
    kind: 'registrations',
    parse: activityRegistrationPage,
  });

  const [activity, setActivity] = useState<ManagedActivityRecord | null>(null);
  // Only what the organiser changed, so that reading the activity again takes nothing away.
  const [moved, setMoved] = useState<Partial<TimeAndPlace>>({});
  const [reason, setReason] = useState('');
  const [codes, setCodes] = useState<Record<string, string>>({});
  const [loading, setLoading] = useState(false);
  // From a write's dispatch until its outcome is proved, or the activity has been read again.
  const [blocked, setBlocked] = useState(false);
  const setCode = useSteadyCallback((id: string, code: string) =>
    setCodes((typed) => ({ ...typed, [id]: code })),
  );

  const load = useSteadyCallback((notice: string = message) =>
    run(async (running) => {
      say(notice);
      setLoading(true);
      try {
        const read = await createOperationsClient(context, activityId, running).detail();
        setActivity(read);
        setMoved((edits) => unsavedEdits(edits, read));
        setBlocked(false);
      } finally {
        if (running.isCurrent()) setLoading(false);
      }
    }),
  );
  useEffect(() => void load(), [load, isCurrent]);

  function refresh(notice?: string): void {
    void load(notice);
    list.refresh();
  }

  function write(
    confirmation: Parameters<typeof perform>[1],
    failure: { label: string; unconfirmed: string },
    steps: (client: Client, onDispatch: () => void) => Promise<string>,
  ): void {
    let wasDispatched = false;
    function onDispatch(): void {
      wasDispatched = true;
      setBlocked(true);
    }
    const action = () =>
      run(
        async (running) => {
          const outcome = await steps(createOperationsClient(context, activityId, running), onDispatch);
          setBlocked(false);
          return outcome;
        },
        (error) => (wasDispatched ? failure.unconfirmed : writeFailure(failure.label)(error)),
      );
    void perform(action, confirmation);
  }

  function mutate(operation: OperationPlan['operation']): void {
    if (!activity || blocked) return;
    if (operation !== 'complete' && (reason.trim() === '' || reason.length > MAX_REASON)) {
      return say('请填写 1 至 1000 字的操作原因或通知说明');
    }
    let expected: TimeAndPlace;
    try {
      const form = { ...activity, ...moved };
      expected = { ...scheduleOfActivity(form), location: form.location.trim() };
      ensure(expected.location.length <= 500, '地点说明最多500字');
      if (operation === 'cancel') requireFreeCancellation(activity, list.items);
    } catch (error) {
      return say(writeFailure('请检查操作条件')(error));
    }
    // As it's sent, or the next reading wouldn't recognise it.
    if (moved.location !== undefined) setMoved({ ...moved, location: expected.location });
    const failure = {
      label: '活动操作失败',
      unconfirmed: '操作结果尚未确认，请刷新原活动核对，不要重复提交',
    };
    write(CONFIRMATIONS[operation], failure, async (client, onDispatch) => {
      setActivity(
        await client.mutate({ operation, shown: activity, expected, reason: reason.trim() }, onDispatch),
      );
      setReason('');
      if (operation === 'postpone') setMoved({});
      if (operation === 'cancel' || operation === 'complete') list.refresh();
      return '活动状态已核对；没有发起付款、退款或结算';
    });
  }

  const checkIn = useSteadyCallback(({ id, attendeeName }: ActivityRegistration) => {
    if (blocked) return;
    let code: string;
    try {
      code = checkinCode(codes[id] ?? '', id);
    } catch (error) {
      return say(writeFailure()(error));
    }
    write(
      { title: '确认签到核销', message: `将核销 ${attendeeName} 的报名凭证，请核对到场人员。` },
      { label: '签到失败', unconfirmed: UNCONFIRMED_CHECKIN },
      async (client, onDispatch) => {
        await client.checkIn(id, code, onDispatch);
        setCode(id, '');
        list.refresh();
        return CHECKED_IN;
      },
    );
  });

  function exportCsv(): void {
    const action = () =>
      run(
        ({ signal, isCurrent: lasts }) => {
          const running = { signal, isCurrent: () => lasts() && inFront.isCurrent() };
          return exportRegistrations(context, activityId, running, cleanup.onFileLeft);
        },
        (error) => (inFront.isCurrent() ? readFailure('导出失败')(error) : ''),
      );
    void perform(action, {
      title: '导出报名与签到？',
      message: '文件包含报名姓名、手机号和报名资料，请妥善保管。不包含微信身份标识。',
    });
  }

  const dirty =
    activity !== null && (reason.trim() !== '' || Object.values(codes).some(Boolean) || hasEdits(moved));

  return {
    activity,
    list,
    cleanup,
    message,
    loading,
    pending,
    dirty,
    locked: pending || blocked || busy || !focused,
    moved,
    reason,
    codes,
    isCurrent,
    move: (change: Partial<TimeAndPlace>) =>
      activity && setMoved((edits) => unsavedEdits({ ...edits, ...change }, activity)),
    setReason,
    setCode,
    refresh: () => refresh(),
    mutate,
    checkIn,
    exportCsv,
    onScanDispatch() {
      setBlocked(true);
      // It shows if the scanner is closed before the outcome is known.
      say(UNCONFIRMED_CHECKIN);
    },
    onScanConfirmed: () => refresh(CHECKED_IN),
  };
}
