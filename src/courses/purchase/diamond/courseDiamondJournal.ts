/*
 * Keeps one diamond purchase request per API base, account and course, until a receipt or a
 * closure settles it. `begin` stores a request under a new operation key; later `acknowledge` adds
 * a receipt, or `close` adds a closure. Both start from the stored text, read afresh and checked
 * by `parse`, and not from the caller's record. The public methods run in turn in a queue named by
 * the storage key, so that no other call of the journal slips between a read and the write that
 * rests on it. A closed record lies in two places, and `read` accepts it only if both texts are
 * identical.
 */
import { API_URL } from '../../../core/api';
import { isTransactionKey, isUuidText, uuid } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { isSameJsonText, parseJsonRecord } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import { CourseDiamondError } from './courseDiamondError';
import {
  type CourseDiamondClosure,
  type CourseDiamondRequest,
  isSameUuid,
  validateCourseDiamondQuote,
  validateCourseDiamondReceipt,
  validateCourseDiamondResolution,
} from './courseDiamondValidators';

/**
 * Counted in UTF-16 units of the JSON text. A longer text is refused before it's parsed.
 */
const MAX_LENGTH = 16_384;

export interface CourseDiamondScope {
  /** The whole API base; the production one when it's left out. */
  api?: string;
  accountId: string;
  courseId: string;
}

export interface CourseDiamondJournalRecord extends CourseDiamondRequest {
  version: 1;
  api: string;
  closed?: CourseDiamondClosure;
}

export type CourseDiamondJournal = ReturnType<typeof courseDiamondJournal>;

type JournalRecord = CourseDiamondJournalRecord;
type IsCurrent = () => boolean;

const damaged = () => new CourseDiamondError('stored');

/**
 * Called after waits on storage, during which the account or the page may have changed.
 */
function requireCurrent(isCurrent: IsCurrent): void {
  if (!isCurrent()) throw new CourseDiamondError('retired');
}

const isSameRequest = (left: JournalRecord, right: JournalRecord) =>
  left.operationKey === right.operationKey && isSameUuid(left.quote.quoteId, right.quote.quoteId);

/**
 * The times are compared as text, so the same instant in another spelling counts as another
 * closure.
 */
const isSameClosure = (left: CourseDiamondClosure, right: CourseDiamondClosure) =>
  isSameUuid(left.terminalId, right.terminalId) && left.finalizedAt === right.finalizedAt;

/** Where the copy of a closed request lies, which outlives the next purchase under the record's key. */
export const closedRequestKey = (recordKey: string, operationKey: string): string =>
  `${recordKey}_closed_${dottedCodePoints(operationKey)}`;

