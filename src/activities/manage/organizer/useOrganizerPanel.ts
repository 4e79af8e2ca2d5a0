import { createViewState } from '../../../core/createViewState';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { androidDateTime } from '../../../core/dateTime';
import { hasEdits, unsavedEdits } from '../../../core/edits';
import { isConfirmed } from '../../../core/isConfirmed';
import { isSameJsonText } from '../../../core/json';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { useViewState } from '../../../core/useController';
import { activityChanged, type OrganizerOutcome, type OrganizerPlan } from './createActivityOrganizerClient';
import { openOrganizerClient, type OrganizerScope } from './openOrganizerClient';
import { EMPTY_DRAFT, type OrganizerAction, organizerBody, type OrganizerDraft } from './organizerBody';

interface PanelState {
  isOpen: boolean;
  outcome: OrganizerOutcome | null;
  plan: OrganizerPlan | null;
  action: OrganizerAction;
  edits: Partial<OrganizerDraft>;
  /** The explanation that was sent last. It stays in the form, and is no unsaved input. */
  sentReason: string;
}

const CLOSED: PanelState = {
  isOpen: false,
  outcome: null,
  plan: null,
  action: 'postpone',
  edits: {},
  sentReason: '',
};

/** As the form writes a time. The server may name another zone. */
const inUtc = (time: string) => time && new Date(time).toISOString();

/** The form without the organiser's edits. */
function formOf({ outcome, sentReason }: PanelState): OrganizerDraft {
  const { startsAt, endsAt, registrationEndsAt, location } = outcome?.snapshot.activity ?? EMPTY_DRAFT;
  return {
    startsAt: inUtc(startsAt),
    endsAt: inUtc(endsAt),
    registrationEndsAt: inUtc(registrationEndsAt),
    location,
    reason: sentReason,
  };
}
const filledForm = (state: PanelState) => ({ ...formOf(state), ...state.edits });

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
  const form = filledForm(state);
  const dirty = hasEdits(state.edits);
  const isHeld = busy || operation.asking;

  /** What was read before no longer counts once another step begins. */
  function afresh<T>(step: Promise<T>): Promise<T> {
    view.change({ outcome: null, plan: null });
    return step;
  }

  function show(outcome: OrganizerOutcome): string | void {
    const { attempt } = outcome;
    const now = { ...view.getSnapshot(), outcome };
    // An attempt has taken the edits along, and its record keeps them.
    if (attempt) view.change({ outcome, edits: {}, sentReason: filledForm(now).reason });
    else view.change({ outcome, edits: unsavedEdits(now.edits, formOf(now)) });
    if (attempt && outcome.state === 'confirmed') return DONE[attempt.action];
  }

  const discard = () => view.change({ isOpen: false, edits: {}, sentReason: '' });

  return {
    ...state,
    form,
    dirty,
    busy,
    isHeld,
    message,
    failed,
    canSubmit: client.canSubmit(),
    discard,

    open: () =>
      run(async () => {
        view.change({ isOpen: true });
        return show(await afresh(client.load()));
      }),

    check: () => run(async () => show(await afresh(client.load()))),

    prepare: () =>
      run(async () => {
        const plan = await afresh(client.prepare(state.action, form));
        show({ snapshot: plan.snapshot, attempt: null, state: 'ready' });
        if (!isSameJsonText(plan.body, organizerBody(plan.action, filledForm(view.getSnapshot())))) {
          throw activityChanged();
        }
        view.change({ plan });
      }),

    execute: (plan: OrganizerPlan) =>
      askAndRun(
        () => askToExecute(plan, form),
        async () => show(await afresh(client.execute(plan))),
      ),

    choose: (action: OrganizerAction) => view.change({ action, plan: null }),

    edit(change: Partial<OrganizerDraft>): void {
      const now = view.getSnapshot();
      if (!isHeld) view.change({ edits: unsavedEdits({ ...now.edits, ...change }, formOf(now)), plan: null });
    },

    async close(): Promise<void> {
      if (isHeld) return;
      if (dirty) await askAndRun(askToClose, async () => discard());
      else discard();
    },
  };
}
