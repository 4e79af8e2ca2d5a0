/*
 * Drives the operator's screen: actions change the view state and call the refund client, one at a
 * time. `perform` wraps the actions that reach the server, sets `busy`, reads the journal
 * afterwards and turns an error into one of four messages. `select` or `recheck` fills `selected`,
 * and `approve` or `reject` passes it on through `decide`, which asks for confirmation and submits
 * or reconfirms. After a decision, the result is shown and the queue page read again.
 */
import type { createViewState } from '../../../core/createViewState';
import { isConfirmed } from '../../../core/isConfirmed';
import { fieldsOf } from '../../../core/request/apiError';
import { MAX_REASON_LENGTH } from '../../../courses/refund/refundRequest';
import type { CourseRefundDecisionRecord } from './courseDecisionJournal';
import type { CourseRefundQueuePage } from './courseRefundQueue';
import type { CourseRefundDecisionInput, CourseRefundReview } from './courseRefundReview';
import { CourseRefundIdentityError } from './courseReviewScope';
import { openCourseRefundManagement } from './openCourseRefundManagement';

const FAILURES = {
  session: '登录已失效，请重新登录后查看课程退钻审核。',
  permission: '当前账号没有此社群的课程退钻审核权限，请返回社群管理确认权限。',
  load: '暂时无法加载课程退钻审核，请重试。',
  original: '本次审核尚未确认，请保留原记录并查询原操作；不会自动重复提交。',
};

export interface CourseReviewState {
  busy: boolean;
  message: string;
  failure: keyof typeof FAILURES | null;
  queue: CourseRefundQueuePage | null;
  /**
   * Handed to the client as the review the operator saw, and compared there with a fresh one.
   */
  selected: CourseRefundReview | null;
  record: CourseRefundDecisionRecord | null;
  /** The next decision goes out under the key of the one that met a conflict. */
  reconfirming: boolean;
  /**
   * Kept as typed; `approve` turns it into a number.
   */
  diamonds: string;
  reason: string;
}

export const initialCourseReviewState: CourseReviewState = {
  busy: false,
  message: '',
  failure: null,
  queue: null,
  selected: null,
  record: null,
  reconfirming: false,
  diamonds: '',
  reason: '',
};

/**
 * Session and permission come first, as the operator must settle those before the decision can be
 * looked up. `original` warns that a decision may be under way.
 */
function failureKind(error: unknown, isUnsettled: boolean): keyof typeof FAILURES {
  const { status } = fieldsOf(error);
  if (status === 401 || error instanceof CourseRefundIdentityError) return 'session';
  if (status === 403) return 'permission';
  return isUnsettled ? 'original' : 'load';
}

/**
 * A refund in the reply is the evidence of an approval carried out; without one, the status tells
 * a rejection from a request still waiting.
 */
function outcomeOf({ request: { status, refund } }: CourseRefundReview): string {
  if (refund) return `已核实退钻执行：${refund.returnedDiamonds} 钻。`;
  return status === 'rejected' ? '原退钻申请已拒绝。' : '申请仍在等待审核。';
}

const confirm = (title: string, text: string) => isConfirmed(title, text, { text: '确认' });

