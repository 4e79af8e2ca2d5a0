/*
 * Carries a refund decision from the operator's confirmation to a proved result. `submit` records
 * and posts a new decision, `recover` asks about the recorded one, and `retryOriginal` sends it
 * again unchanged. After a conflict, `prepareReconfirmation` fetches the current review and
 * `reconfirm` sends a new body under the old key. Except for `submit`, these look the decision up
 * before doing anything else with it, since an earlier request may have taken effect although its
 * reply was lost.
 */
import { isLookupKey } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { isSameJsonText } from '../../../core/json';
import { type CourseRefundDecisionRecord, createCourseDecisionJournal } from './courseDecisionJournal';
import { type CourseRefundLookup, createCourseDecisionRequests } from './courseDecisionRequests';
import {
  courseRefundDecisionBody,
  type CourseRefundDecisionInput,
  type CourseRefundReview,
  readCourseRefundReview,
  recordError,
  sameApplication,
} from './courseRefundReview';
import { type CourseRefundManagementInputs, createCourseReviewScope } from './courseReviewScope';

/** The operator's side of refunds in diamonds. A decision keeps its one key through every retry and conflict. */
export function createCourseRefundManagement(inputs: CourseRefundManagementInputs) {
  const scope = createCourseReviewScope(inputs);
  const { active, review, queue } = scope;
  const journal = createCourseDecisionJournal(scope);
  const { lookup, post } = createCourseDecisionRequests(scope, journal);

  // Operations of one owner wait for each other. Otherwise two submits could both find the slot
  // free and each write a record.
  const inTurn =
    <Input extends unknown[], Output>(operation: (...input: Input) => Promise<Output>) =>
    (...input: Input) =>
      queued({ space: 'course refund review', key: scope.text }, () => operation(...input));

  // The order matters: if the app stops between the two steps, the key is already stored and the
  // outcome can be asked for later.
  async function recordAndPost(record: CourseRefundDecisionRecord, signal?: AbortSignal) {
    await journal.persist(record, signal);
    return post(record, signal);
  }

  async function submit(
    shown: CourseRefundReview,
    input: CourseRefundDecisionInput,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    active(signal, 'write');
    if (!confirmed) throw new Error('请先确认审核内容');
    const requestId = shown.request.id;
    // Reading the shown review again puts its fields in the fixed order, so it can be compared as
    // text with a fresh one below.
    const original = readCourseRefundReview(shown, requestId);
    const body = courseRefundDecisionBody(original, input);
    const earlier = await journal.saved(signal);
    active(signal, 'write');
    // An unproved record blocks every new decision, a proved one only a second decision on the
    // same request.
    if (earlier && (!earlier.result || earlier.requestId === requestId)) {
      throw new Error('已有原审核记录，请先查询原操作，不要重复提交');
    }
    // The operator must have confirmed what the server holds now. One refund elsewhere on the
    // purchase changes the remaining amount and stops the submit.
    if (!isSameJsonText(await review(requestId, signal), original)) {
      throw new Error('申请、可退钻数或审核权限已变化，请重新查看后确认');
    }
    active(signal, 'write');
    const requestKey = inputs.key();
    if (!isLookupKey(requestKey)) throw recordError();
    // Has to come before `recordAndPost`, which overwrites the slot.
    if (earlier) await journal.archiveConfirmed(earlier, signal);
    const intent = { requestId, requestKey, original, body };
    return recordAndPost(
      { version: 1, ...scope.owner, ...intent, result: null, phase: 'pending', attempt: 0 },
      signal,
    );
  }

  // Only asks and does not post. Null means there is no record, which differs from a lookup
  // answering `not_found`.
  async function recover(signal?: AbortSignal) {
    const record = await journal.saved(signal);
    return record && lookup(record, signal);
  }

  async function retryOriginal(confirmed: boolean, signal?: AbortSignal) {
    active(signal, 'write');
    if (!confirmed) throw new Error('请先确认按原内容重试');
    const record = await journal.saved(signal);
    if (!record) throw new Error('没有可重试的原审核记录');
    const { result } = await lookup(record, signal);
    if (result) return result;
    // Stored as proved but unknown to the server: the answers disagree, so nothing is sent again.
    if (record.result) throw new Error('已确认的原审核结果暂时无法核对，不会重复提交');
    if (record.phase === 'conflict') throw new Error('原审核版本已变化，请重新核对后确认');
    // The body names the versions of the original review, so it goes out again only while those
    // still hold.
    if (!isSameJsonText(await review(record.requestId, signal), record.original)) {
      throw new Error('原审核条件已变化，保留原记录；请查询处理结果');
    }
    return post(record, signal);
  }

  async function prepareReconfirmation(
    signal?: AbortSignal,
  ): Promise<CourseRefundLookup & { result: object }> {
    const record = await journal.saved(signal);
    if (record?.phase !== 'conflict') throw new Error('没有待重新核对的原审核');
    const found = await lookup(record, signal);
    if (found.result) return found;
    const fresh = await review(record.requestId, signal);
    // Versions and amounts may have changed, but it must still be the same request by the same
    // wish.
    if (!sameApplication(fresh, record.original)) throw new Error('原申请身份已变化，不能更新原审核');
    return { state: 'review', result: fresh };
  }

  async function reconfirm(
    shown: CourseRefundReview,
    input: CourseRefundDecisionInput,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    active(signal, 'write');
    if (!confirmed) throw new Error('请重新核对审核内容并确认');
    const record = await journal.saved(signal);
    if (record?.phase !== 'conflict') throw new Error('原审核不允许重新确认');
    // The earlier decision may have been carried out after all; then its result is returned and
    // the new input is dropped.
    const { result } = await lookup(record, signal);
    if (result) return result;
    const original = await review(record.requestId, signal);
    // Compares twice: with the record for identity, and with what the operator saw for exact
    // content.
    if (!sameApplication(original, record.original) || !isSameJsonText(original, shown)) {
      throw new Error('审核条件再次变化，请重新读取后核对');
    }
    const body = courseRefundDecisionBody(original, input);
    active(signal, 'write');
    // Keeps the refused version before the slot is overwritten. A failure here ends the operation
    // with the conflict still recorded.
    await journal.archiveAttempt(record, signal);
    // The spread carries `requestKey` over, so the server sees one decision under one key; attempt
    // 0 becomes 1.
    return recordAndPost(
      { ...record, original, body, phase: 'pending', attempt: record.attempt + 1 },
      signal,
    );
  }

  return {
    review,
    queue,
    pending: inTurn(() => journal.saved()),
    submit: inTurn(submit),
    recover: inTurn(recover),
    retryOriginal: inTurn(retryOriginal),
    prepareReconfirmation: inTurn(prepareReconfirmation),
    reconfirm: inTurn(reconfirm),
  };
}
export type CourseRefundManagement = ReturnType<typeof createCourseRefundManagement>;
