/*
 * Asks the server about a recorded decision or sends it, both under one path made of the request
 * id and the request key. Either reply goes through `observe`, which proves it against the record
 * and stores it as confirmed before returning it. The record must already be in the journal,
 * because `observe` reads it there and throws if it is absent or differs.
 */
import { isSameJsonText, recordOf } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';
import {
  type CourseDecisionJournal,
  type CourseRefundDecisionRecord,
  terminal,
} from './courseDecisionJournal';
import { type CourseRefundReview, recordError } from './courseRefundReview';
import type { CourseReviewScope } from './courseReviewScope';

export type CourseRefundLookup =
  | { state: 'found' | 'review'; result: CourseRefundReview }
  | { state: 'not_found'; result: null };

const pathOf = ({ requestId, requestKey }: CourseRefundDecisionRecord) =>
  `/${requestId}/decisions/${encodeURIComponent(requestKey)}`;

const isSameDecision = (stored: CourseRefundDecisionRecord, sent: CourseRefundDecisionRecord) =>
  stored.requestKey === sent.requestKey && isSameJsonText(stored.body, sent.body);

/** Sends a recorded decision or asks for it, and writes down what the server has proved. */
export function createCourseDecisionRequests({ ask }: CourseReviewScope, journal: CourseDecisionJournal) {
  async function observe(reply: unknown, record: CourseRefundDecisionRecord, signal?: AbortSignal) {
    const proof = terminal(reply, record);
    const stored = await journal.saved(signal);
    if (!stored || !isSameDecision(stored, record)) throw recordError();
    // A proved result may be seen again but not altered. Only `request` is compared, so the
    // versions and the remaining amount may have moved on.
    if (stored.result && !isSameJsonText(stored.result.request, proof.request)) {
      throw new Error('原审核结果发生变化，请保留原记录');
    }
    await journal.persist({ ...record, result: proof, phase: 'confirmed' }, signal);
    return proof;
  }

  async function lookup(
    record: CourseRefundDecisionRecord,
    signal?: AbortSignal,
  ): Promise<CourseRefundLookup> {
    const { state, result } = recordOf(await ask(pathOf(record), signal));
    // The server's plain "no such decision" leaves the record untouched; the caller chooses what
    // follows.
    if (state === 'not_found' && result === null) return { state, result };
    if (state !== 'found') throw recordError();
    return { state, result: await observe(result, record, signal) };
  }

  async function post(record: CourseRefundDecisionRecord, signal?: AbortSignal) {
    try {
      return await observe(await ask(pathOf(record), signal, record.body), record, signal);
    } catch (failure) {
      // A 409 turns an unproved record into a conflict, which `reconfirm` requires and
      // `retryOriginal` will not resend. After other failures, such as a lost connection, the
      // phase stays as it was and the outcome remains open.
      const stored = fieldsOf(failure).status === 409 ? await journal.saved(signal) : null;
      if (stored && !stored.result && isSameDecision(stored, record)) {
        await journal.persist({ ...stored, phase: 'conflict' }, signal);
      }
      throw failure;
    }
  }

  return { lookup, post };
}
