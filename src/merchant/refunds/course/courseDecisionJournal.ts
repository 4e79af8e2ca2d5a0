/*
 * Keeps an operator's latest refund decision as JSON in one storage slot and checks it strictly
 * when it is read back. A record is written without a result before its request goes out, and
 * written again once a reply has passed `terminal`, which also proves a stored result anew on
 * reading. `persist` overwrites the slot, so a caller that puts another decision there has to
 * archive the old record first.
 */
import { isLookupKey, isUuidText } from '../../../core/ids';
import { hexUnits } from '../../../core/journal/keySpellings';
import { isRecord, isSameJsonText } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  type CourseRefundDecision,
  courseRefundDecisionBody,
  type CourseRefundReview,
  isSameWish,
  readCourseRefundReview,
  readDecisionInput,
  recordError,
} from './courseRefundReview';
import type { CourseReviewScope } from './courseReviewScope';

const PHASES = ['pending', 'conflict', 'confirmed'] as const;

interface Intent {
  requestId: string;
  requestKey: string;
  /** What the decision was computed from. */
  original: CourseRefundReview;
  body: CourseRefundDecision;
}

export interface CourseRefundDecisionRecord extends Intent {
  version: 1;
  api: string;
  accountId: string;
  communityId: string;
  result: CourseRefundReview | null;
  phase: (typeof PHASES)[number];
  /** How often it was confirmed again after a conflict. */
  attempt: number;
}

/** The reply, if it shows this very decision carried out. */
export function terminal(reply: unknown, { requestId, original, body }: Intent): CourseRefundReview {
  const proof = readCourseRefundReview(reply, requestId);
  // A decision lowers the refundable amount or leaves it as it was, so a higher figure cannot
  // belong to it.
  if (proof.remainingDiamonds > original.remainingDiamonds) throw new Error('回执的可退钻数与原审核不一致');
  const { status, decisionReason, approvedDiamonds } = proof.request;
  // A rejection's body has no `approvedDiamonds`, while the reply carries null there, hence the
  // `?? null`.
  const isAsDecided =
    isSameWish(proof, original) &&
    decisionReason === body.reason &&
    status === (body.decision === 'approve' ? 'executed' : 'rejected') &&
    approvedDiamonds === (body.approvedDiamonds ?? null);
  if (!isAsDecided) throw new Error('审核回执与原操作不一致，请保留原记录');
  return proof;
}

/**
 * The owner's three fields must equal those of the current scope, so a record of another account,
 * community or server throws instead of being used.
 */
function readRecord(text: string, owner: CourseReviewScope['owner']): CourseRefundDecisionRecord {
  const stored = is
    .record({
      version: is.equal(1),
      api: is.equal(owner.api),
      accountId: is.equal(owner.accountId),
      communityId: is.equal(owner.communityId),
      requestId: isUuidText,
      requestKey: isLookupKey,
      original: isRecord,
      body: isRecord,
      result: is.nullable(isRecord),
      phase: is.optional(is.oneOf(PHASES)),
      attempt: is.optional(is.integer(0)),
    })
    .require(JSON.parse(text), recordError);
  const original = readCourseRefundReview(stored.original, stored.requestId);
  // The body is computed again from the stored review and compared as text. A changed amount, or
  // the same fields in another order, makes the record unreadable.
  const body = courseRefundDecisionBody(original, readDecisionInput(stored.body));
  if (!isSameJsonText(body, stored.body)) throw recordError();
  const result = stored.result && terminal(stored.result, { ...stored, original, body });
  // A record without a phase gets one from its result: confirmed with a result, pending without.
  // The next line then holds both to the same rule.
  const { phase = result ? 'confirmed' : 'pending', attempt = 0 } = stored;
  if ((phase === 'confirmed') !== (result !== null)) throw recordError();
  return { ...stored, original, body, result, phase, attempt };
}

/** The operator's last decision in a community. It is never removed; what replaces it archives it first. */
export function createCourseDecisionJournal({ owner, text, storage, active }: CourseReviewScope) {
  const key = `ztv_course_refund_review_v1_${hexUnits(text, 4)}`;

  return {
    // Null means that nothing was stored. A damaged record throws, so it cannot pass for an empty
    // slot and be overwritten.
    async saved(signal?: AbortSignal): Promise<CourseRefundDecisionRecord | null> {
      active(signal);
      const stored = await storage.getItem(key);
      active(signal);
      return stored === null ? null : readRecord(stored, owner);
    },

    // Reads the text back after writing. Callers post only after this resolves, so a decision that
    // was not stored does not go out.
    async persist(record: CourseRefundDecisionRecord, signal?: AbortSignal): Promise<void> {
      const written = JSON.stringify(record);
      active(signal);
      await storage.setItem(key, written);
      active(signal);
      if ((await storage.getItem(key)) !== written) throw new Error('原审核记录未能确认保存，不会发送新请求');
      active(signal);
    },

    async archiveConfirmed(record: CourseRefundDecisionRecord, signal?: AbortSignal): Promise<void> {
      await storage.setItem(`${key}.history.${hexUnits(record.requestKey, 4)}`, JSON.stringify(record));
      active(signal, 'write');
    },

    async archiveAttempt(record: CourseRefundDecisionRecord, signal?: AbortSignal): Promise<void> {
      // The request key stays the same through conflicts, so the attempt number keeps the archives
      // apart: `.0` for the first, `.1` for the next.
      const archiveKey = `${key}.attempt.${hexUnits(record.requestKey, 4)}.${record.attempt}`;
      const written = JSON.stringify(record);
      await storage.setItem(archiveKey, written);
      active(signal, 'write');
      if ((await storage.getItem(archiveKey)) !== written) {
        throw new Error('原审核版本未能安全保留，不会提交新版本');
      }
    },
  };
}
export type CourseDecisionJournal = ReturnType<typeof createCourseDecisionJournal>;