/** What the operator can do during one stay in the foreground. */
export function createCourseReviewPanel(
  view: ReturnType<typeof createViewState<CourseReviewState>>,
  operator: Parameters<typeof openCourseRefundManagement>[0],
) {
  const { current } = operator;
  const state = view.getSnapshot;
  // `perform` compares this count before and after an action to learn whether something was posted
  // during it.
  let posts = 0;
  const client = openCourseRefundManagement({ ...operator, onPost: () => (posts += 1) });

  // Does nothing once the stay is over, so a late answer cannot change the view.
  function show(next: Partial<CourseReviewState>): void {
    if (current()) view.change(next);
  }
  const showResult = (selected: CourseRefundReview) => show({ selected, message: outcomeOf(selected) });

  async function perform(action: () => Promise<void>): Promise<void> {
    // A call made while another is running is dropped, not queued.
    if (!current() || state().busy || !operator.readEnabled()) return;
    const postsBefore = posts;
    const errors: unknown[] = [];
    // Returns undefined, so below an undefined `record` means that the journal could not be read,
    // while null means that it is empty.
    const keep = (error: unknown) => void errors.push(error);
    show({ busy: true, message: '', failure: null });
    await action().catch(keep);
    if (!current()) return;

    // Read after failures too, because an action may have recorded its decision before it threw.
    const record = await client.pending().catch(keep);
    if (record !== undefined) show({ record });
    if (errors.length > 0) {
      // Unsettled if the record in view has no result, or if something was posted and no proved
      // record could be read. The second case covers a journal that fails right after a send.
      const isUnsettled = state().record?.result === null || (posts > postsBefore && !record?.result);
      // The action's own error comes first in the list and decides the message, even if the
      // journal failed as well.
      const failure = failureKind(errors[0], isUnsettled);
      show({ failure, message: FAILURES[failure] });
    }
    show({ busy: false });
  }

  async function readPage(page: number): Promise<void> {
    const queue = await client.queue(page);
    show({ queue, record: await client.pending() });
  }
  const refresh = (page = 1) => perform(() => readPage(page));

  // Shows the result before reloading, so a failed reload still leaves the decided request on
  // screen.
  async function finish(result: CourseRefundReview): Promise<void> {
    showResult(result);
    await readPage(state().queue?.page ?? 1);
  }

  async function decide(question: string, input: CourseRefundDecisionInput): Promise<void> {
    const { selected, reconfirming } = state();
    // Both callers pass a trimmed reason, so one made of spaces counts as empty and nothing
    // happens.
    const hasReason = input.reason !== '' && input.reason.length <= MAX_REASON_LENGTH;
    if (!selected || !hasReason || !operator.writeEnabled()) return;
    await perform(async () => {
      // The question is asked inside `perform`, so other actions are dropped while it is open. The
      // stay may end before the answer comes, hence the second check.
      if (!(await confirm('确认课程退钻审核', question)) || !current()) return;
      const result = await (reconfirming ? client.reconfirm : client.submit)(selected, input, true);
      // Reached only on success: a failed reconfirmation keeps its mode, and the next decision
      // goes the same way.
      show({ reconfirming: false });
      await finish(result);
    });
  }

  return {
    isCurrent: current,
    refresh,

    // The returned function ends the stay. It changes the view directly, because `show` may no
    // longer act by then and `busy` would stay set.
    open() {
      void refresh();
      return () => view.change({ busy: false });
    },

    setDiamonds: (diamonds: string) => view.change({ diamonds }),
    setReason: (reason: string) => view.change({ reason }),

    select: (requestId: string) =>
      perform(async () => {
        const selected = await client.review(requestId);
        // Suggests the highest amount that can be approved: 1000 requested with 299 remaining
        // gives 299.
        const diamonds = String(Math.min(selected.request.requestedDiamonds, selected.remainingDiamonds));
        show({ selected, reconfirming: false, diamonds, reason: '' });
      }),

    async approve(): Promise<void> {
      const reason = state().reason.trim();
      const approvedDiamonds = Number(state().diamonds);
      // `Number` alone would read an empty field as 0 and accept `1e3` or `2.5`; the pattern lets
      // only digits through, and the second test stops numbers too large to be exact.
      if (!/^\d+$/.test(state().diamonds) || !Number.isSafeInteger(approvedDiamonds)) return;
      await decide(`同意退回 ${approvedDiamonds} 钻：${reason}`, {
        decision: 'approve',
        approvedDiamonds,
        reason,
      });
    },

    reject(): Promise<void> {
      const reason = state().reason.trim();
      return decide(`拒绝本次退钻：${reason}`, { decision: 'reject', reason });
    },

    // Covers both an empty journal and a decision the server does not know; either gives the same
    // message.
    lookUp: () =>
      perform(async () => {
        const result = (await client.recover())?.result;
        if (result) showResult(result);
        else show({ message: '暂未查到原审核结果，原记录已保留。' });
      }),

    retry: () =>
      perform(async () => {
        const question = '先查询原结果；只有仍未找到且原审核条件未变时，才按原编号和原内容重试。';
        if (await confirm('重试原审核', question)) await finish(await client.retryOriginal(true));
      }),

    // Starts the way out of a conflict. If the old decision turns up, it is shown as the result
    // and no new one is needed.
    recheck: () =>
      perform(async () => {
        const { state: answer, result: selected } = await client.prepareReconfirmation();
        if (answer === 'found') return show({ reconfirming: false, selected, message: outcomeOf(selected) });
        // A request that someone else has decided meanwhile can be shown but not decided again.
        const reconfirming = selected.request.status === 'pending';
        const message = reconfirming
          ? '原审核未查到结果，已读取最新版本。请重新填写数量和原因并确认，仍使用原审核编号。'
          : '申请已被处理，请以当前结果为准。';
        // Clears amount and reason, so the operator enters them anew against the current figures.
        show({ selected, diamonds: '', reason: '', reconfirming, message });
      }),
  };
}
export type CourseReviewPanel = ReturnType<typeof createCourseReviewPanel>;
