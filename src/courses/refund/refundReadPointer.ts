import { ensure } from '../../core/ensure';
import { isUuidText } from '../../core/ids';
import { queued } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { type JsonRecord, parseJsonRecord } from '../../core/json';
import { securePaymentStorage as storage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { historyRecord } from './historyPage';
import { type CourseRefundOwner, type CourseRefundScope, ownerKey, ownerOf } from './refundPort';

const KIND = 'course_refund_server_reference';

const referenceOf = ({ api, accountId, courseId }: CourseRefundOwner, purchaseId: string) =>
  is.record({
    kind: is.equal(KIND),
    api: is.equal(api),
    accountId: is.equal(accountId),
    courseId: is.equal(courseId),
    purchaseId: is.equal(purchaseId),
    requestId: isUuidText,
  });
/** It holds no key, so it can only serve to read a request, never to send one. */
export type CourseRefundServerReference = Checked<typeof referenceOf>;

const unclear = () => new Error('原售后查询位置暂时无法确认');
const unsaved = () => new Error('售后查询位置暂时无法保存');

async function load(key: string): Promise<JsonRecord | null> {
  const text = await storage.read(key);
  return text === null ? null : historyRecord(parseJsonRecord(text));
}

const store = (key: string, value: object) =>
  createJournalRecord({ storage, key, unsaved }).write(JSON.stringify(value));

/** Remembers which request of the server's history the member opened last. */
export function courseRefundReadPointer(scope: CourseRefundScope) {
  const owner = ownerOf(scope);
  const base = `ztv_course_refund_read_v1_${ownerKey(owner)}`;
  const selectionKey = `${base}_selection`;

  return {
    async read(): Promise<CourseRefundServerReference | null> {
      const selection = await load(selectionKey);
      if (!selection) return null;
      const { purchaseId } = selection;
      if (!isUuidText(purchaseId)) throw unclear();
      const pointer = await load(`${base}_${purchaseId}`);
      if (!pointer || 'requestKey' in pointer || 'operationKey' in pointer) throw unclear();
      return referenceOf(owner, purchaseId).require(pointer, unclear);
    },

    save: (purchaseId: string, requestId: string, isCurrent: () => boolean) =>
      queued({ space: 'course refund pointer', key: selectionKey }, async () => {
        ensure(isUuidText(purchaseId) && isUuidText(requestId) && isCurrent(), '页面或申请记录已变化');
        const reference: CourseRefundServerReference = { kind: KIND, ...owner, purchaseId, requestId };
        await store(`${base}_${purchaseId}`, reference);
        ensure(isCurrent(), '页面已变化');
        await store(selectionKey, { purchaseId });
        return reference;
      }),
  };
}
