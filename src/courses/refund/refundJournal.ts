/*
 * Keeps one refund request per account and course in secure storage, so that it can be found and
 * asked about after a restart. `begin` writes the request down with a new key before anything is
 * sent, and `observe` later adds the server's result to that same request. Reads and writes for
 * one owner run in turn, which keeps the load, check and store of one operation together. Damaged
 * text throws and is left in place, which blocks a new request.
 */
import { ensure } from '../../core/ensure';
import { isLookupKey, isUuidText, uuid } from '../../core/ids';
import { queued } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { hexFirstUnits } from '../../core/journal/keySpellings';
import { parseJsonRecord } from '../../core/json';
import { securePaymentStorage as storage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { type CourseRefundOwner, type CourseRefundScope, isSameOwner, ownerKey, ownerOf } from './refundPort';
import { type CourseRefundPurchase, remainingDiamonds } from './refundPurchase';
import {
  contradicts,
  type CourseRefundOriginal,
  diamondCount,
  isSettled,
  refundReason,
  verifyCourseRefundResult,
} from './refundRequest';

/**
 * The owner's fields must equal the scope's, so a record that names another account, course or API
 * is refused even if it lies under this key.
 */
const wishOf = ({ api, accountId, courseId }: CourseRefundOwner) =>
  is.record({
    version: is.equal(1),
    api: is.equal(api),
    accountId: is.equal(accountId),
    courseId: is.equal(courseId),
    purchaseId: isUuidText,
    requestKey: isLookupKey,
    requestedDiamonds: diamondCount,
    reason: refundReason,
  });
export type CourseRefundJournalRecord = Checked<typeof wishOf> & Pick<CourseRefundOriginal, 'result'>;

/**
 * The result is left out of the comparison, since it changes while the request stays the same.
 */
export const isSameRequest = (a: CourseRefundJournalRecord, b: CourseRefundJournalRecord): boolean =>
  a.requestKey === b.requestKey &&
  a.purchaseId === b.purchaseId &&
  a.requestedDiamonds === b.requestedDiamonds &&
  a.reason === b.reason;

const unsaved = () => new Error('退钻申请未能安全保存，请查询原申请，不要重复提交');

/** The latest refund request of an account for a course. It's never removed; a settled one can be replaced. */
export function courseRefundJournal(scope: CourseRefundScope) {
  const owner = ownerOf(scope);
  const journalKey = `ztv_course_refund_v1_${ownerKey(owner)}`;
  // `begin` and `observe` hold the turn for their whole run and therefore call `load` directly
  // instead of `read`.
  const inTurn = <T>(operation: () => Promise<T>) =>
    queued({ space: 'course refund', key: journalKey }, operation);

  async function load(): Promise<CourseRefundJournalRecord | null> {
    const text = await storage.read(journalKey);
    if (text === null) return null;
    const stored = parseJsonRecord(text);
    ensure(stored, '原退钻申请读取失败，请保留记录，不要重复申请');
    const damaged = () => new Error('原退钻申请无法确认，请保留记录，不要重复申请');
    // The request is checked with a null result first, because the stored result is then verified
    // against it.
    const record = { ...wishOf(owner).require(stored, damaged), result: null };
    // Only an explicit null means that no answer is known. A missing field goes on to the verifier
    // and is refused there.
    if (stored.result === null) return record;
    return { ...record, result: verifyCourseRefundResult(stored.result, record) };
  }

  async function store(record: CourseRefundJournalRecord, key = journalKey) {
    await createJournalRecord({ storage, key, unsaved }).write(JSON.stringify(record));
    return record;
  }

  return {
    read: () => inTurn(load),

    /** Writes a new request down, with a key of its own. */
    begin: (
      purchase: CourseRefundPurchase,
      requestedDiamonds: number,
      typedReason: string,
      mayReplace: boolean,
      isCurrent: () => boolean,
    ) =>
      inTurn(async () => {
        // Called at the start and again just before the new request is written, as the page can
        // change during the reads and writes between.
        const check = () => {
          ensure(isCurrent(), '页面已变化，请重新查询');
        };
        check();
        // A purchase from the server's history carries its owner there, one from this phone in its
        // journal record.
        const buyer = purchase.history ?? purchase.original;
        ensure(
          isSameOwner(buyer, owner) && purchase.receipt.courseId === owner.courseId,
          '原购买与当前账号或课程不一致',
        );
        const invalid = () => new Error('请填写当前可退范围内的整数钻数和申请原因');
        // The limit is inclusive: with 4620 diamonds left, 4620 passes and 4621 doesn't.
        diamondCount
          .where((count) => count <= remainingDiamonds(purchase))
          .require(requestedDiamonds, invalid);
        const reason = refundReason.require(typedReason.trim(), invalid);

        const earlier = await load();
        if (earlier) {
          ensure(mayReplace && isSettled(earlier.result), '已有原退钻申请，请先查询原申请结果');
          // The archive is written before the journal's key is overwritten. A stop between the two
          // leaves the settled request in both places, and the next `begin` derives the same
          // archive key from the same request key.
          await store(earlier, `${journalKey}_history_${hexFirstUnits(earlier.requestKey)}`);
        }
        // If this fails, the earlier request still stands under the journal's key.
        check();
        return store({
          version: 1,
          ...owner,
          purchaseId: purchase.receipt.id,
          requestKey: `ios-course-refund-${uuid()}`,
          requestedDiamonds,
          reason,
          result: null,
        });
      }),

    /** Keeps what the server says of the stored request. */
    observe: (original: CourseRefundJournalRecord, reply: unknown, isCurrent: () => boolean) =>
      inTurn(async () => {
        const stored = await load();
        // A request that was replaced in the meantime has another key, so an answer to the old one
        // is refused here.
        ensure(isCurrent() && stored && isSameRequest(stored, original), '原申请或页面已变化，请重新查询');
        const result = verifyCourseRefundResult(reply, stored);
        // The comparison uses the stored result, not the caller's copy, which may still say null
        // after a result was saved.
        ensure(!contradicts(stored.result, result), '已确认的原申请结果发生变化，请保留原记录');
        return store({ ...stored, result });
      }),
  };
}
