import { isOneOf } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';
import { untilRestart } from '../../../platform/untilRestart';
import type { HistoryPage } from '../historyPage';
import type { CourseRefundAdapter } from '../refundAdapter';
import type { CourseRefundHistory } from '../refundHistory';
import type { CourseRefundJournalRecord } from '../refundJournal';
import type { CourseRefundPort } from '../refundPort';
import { type CourseRefundPurchase, remainingDiamonds } from '../refundPurchase';
import { type CourseRefundRequest, refundReason } from '../refundRequest';

export interface RefundPanelState {
  busy: boolean;
  message: string;
  /** The request that this phone's journal holds. */
  original: CourseRefundJournalRecord | null;
  /** The settled original may give way to a new request. */
  mayReplace: boolean;

  /** The purchase that the form is for. */
  purchase: CourseRefundPurchase | null;
  isHistoryFormOpen: boolean;
  diamondsText: string;
  reasonText: string;

  purchases: HistoryPage<CourseRefundPurchase> | null;
  selected: CourseRefundHistory | null;
  requests: HistoryPage<CourseRefundRequest> | null;
  requestFilter: 'pending' | undefined;
  requestsError: string;
  /** The request that was opened from the server's history. */
  historyRequest: CourseRefundRequest | null;
}

export const emptyForm = { diamondsText: '', reasonText: '' };

/**
 * What was typed and not yet sent, by the id of the purchase. At each return to the app the course is read again, and
 * the panel with its form begins anew.
 */
export const typedTexts = untilRestart(new Map<string, typeof emptyForm>());
export const typedFor = ({ receipt }: CourseRefundPurchase) => typedTexts.get(receipt.id) ?? emptyForm;

export const noRequests = {
  requests: null,
  requestFilter: undefined,
  requestsError: '',
  historyRequest: null,
};
export const closedForm = { mayReplace: false, isHistoryFormOpen: false };

export const initialRefundState: RefundPanelState = {
  busy: false,
  message: '',
  original: null,
  purchase: null,
  purchases: null,
  selected: null,
  ...emptyForm,
  ...closedForm,
  ...noRequests,
};

/** What one action of the member works with. */
export interface RefundAttempt extends CourseRefundPort {
  /** Changes the panel, unless the attempt has ended. */
  show: (next: Partial<RefundPanelState>) => void;
  flags: CourseRefundAdapter['flags'];
  readPurchase: () => Promise<CourseRefundPurchase | null>;
  onExecuted: (refundId: string) => Promise<void>;
}

/** The purchase whose form is on show. */
export function purchaseInForm(state: RefundPanelState): CourseRefundPurchase | null {
  const { original, mayReplace, purchase, isHistoryFormOpen } = state;
  if (!purchase || (original && !mayReplace) || remainingDiamonds(purchase) === 0) return null;
  return !purchase.history || isHistoryFormOpen ? purchase : null;
}

export interface RefundWish {
  purchase: CourseRefundPurchase;
  diamonds: number;
  reason: string;
  mayReplace: boolean;
}

/** What the form asks for; null while its input isn't valid. */
export function wishIn({
  purchase,
  diamondsText,
  reasonText,
  mayReplace,
}: RefundPanelState): RefundWish | null {
  const diamonds = /^\d+$/.test(diamondsText) ? Number(diamondsText) : 0;
  const reason = refundReason.read(reasonText.trim());
  if (!purchase || !reason || diamonds < 1 || diamonds > remainingDiamonds(purchase)) return null;
  return { purchase, diamonds, reason, mayReplace };
}

/** The panel never shows an error's own text. */
export const refundFailure = (error: unknown): string =>
  isOneOf([404, 501, 503], fieldsOf(error).status)
    ? '课程退钻服务暂不可用；已有申请会保留，请稍后查询。'
    : '课程退钻信息暂未确认；请保留原申请并稍后查询，不要重复提交。';
