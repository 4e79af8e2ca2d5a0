import { ensure } from '../../../core/ensure';
import { financialRequest } from '../../../core/finance/financialRequest';
import { recordOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import { userFacingError } from '../../../core/messages/userFacing';
import type { Send } from '../../../core/request/scopedRequest';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { businessActionStorage } from '../businessActionStorage';
import { createDraftForm, type DraftAction, type DraftFields } from '../createDraftForm';
import { type BusinessActionKind, contributionPath } from './businessActionDraft';
import { createBusinessAction } from './createBusinessAction';
import { type PaidRedemptionPreview, validPaidRedemptionPreview } from './paidRedemptionPreview';
import { PREVIEW_PATH } from './prepareBusinessAction';

const period = is.record({
  id: is.text(1, Infinity),
  title: is.string,
  publicRule: is.readBy(textOf),
  evidenceRequirement: is.readBy(textOf),
});
export const readContributionPeriods = (reply: unknown) =>
  is.list(period).require(reply, () => new Error('贡献周期尚未正确读取'));

const CONTRIBUTION_OUTCOMES = {
  submitted: '贡献提交已核对，仍需等待审核，不代表获得奖励。',
  verified: '贡献已通过审核，奖励仍以实际结算记录为准。',
  rejected: '本次贡献未通过审核，请查看贡献记录。',
  revoked: '本次贡献已撤销，请查看贡献记录。',
};

export const submissionShutSentence = (kind: BusinessActionKind) =>
  kind === 'activation'
    ? '当前仅可核对创建码输入和查询本人记录，暂未开放提交激活。'
    : '当前仅可预览兑换权益和查询本人记录，暂未开放提交兑换。';

export interface BusinessActionTask {
  kind: BusinessActionKind;
  accountId: string;
  token: string;
  communityId?: string;
}

/** The client on this phone's own slot. */
export function openBusinessAction(
  { kind, accountId, communityId }: BusinessActionTask,
  request: Send,
  current: () => boolean,
) {
  const scope = `${kind}:${communityId ?? 'personal'}`;
  const slot = businessActionStorage(accountId, scope);
  return createBusinessAction({ kind, accountId, communityId, scope, current, request, ...slot });
}

interface FormOptions extends BusinessActionTask {
  submissionEnabled: boolean;
  /** A code that still needs payment is shown with its target. */
  showsPaidTargets: boolean;
  isCurrent: () => boolean;
  onConfirmed: () => void;
  typed: { fields: DraftFields | null };
}

interface Extra {
  periods: Checked<typeof period>[];
  paid: PaidRedemptionPreview | null;
}

export function openBusinessActionForm(options: FormOptions) {
  const { kind, token, communityId, submissionEnabled, showsPaidTargets, isCurrent, onConfirmed, typed } =
    options;
  const shut = submissionShutSentence(kind);
  const extra: Extra = { periods: [], paid: null };

  const request: Send = async (path, init) => {
    ensure(submissionEnabled || (init?.method ?? 'GET') === 'GET', shut);
    // A write is never cut off: only its reply names the record to look for.
    const { signal } = new AbortController();
    const reply = await financialRequest({ token }, path, { ...init, signal }, isCurrent);
    if (
      showsPaidTargets &&
      path.startsWith(PREVIEW_PATH) &&
      isCurrent() &&
      recordOf(reply).requiresPayment === true
    ) {
      ensure(validPaidRedemptionPreview(reply), '兑换预览信息未能核验，请重新验证兑换码。');
      showPaid(reply);
    }
    return reply;
  };
  const action = openBusinessAction(options, request, isCurrent);

  const form = createDraftForm({
    client: { ...action, read: action.readDraft, preview: action.review },
    isCurrent,
    onConfirmed,
    typed,
    extra,
    async loadExtra(signal) {
      if (kind !== 'contribution' || !communityId) return {};
      const path = contributionPath(communityId, 'periods');
      return {
        periods: readContributionPeriods(await financialRequest({ token }, path, { signal }, isCurrent)),
      };
    },
    inputsFor: (stored) => stored,
    loadFailure: (error) =>
      userFacingError(error, '草稿或提交信息读取失败，请重新打开', { operation: 'read' }),
    failure: (error, step) =>
      userFacingError(
        error,
        step === 'submit' || step === 'recover'
          ? '提交结果未确认，请查询原记录，不要重复提交'
          : '操作信息暂时无法确认，请检查后重试',
        { operation: step === 'submit' ? 'write' : 'read' },
      ),
    confirmed: ({ status }) =>
      kind === 'contribution'
        ? labelFor(CONTRIBUTION_OUTCOMES, status, '贡献状态待核对，请查看记录。')
        : '操作结果已通过当前账号记录核对。',
  });

  function showPaid(paid: PaidRedemptionPreview | null): void {
    form.change({ extra: { ...form.getSnapshot().extra, paid } });
  }

  return {
    ...form,
    edit(key: string, value: string): void {
      showPaid(null);
      form.edit(key, value);
    },
    run(step: DraftAction): void {
      if (step === 'submit' && !submissionEnabled) return form.change({ message: shut });
      if (step === 'preview') {
        showPaid(null);
        // The agreement may be another one by now.
        if (form.getSnapshot().fields.agreed) form.edit('agreed', '');
      }
      form.run(step);
    },
  };
}
