/*
 * Keeps this phone's diamond purchase as one JSON record per API origin, account and course, in
 * the storage that the caller hands over. `begin` writes it open, then `acknowledge` adds the
 * receipt or `close` the closure. Both compare the caller's record with the stored one before they
 * overwrite it, so an outdated record can't replace a newer one. Reading is strict: a text that
 * doesn't fit exactly is reported as damaged and left where it is.
 */
import { isTransactionKey } from '../../../core/ids';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import { isSameJsonText } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { closedRequestKey } from './courseDiamondJournal';
import { readCourseDiamondQuote, readCourseDiamondReceipt } from './courseDiamondReaders';
import type { CourseDiamondReceipt } from './courseDiamondRecords';
import type {
  CourseDiamondClosure,
  CourseDiamondRequest,
  CourseDiamondResolution,
} from './courseDiamondValidators';

/** The debit that this phone asked for. It's open until it has a receipt or is closed, and it's never removed. */
export interface CourseDiamondOriginal extends CourseDiamondRequest {
  version: 1;
  apiOrigin: string;
  closed?: CourseDiamondClosure;
}

export type ValidateResolution = (
  resolution: unknown,
  record: CourseDiamondOriginal & { api: string },
) => CourseDiamondResolution;

interface OriginalStoreOptions {
  apiOrigin: string;
  accountId: string;
  courseId: string;
  storage: TextStorage;
  check: () => void;
  validateResolution: ValidateResolution;
}

export const isSameOriginal = (left: CourseDiamondOriginal | null, right: CourseDiamondOriginal | null) =>
  isSameJsonText(left, right);

const damaged = refusal('原课程支付记录无法读取，请保留记录并联系管理员，不要重新支付。');
const unsaved = refusal('原请求处理记录尚未保存完整，请保留原记录并重新查询。');

export function createCourseDiamondOriginalStore(options: OriginalStoreOptions) {
  const { apiOrigin, accountId, courseId, storage, check, validateResolution } = options;
  const key = `ztv_course_diamond_v1_${hexUnits(apiOrigin, 2)}_${accountId}_${courseId}`;
  // Two handles on one key, which differ only in `unsaved`. `verified` is the one for writes that
  // must be read back, as `readsBack` in `acknowledge` asks for.
  const plain = createJournalRecord({ storage, key, check, unsaved: null });
  const verified = createJournalRecord({ storage, key, check, unsaved });
  const archiveOf = ({ operationKey }: CourseDiamondOriginal) =>
    createJournalRecord({ storage, key: closedRequestKey(key, operationKey), check, unsaved });
  // An unknown field makes the record damaged, unlike in the keyed journal, which carries it
  // along. `receipt` and `closed` stay unchecked here because their readers need the finished
  // quote or record.
  const shape = is.exact({
    version: is.equal(1),
    apiOrigin: is.equal(apiOrigin),
    accountId: is.equal(accountId),
    courseId: is.equal(courseId),
    operationKey: isTransactionKey,
    quote: is.readBy((quote) => readCourseDiamondQuote(quote, courseId)),
    receipt: is.unknown,
    closed: is.optional(is.unknown),
  });

  /** A record as it's written before its debit. */
  const opened = (operationKey: string, quote: CourseDiamondOriginal['quote']): CourseDiamondOriginal => ({
    version: 1,
    apiOrigin,
    accountId,
    courseId,
    operationKey,
    quote,
    receipt: null,
  });

  // Answers a record rebuilt from the checked fields, with the receipt read against the quote that
  // was stored beside it.
  function parse(text: string): CourseDiamondOriginal {
    try {
      const { operationKey, quote, receipt, closed } = shape.require(JSON.parse(text), damaged);
      const record = opened(operationKey, quote);
      if (closed === undefined) {
        return receipt === null ? record : { ...record, receipt: readCourseDiamondReceipt(receipt, quote) };
      }
      // The validator gets the same origin under both names, `api` and `apiOrigin`.
      const resolution = validateResolution(closed, { ...record, api: apiOrigin });
      if (receipt !== null || resolution.outcome !== 'key_closed') throw damaged();
      return { ...record, closed: resolution };
    } catch {
      throw damaged();
    }
  }

  async function read(): Promise<CourseDiamondOriginal | null> {
    const text = await plain.read();
    if (text === null) return null;
    const record = parse(text);
    // The texts are compared and not their meaning, so a missing copy or a single other character
    // stops the reading.
    if (record.closed && (await archiveOf(record).read()) !== text) {
      throw new NonpaymentInputError('原请求关闭记录尚未核对完整，请保留记录并重新查询。');
    }
    return record;
  }

  // Compares the whole record, receipt and closure included. If nothing is stored any more, that
  // counts as a change too.
  async function requireUnchanged(record: CourseDiamondOriginal): Promise<void> {
    if (isSameOriginal(await read(), record)) return;
    throw new NonpaymentInputError('原支付记录已变化，请保留原记录重新查询。');
  }

  return {
    key,
    read,
    requireUnchanged,

    // Doesn't look at what lies under the key, so the caller must first have ruled out an earlier
    // request that is still needed.
    async begin(operationKey: string, quote: CourseDiamondOriginal['quote']) {
      const record = opened(operationKey, quote);
      await plain.write(JSON.stringify(record));
      return record;
    },

    async acknowledge(record: CourseDiamondOriginal, receipt: CourseDiamondReceipt, { readsBack = false }) {
      // Reads without comparing the copy of a closed record, since a closed record is refused just
      // below anyway.
      const text = await plain.read();
      const stored = text === null ? null : parse(text);
      // Key and quote must match, but the receipts aren't compared, so a later receipt with more
      // refunds can replace the held one. The new receipt isn't checked here: the caller must have
      // read it against this quote.
      if (
        !stored ||
        stored.closed ||
        stored.operationKey !== record.operationKey ||
        !isSameJsonText(stored.quote, record.quote)
      ) {
        throw new NonpaymentInputError('原支付记录已变化，请回到原记录核对。');
      }
      const settled = { ...stored, receipt };
      await (readsBack ? verified : plain).write(JSON.stringify(settled));
      return settled;
    },

    /** The copy is written first, so that no closed record is ever without one. */
    async close(record: CourseDiamondOriginal, closure: CourseDiamondClosure): Promise<void> {
      // One text serves both places. If an earlier `close` stopped after the copy, a retry goes on
      // only when its text is the same to the byte, which takes the same closure and the same
      // order of fields.
      const text = JSON.stringify({ ...record, closed: closure });
      const archive = archiveOf(record);
      const archived = await archive.read();
      if (archived === null) await archive.write(text);
      else if (archived !== text) {
        throw new NonpaymentInputError('原请求关闭记录不一致，请保留记录并联系管理员。');
      }
      // Storage is read once more after the copy is written, so that a record that has changed
      // meanwhile isn't overwritten.
      await requireUnchanged(record);
      await verified.write(text);
    },
  };
}
