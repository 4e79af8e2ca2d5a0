/*
 * Holds the rules of the refund form, apart from React. `draftUnder` decides what the form
 * contains whenever a new view arrives, and `checkDraft` turns the filled form into the values to
 * send plus the question to confirm. Both tell an appeal from a new request by `appealId`, and the
 * amounts they pass on are in minor units, not the yuan typed.
 */
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { typedYuan, yuanText } from '../../../core/money';
import { type RefundEvidence, refundEvidence } from '../keyed/refundRequest';
import type { CustomerRefundOptions } from '../refundOptions';
import type { CustomerRefundReceipt } from '../refundReceipt';
import { customerRefundAmount } from '../refundRules';
import { refundReason } from '../refundValues';
import type { CustomerRefundView, RefundWish } from '../refundView';

/** The form as the member has filled it in. */
export interface CustomerRefundDraft {
  /** In yuan. */
  amount: string;
  reason: string;
  /**
   * The refund being appealed, or null for a new request.
   */
  appealId: string | null;
  /**
   * One of the codes in the order's `exceptionReasons`, or null while none is chosen.
   */
  exceptionReason: string | null;
  evidence: RefundEvidence[];
}

export const EMPTY_DRAFT: CustomerRefundDraft = {
  amount: '',
  reason: '',
  appealId: null,
  exceptionReason: null,
  evidence: [],
};

/**
 * Gives undefined for a null id and for one that isn't in this view, and callers take either as a
 * new request.
 */
export const appealedIn = (view: CustomerRefundView, { appealId }: CustomerRefundDraft) =>
  view.records.find(({ id }) => id === appealId);

/** The form under a new view: what was stored while that is pending, nothing after a write, and else what was typed. */
export function draftUnder(
  view: CustomerRefundView,
  typed: CustomerRefundDraft,
  isKeyed: boolean,
): CustomerRefundDraft {
  const { state, order, pendingDraft: stored } = view;
  // What was stored wins over what was typed, so the member sees the request whose outcome is
  // still open.
  if (stored) {
    return {
      amount: stored.legacy ? '' : typedYuan(stored.amountMinor),
      reason: stored.reason,
      appealId: view.pendingAction === 'appeal' ? stored.refundId : null,
      exceptionReason: stored.exceptionReason,
      evidence: stored.evidence ?? [],
    };
  }
  if (state !== 'ready') return EMPTY_DRAFT;
  // A chosen reason survives a reload only if the new options still offer it. Without an order
  // this is undefined, and the choice is cleared.
  const isOffered = order?.exceptionReasons.some(({ code }) => code === typed.exceptionReason);
  // Typed text is kept. An empty amount is prefilled with all that remains refundable, but a keyed
  // request leaves it empty for the member to fill in.
  return {
    ...typed,
    amount: typed.amount || (order && !isKeyed ? typedYuan(order.remainingMinor) : ''),
    exceptionReason: isOffered ? typed.exceptionReason : null,
  };
}

interface FilledForm {
  order: CustomerRefundOptions;
  draft: CustomerRefundDraft;
  appealed: CustomerRefundReceipt | undefined;
  isKeyed: boolean;
}

/** What the form asks for, and the question that the member has to answer first. Throws at wrong input. */
export function checkDraft({ order, draft, appealed, isKeyed }: FilledForm) {
  const reason = refundReason(draft.reason);
  // An appeal repeats the amount of the original refund and ignores `draft.amount`.
  const amountMinor = appealed?.amountMinor ?? customerRefundAmount(order, draft.amount);
  const hasEvidence = isKeyed && !appealed;
  const evidence = hasEvidence ? refundEvidence(draft.evidence) : [];
  const exception = appealed
    ? undefined
    : order.exceptionReasons.find(({ code }) => code === draft.exceptionReason);
  // An unknown code finds no exception, so it is refused just like a missing choice.
  if (!appealed && order.requiresDiamondException && !exception)
    throw new NonpaymentInputError('请先选择本次充值异常原因');

  // The empty strings at both ends become line breaks when joined, setting the details apart from
  // the sentences around them. Evidence is numbered from 1 in the order it is sent.
  const details = [
    '',
    `退款原因：${reason}`,
    `凭证按此顺序提交（${evidence.length}项）：`,
    evidence.map(({ type, url }, i) => `${i + 1}. ${type} ${url}`).join('\n'),
    '确认后将重新认证账号并核对原订单条件。',
    '',
  ];
  const question = [
    `${order.orderNo} · ${yuanText(amountMinor)}。`,
    exception ? `原因：${exception.label}。` : '',
    hasEvidence ? details.join('\n') : '',
    '只提交申请，不代表审核通过或退款到账。',
  ].join('');
  const wish: RefundWish = { amountMinor, reason, exceptionReason: exception?.code ?? null, evidence };
  return { wish, title: appealed ? '确认提交申诉？' : '确认申请退款？', question };
}
