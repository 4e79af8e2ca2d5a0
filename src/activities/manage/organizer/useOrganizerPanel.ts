import { createViewState } from '../../../core/createViewState';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { androidDateTime } from '../../../core/dateTime';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { useViewState } from '../../../core/useController';
import type { OrganizerOutcome, OrganizerPlan } from './createActivityOrganizerClient';
import { openOrganizerClient, type OrganizerScope } from './openOrganizerClient';
import { EMPTY_DRAFT, type OrganizerAction, type OrganizerDraft } from './organizerBody';

interface PanelState {
  isOpen: boolean;
  outcome: OrganizerOutcome | null;
  plan: OrganizerPlan | null;
  action: OrganizerAction;
  form: OrganizerDraft;
  dirty: boolean;
}

const CLOSED: PanelState = {
  isOpen: false,
  outcome: null,
  plan: null,
  action: 'postpone',
  form: EMPTY_DRAFT,
  dirty: false,
};

const DONE = {
  postpone: '活动已延期，原活动和变更记录已核对；通知投递结果未单独验证。',
  cancel: '活动已取消，原活动、变更记录及报名状态已核对；退款到账以订单结果为准。',
};

function askToExecute(plan: OrganizerPlan, { startsAt }: OrganizerDraft): Promise<boolean> {
  if (plan.action === 'cancel') {
    const text = `将影响 ${plan.cancellationCount} 条有效报名，其中 ${plan.paidRefundCount} 条已付款报名将进入退款处理，不代表已到账。已参加及既有退款状态仍以服务端为准。`;
    return isConfirmed('确认取消活动？', text, { text: '确认执行', style: 'destructive' }, '继续编辑');
  }
  const text = `将通知 ${plan.notifiedCount} 条有效报名对应的用户；活动时间改为 ${androidDateTime(startsAt)}。`;
  return isConfirmed('确认延期或变更地点？', text, { text: '确认执行' }, '继续编辑');
}

function askToClose(): Promise<boolean> {
  const text = '收起将放弃未提交的表单输入；已记录的未知操作不会删除。';
  return isConfirmed('保留未确认的操作记录', text, { text: '收起' }, '继续编辑');
}

export type OrganizerPanel = ReturnType<typeof useOrganizerPanel>;

export function useOrganizerPanel(scope: OrganizerScope, contextVersion: string) {
  const { accountId, token, communityId, activityId, storage, enabled } = scope;
  const operation = useOperation(
    [accountId, token, communityId, activityId, contextVersion, enabled, storage],
    {
      sentenceFor: (error) => mobileErrorMessage(error, '活动操作未完成，请核对原记录'),
      followsForeground: false,
    },
  );
  const { isCurrent, run, askAndRun, busy, message, failed } = operation;
  const client = useScoped([isCurrent], () => openOrganizerClient(scope, isCurrent));
  const view = useScoped([isCurrent], () => createViewState(CLOSED));
  const state = useViewState(view);
  const isHeld = busy || operation.asking;

  /** What was read before no longer counts once another step begins. */
  function afresh<T>(step: Promise<T>): Promise<T> {
    view.change({ outcome: null, plan: null });
    return step;
  }

  function show(outcome: OrganizerOutcome): string | void {
    view.change({ outcome });
    if (outcome.state !== 'confirmed' || !outcome.attempt) return;
    view.change({ dirty: false });
    return DONE[outcome.attempt.action];
  }

  const discard = () => view.change({ isOpen: false, dirty: false });

  return {
    ...state,
    busy,
    isHeld,
    message,
    failed,
    canSubmit: client.canSubmit(),
    discard,

    open: () =>
      run(async () => {
        view.change({ isOpen: true });
        const outcome = await afresh(client.load());
        const { startsAt, endsAt, registrationEndsAt, location } = outcome.snapshot.activity;
        view.change({ form: { startsAt, endsAt, registrationEndsAt, location, reason: '' }, dirty: false });
        return show(outcome);
      }),

    check: () => run(async () => show(await afresh(client.load()))),

    prepare: () =>
      run(async () => {
        const plan = await afresh(client.prepare(state.action, state.form));
        view.change({ plan, outcome: { snapshot: plan.snapshot, attempt: null, state: 'ready' } });
      }),

    execute: (plan: OrganizerPlan) =>
      askAndRun(
        () => askToExecute(plan, state.form),
        async () => show(await afresh(client.execute(plan))),
      ),

    choose: (action: OrganizerAction) => view.change({ action, plan: null }),

    edit(change: Partial<OrganizerDraft>): void {
      if (!isHeld) view.change({ form: { ...view.getSnapshot().form, ...change }, plan: null, dirty: true });
    },

    async close(): Promise<void> {
      if (isHeld) return;
      if (state.dirty) await askAndRun(askToClose, async () => discard());
      else discard();
    },
  };
}
