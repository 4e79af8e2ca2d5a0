/*
 * Keeps what is typed on the refunds screen and sends owners' decisions and buyers' appeals.
 * `edit` stores texts by refund id; `decide` and `appeal` check them, build a body and pass it to
 * `send`, the one place that posts. The outcome, or what is wrong with the input, ends up in
 * `message`. `open` has to be called before anything can be sent, and the function it returns
 * stops further sending.
 */
import { createViewState } from '../../../core/createViewState';
import { isConfirmed } from '../../../core/isConfirmed';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../../core/request/apiClient';
import { typedHundredths, typedNumber } from '../plainValues';
import type { ShownRefund } from './shownRefund';

/** What is typed for one refund. */
export type RefundTexts = Partial<Record<'reason' | 'amount' | 'percent' | 'appeal', string>>;

export type DecisionMode = 'amount' | 'percent' | 'full' | 'reject';

export interface RefundsState {
  /**
   * Keyed by refund id. Sending leaves the texts in place, so they are still there after a
   * failure.
   */
  texts: ReadonlyMap<string, RefundTexts>;
  /** The refunds whose request is on its way. */
  sending: readonly string[];
  /** The last one that went through: its row is out of date until the lists are read again. */
  changedId: string | null;
  message: string;
}

export type RefundsPage = ReturnType<typeof createRefundsPage>;

interface RefundsPageOptions {
  token: string;
  request: ApiRequest;
  refreshLists: () => void;
}

/** The body of an owner's decision, or the sentence for what is wrong with the input. */
function decisionOf(
  { requestedMinor }: ShownRefund,
  mode: DecisionMode,
  texts: RefundTexts,
): object | string {
  const { amount = '', percent = '' } = texts;
  const reason = texts.reason?.trim() ?? '';
  // The reason is checked before the mode, so a rejection needs one too: at least two characters
  // after trimming.
  if (reason.length < 2) return '请先填写审核理由';
  if (mode === 'reject') return { decision: 'reject', reason };
  if (mode === 'percent') {
    // Both tests are needed: 100.004 rounds to 10000 basis points and would pass the second, but
    // the first refuses it. 50 gives 5000.
    const approvedBps = typedNumber(percent) <= 100 && typedHundredths(percent, 10_000);
    return approvedBps ? { decision: 'approve', reason, approvedBps } : '部分退款比例必须在 1% 至 100% 之间';
  }
  // A full approval takes the requested sum as it is. If that sum is null, both ways end in the
  // sentence below, because `typedHundredths` then has a limit of 0. Typing 12.5 against a
  // requested 2000 gives 1250.
  const approvedMinor = mode === 'full' ? requestedMinor : typedHundredths(amount, requestedMinor);
  return approvedMinor
    ? { decision: 'approve', reason, approvedMinor }
    : '部分退款金额必须大于 0 且不能超过用户申请金额';
}

/** An owner's decisions and a buyer's appeals. They have neither journal nor key, and are sent at most once. */
export function createRefundsPage({ token, request, refreshLists }: RefundsPageOptions) {
  const { getSnapshot, subscribe, change } = createViewState<RefundsState>({
    texts: new Map(),
    sending: [],
    changedId: null,
    message: '',
  });
  const textsOf = (id: string) => getSnapshot().texts.get(id) ?? {};
  let isOpen = false;

  async function send(id: string, action: string, body: object, done: string, label: string): Promise<void> {
    // Nothing is awaited between this check and the mark below, so a second tap finds the id and
    // returns. Different refunds can be sent side by side.
    if (!isOpen || getSnapshot().sending.includes(id)) return;
    change({ sending: [...getSnapshot().sending, id] });
    try {
      await request(
        `/refunds/${encodeURIComponent(id)}/${action}`,
        { method: 'POST', body: JSON.stringify(body) },
        token,
      );
      // The lists start to reload and `changedId` is set before the id leaves `sending`, so that
      // the card has no moment in between with usable buttons and an old row.
      if (isOpen) refreshLists();
      change({ message: done, changedId: id });
    } catch (error) {
      change({ message: mobileErrorMessage(error, label) });
    }
    // Reached after success and failure alike, as the catch turns an error into a message. The
    // state is read afresh because other refunds may have started or finished during the request.
    change({ sending: getSnapshot().sending.filter((other) => other !== id) });
  }

  // The body is fixed before the question is asked, so an edit made while the dialog is up doesn't
  // change what is sent. `send` looks at `isOpen` again after the answer.
  async function decide(refund: ShownRefund, mode: DecisionMode): Promise<void> {
    const body = decisionOf(refund, mode, textsOf(refund.id));
    if (typeof body === 'string') return change({ message: body });
    const [question, consequence, done] =
      mode === 'reject'
        ? ['确认拒绝退款？', '拒绝后用户仍可向平台提交申诉。', '退款已拒绝；用户仍可提交平台申诉']
        : [
            '确认批准所选退款金额？',
            '批准后将进入平台退分账和原路退款流程。',
            '退款金额已批准，等待平台资金系统处理',
          ];
    if (await isConfirmed(question, consequence, { text: '确认提交' }, '再核对')) {
      await send(refund.id, 'owner-decision', body, done, '审核失败');
    }
  }

  // Any text that isn't blank will do, and no confirmation is asked.
  async function appeal(id: string): Promise<void> {
    const reason = textsOf(id).appeal?.trim();
    if (!reason) return change({ message: '请先填写申诉理由' });
    await send(id, 'appeal', { reason }, '申诉已提交，后续由独立平台后台仲裁', '申诉失败');
  }

  return {
    getSnapshot,
    subscribe,
    open(): () => void {
      isOpen = true;
      return () => {
        isOpen = false;
      };
    },
    // Copies the map and merges the change, so earlier snapshots stay as they were and the
    // refund's other texts are kept.
    edit: (id: string, changes: RefundTexts) =>
      change({ texts: new Map(getSnapshot().texts).set(id, { ...textsOf(id), ...changes }) }),
    decide,
    appeal,
  };
}