/** The original request of one diamond purchase, as the iOS presentation keeps it. Nothing is ever removed. */
export function courseDiamondJournal({ api = API_URL, accountId, courseId }: CourseDiamondScope) {
  const key = `ztv_course_diamond_v1_${[api, accountId, courseId].map(dottedCodePoints).join('_')}`;
  const inTurn = <T>(operation: () => Promise<T>) => queued({ space: 'course diamond', key }, operation);
  // The record repeats its own scope, so a text that lies under this key but names another
  // account, course or API base is refused.
  const owner = is.record({
    version: is.equal(1),
    api: is.equal(api),
    accountId: is.equal(accountId),
    courseId: is.equal(courseId),
    operationKey: isTransactionKey,
  });

  /** Fields that this version doesn't know are carried along. */
  function parse(text: string): JournalRecord {
    const found = text.length <= MAX_LENGTH ? parseJsonRecord(text) : null;
    if (!found) throw damaged();
    try {
      // With 0 as the present time a stored quote doesn't count as expired: its request may need a
      // lookup long after the offer has ended.
      const quote = validateCourseDiamondQuote(found.quote, courseId, 0, true);
      const receipt = found.receipt === null ? null : validateCourseDiamondReceipt(found.receipt, quote);
      // Later spreads win, so the checked values replace the raw ones, and unknown fields stay as
      // found.
      const record = { ...found, ...owner.require(found, damaged), quote, receipt };
      // Tests for presence and not for a value: `closed: null` goes to the validator and doesn't
      // pass as an open record.
      if (!('closed' in found)) return record;
      const closed = validateCourseDiamondResolution(found.closed, record);
      // A request ends with a receipt or a closure, not both, and a resolution that found a
      // receipt is no closure.
      if (receipt || closed.outcome !== 'key_closed') throw damaged();
      return { ...record, closed };
    } catch {
      throw damaged();
    }
  }

  async function read(): Promise<JournalRecord | null> {
    const text = await storage.read(key);
    if (text === null) return null;
    const record = parse(text);
    if (record.closed && (await storage.read(closedRequestKey(key, record.operationKey))) !== text) {
      throw damaged();
    }
    return record;
  }

  async function writeVerified(under: string, text: string): Promise<void> {
    if (text.length > MAX_LENGTH) throw damaged();
    await createJournalRecord({ storage, key: under, unsaved: damaged }).write(text);
  }

  async function begin(offered: unknown, isCurrent: IsCurrent): Promise<JournalRecord> {
    const earlier = await read();
    // An open request and a paid one both block the next purchase; only a closed one makes room.
    if (earlier && !earlier.closed) throw new CourseDiamondError('existing');
    requireCurrent(isCurrent);
    // Checked against the server's clock before anything is written, so an expired quote leaves
    // storage as it was.
    const quote = validateCourseDiamondQuote(offered, courseId, serverNow());
    const random = uuid();
    if (!isUuidText(random)) throw damaged();
    const operationKey = `ios-course-${random}`;
    const record: JournalRecord = {
      version: 1,
      api,
      accountId,
      courseId,
      operationKey,
      quote,
      receipt: null,
    };
    if (!earlier) {
      await storage.write(key, JSON.stringify(record));
      return record;
    }
    // The earlier request is closed here and about to be overwritten. Neither its quote nor its
    // key may be used again, nor a key that has a copy from an older closure.
    const wasUsed =
      isSameUuid(earlier.quote.quoteId, quote.quoteId) ||
      earlier.operationKey === operationKey ||
      (await storage.read(closedRequestKey(key, operationKey))) !== null;
    if (wasUsed) throw new CourseDiamondError('existing');
    await writeVerified(key, JSON.stringify(record));
    return record;
  }

  async function acknowledge(record: JournalRecord, reply: unknown, isCurrent: IsCurrent) {
    const stored = await read();
    requireCurrent(isCurrent);
    if (!stored || stored.closed || !isSameRequest(stored, record)) throw damaged();
    // The held receipt goes along, so that a reply with another receipt id is refused, while one
    // with other refunds can replace it.
    const settled = { ...stored, receipt: validateCourseDiamondReceipt(reply, stored.quote, stored.receipt) };
    await storage.write(key, JSON.stringify(settled));
    return settled;
  }

  async function close(record: JournalRecord, reply: unknown, isCurrent: IsCurrent): Promise<JournalRecord> {
    const stored = await read();
    requireCurrent(isCurrent);
    // A paid request can't be closed. A closed one may pass here, so that a repeated `close` can
    // be compared with the first.
    if (!stored || stored.receipt || !isSameRequest(stored, record)) throw damaged();
    if (!isSameJsonText(stored.quote, record.quote)) throw damaged();
    const closure = validateCourseDiamondResolution(reply, stored);
    if (closure.outcome !== 'key_closed' || (stored.closed && !isSameClosure(stored.closed, closure))) {
      throw new CourseDiamondError('resolution');
    }
    // Repeating the same closure writes nothing and answers what is stored.
    if (stored.closed) return stored;
    const text = await archive(stored, closure, isCurrent);
    requireCurrent(isCurrent);
    await writeVerified(key, text);
    requireCurrent(isCurrent);
    return parse(text);
  }

  /** Answers the closed record's text. The copy comes first, so that no closed record is ever without one. */
  async function archive(open: JournalRecord, closure: CourseDiamondClosure, isCurrent: IsCurrent) {
    const archiveKey = closedRequestKey(key, open.operationKey);
    const archived = await storage.read(archiveKey);
    if (archived === null) {
      const text = JSON.stringify({ ...open, closed: closure });
      requireCurrent(isCurrent);
      await writeVerified(archiveKey, text);
      return text;
    }
    // A copy that already exists means that an earlier `close` stopped between its two writes. If
    // closure and request agree, its text is used as it stands, which makes the main record equal
    // to it to the byte.
    const { closed, ...request } = parse(archived);
    if (!closed || !isSameClosure(closed, closure) || !isSameJsonText(request, open)) {
      throw damaged();
    }
    return archived;
  }

  return {
    read: () => inTurn(read),
    begin: (quote: unknown, isCurrent: IsCurrent) => inTurn(() => begin(quote, isCurrent)),
    // With no check given, the receipt is kept whatever has become of the page that asked for it.
    acknowledge: (record: JournalRecord, receipt: unknown, isCurrent: IsCurrent = () => true) =>
      inTurn<JournalRecord>(() => acknowledge(record, receipt, isCurrent)),
    close: (record: JournalRecord, resolution: unknown, isCurrent: IsCurrent) =>
      inTurn(() => close(record, resolution, isCurrent)),
  };
}
