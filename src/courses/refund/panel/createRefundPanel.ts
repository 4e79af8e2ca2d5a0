import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { isConfirmed } from '../../../core/isConfirmed';
import type { CourseRefundAdapter } from '../refundAdapter';
import type { CourseRefundJournalRecord } from '../refundJournal';
import type { CourseRefundPort } from '../refundPort';
import { checkRefunds, listPurchases, listRequests, openPurchase, openRequest } from './followRefund';
import {
  emptyForm,
  initialRefundState,
  type RefundAttempt,
  refundFailure,
  type RefundPanelState,
  typedFor,
  typedTexts,
  wishIn,
} from './refundPanelState';
import { prepareAnother, prepareRequest, retryRequest, submitRequest } from './requestRefund';

export interface RefundPanelPorts {
  scope: CourseRefundPort['scope'];
  /** True while the panel is focused, the app is in front and the flags are those that it began with. */
  isCurrent: () => boolean;
  adapter: () => CourseRefundAdapter;
  onExecuted: RefundAttempt['onExecuted'];
}

async function confirmAndRetry(attempt: RefundAttempt, original: CourseRefundJournalRecord): Promise<void> {
  const { requestedDiamonds, reason } = original;
  const question = `沿用原申请编号，申请 ${requestedDiamonds} 钻：${reason}。先查询原结果，不会创建新编号。`;
  const confirmed = await isConfirmed('确认重试原退钻申请', question, { text: '重试原申请' });
  if (confirmed && attempt.current()) await retryRequest(attempt, original);
}

/** The refund panel for one stay: nothing but typed texts survives a trip to the background. */
export function createRefundPanel({ scope, isCurrent, adapter, onExecuted }: RefundPanelPorts) {
  const { getSnapshot, subscribe, change } = createViewState(initialRefundState);
  const attempts = createLatestRequest();
  const flags = () => adapter().flags();

  /** Makes an action of a step. It does nothing while another runs, and never fails: the message tells. */
  function action<Input extends unknown[]>(step: (attempt: RefundAttempt, ...input: Input) => Promise<void>) {
    return async (...input: Input): Promise<void> => {
      if (getSnapshot().busy || !isCurrent() || !flags().recovery) return;
      const signal = attempts.begin();
      const current = () => !signal.aborted && isCurrent();
      const attempt: RefundAttempt = {
        scope,
        current,
        flags,
        onExecuted,
        request: (path, init) => adapter().request(path, { ...init, signal }, current),
        readPurchase: () => adapter().readPurchase(attempt),
        show(next) {
          if (current()) change({ ...next, ...(next.purchase && typedFor(next.purchase)) });
        },
      };
      change({ busy: true });
      try {
        await step(attempt, ...input);
      } catch (error) {
        attempt.show({ message: refundFailure(error) });
      }
      attempt.show({ busy: false });
    };
  }

  async function confirmAndSubmit(attempt: RefundAttempt): Promise<void> {
    const wish = wishIn(getSnapshot());
    if (!wish || !flags().submit) return;
    const question = `申请退回${wish.diamonds}钻。申请需审核，提交不会立即退钻或变更学习权益。`;
    const confirmed = await isConfirmed('确认课程退钻申请', question, { text: '提交申请' });
    if (confirmed && attempt.current() && flags().submit) await submitRequest(attempt, wish);
  }

  function write(text: Partial<Pick<RefundPanelState, 'diamondsText' | 'reasonText'>>): void {
    change(text);
    const { purchase, diamondsText, reasonText } = getSnapshot();
    if (purchase) typedTexts.set(purchase.receipt.id, { diamondsText, reasonText });
  }

  const check = action(checkRefunds);
  return {
    getSnapshot,
    subscribe,
    check,
    listPurchases: action(listPurchases),
    openPurchase: action(openPurchase),
    listRequests: action(listRequests),
    openRequest: action(openRequest),
    prepareRequest: action(prepareRequest),
    prepareAnother: action(prepareAnother),
    submit: action(confirmAndSubmit),
    retry: action(confirmAndRetry),
    setDiamonds: (diamondsText: string) => write({ diamondsText }),
    setReason: (reasonText: string) => write({ reasonText }),
    discard: () => write(emptyForm),
    open(): () => void {
      change(initialRefundState);
      void check();
      return attempts.abort;
    },
  };
}

export type RefundPanel = ReturnType<typeof createRefundPanel>;
