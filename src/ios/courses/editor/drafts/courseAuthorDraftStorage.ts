/*
 * Stores one record per API address, community and account: the draft of a new course, together
 * with the journal of its creation. Whatever is read or written passes `readRecord`, which also
 * rebuilds the creation payload and compares it with the journal. Writes go through `replace`,
 * where a rule passed in by the caller sees the stored record and the next one and throws to block
 * the change. Reads and writes take turns in one queue, so that rule judges what is really stored
 * at that moment.
 */
import { API_URL } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { queued } from '../../../../core/journal/exclusive';
import { isSameJson } from '../../../../core/journal/fingerprints';
import { keySlug } from '../../../../core/journal/keySpellings';
import { isOneOf, parseJsonRecord, recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { accountScopedKey, securePostDraftStorage } from '../../../../core/session/sessionStorage';
import { is } from '../../../../core/shape';
import { formIn, hasNewInput } from '../creator/newCourseForm';
import type { CourseDraftChapter } from '../model/courseDraft';
import type { CourseMetadataFields } from '../model/courseMetadata';
import { type CourseCreationPayload, createArticleCourse } from '../model/createArticleCourse';
import { withoutVideoDurations } from '../model/videoDurationGate';
import { courseCoverDraft, type CourseCoverFile } from './courseCoverDraft';
import { draftChapters, isUnsavedLesson, MAX_RECORD_LENGTH, metadataOf } from './draftShapes';

export interface CreationJournal {
  /**
   * Must equal the API address in use, otherwise the record is refused.
   */
  api: string;
  /** The request's idempotency key, by which the server can be asked for it. */
  key: string;
  /**
   * On reading, this is the payload rebuilt from the record's metadata and chapters, once it has
   * matched the stored one.
   */
  payload: CourseCreationPayload;
  /**
   * Possible only while the record is pending, and it can't be taken back as long as that lasts.
   */
  conflict: boolean;
}

export interface CourseAuthorDraftRecord {
  version: 1;
  accountId: string;
  communityId: string;
  metadata: CourseMetadataFields;
  chapters: CourseDraftChapter[];
  /** The creation may have been sent, and its outcome isn't confirmed. */
  pending: boolean;
  /** The id of the course, once the server has named it. */
  receiptId: string | null;
  confirmedStatus?: string;
  creation?: CreationJournal;
  /** It's uploaded only once the course exists. */
  coverFile?: CourseCoverFile | null;
}

export type CourseAuthorDraftStorage = ReturnType<typeof courseAuthorDraftStorage>;

const UNREADABLE = '本机课程草稿无法读取，请保留内容并联系支持核对';
const UNCONFIRMED = '原课程创建结果尚未确认，请先核对，不要重复创建';
const TOO_LONG = '课程草稿较大，暂时无法保存在本机';

/** The journal must describe exactly the record that it sits in. */
function readJournal(value: unknown, record: CourseAuthorDraftRecord): CreationJournal {
  const damaged = '原课程创建记录无法读取，请保留草稿继续核对';
  const { api, key, conflict } = is
    .record({ api: is.equal(API_URL), key: isUuidText, conflict: is.boolean })
    .require(value, refusal(damaged));
  const payload = createArticleCourse(record.metadata, record.chapters);
  // A journal needs a record that is pending, or one that has a receipt and no conflict. A plain
  // draft with a journal is therefore damaged.
  ensure(
    isSameJson(payload, withoutVideoDurations(recordOf(value).payload)) &&
      (record.pending || (record.receiptId && !conflict)),
    damaged,
  );
  return { api, key, payload, conflict };
}

function readRecord(value: unknown, accountId: string, communityId: string): CourseAuthorDraftRecord {
  const record: CourseAuthorDraftRecord = is
    .record({
      version: is.equal(1),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      metadata: metadataOf(is.string),
      chapters: draftChapters.where((chapters) =>
        chapters.every(({ id, lessons }) => !id && lessons.every(isUnsavedLesson)),
      ),
      pending: is.boolean,
      receiptId: is.nullable(is.text(1, Infinity)),
      confirmedStatus: is.optional(is.string),
    })
    .require(value, refusal(UNREADABLE));
  // Read after the main check, because the journal is compared with metadata and chapters that
  // must already be valid.
  const { creation, coverFile } = recordOf(value);
  if (creation !== undefined) record.creation = readJournal(creation, record);
  if (coverFile !== undefined) record.coverFile = courseCoverDraft(coverFile);
  return record;
}

const isPlainDraft = ({ pending, receiptId, creation }: CourseAuthorDraftRecord) =>
  !pending && !receiptId && !creation;

/** What a fresh start leaves behind is no draft. */
export const isBlankRecord = (record: CourseAuthorDraftRecord): boolean =>
  isPlainDraft(record) && !hasNewInput(formIn(record));

/**
 * A missing cover and a null one count as the same content.
 */
const contentOf = ({ metadata, chapters, coverFile }: CourseAuthorDraftRecord) => [
  metadata,
  chapters,
  coverFile ?? null,
];

/** A creation that may have left keeps its content and its key until the server has named the course. */
function checkSuccessor(stored: CourseAuthorDraftRecord, next: CourseAuthorDraftRecord, status?: number) {
  const { receiptId, creation } = stored;
  // Only a pending record without a journal can be released by a refusal. With status 400 it may
  // become a plain draft again; with 500, or once it has a journal, it may not.
  const wasRefused = !creation && isOneOf([400, 401, 403, 404, 422], status);
  // A receipt has to be stored while the record is still pending, and the flag is cleared by a
  // later write. Going from pending without a receipt straight to `pending: false` with receipt
  // `k1` is refused; going through `pending: true` with `k1` passes, and from then on `k1` can't
  // change.
  ensure(
    isSameJson(contentOf(stored), contentOf(next)) &&
      (receiptId ? next.receiptId === receiptId : next.pending || wasRefused),
    UNCONFIRMED,
  );
  ensure(
    !creation || (next.creation?.key === creation.key && (!creation.conflict || next.creation.conflict)),
    '原课程创建记录不能替换，请继续核对原记录',
  );
}

/** The one new course that an account prepares for a community, with the journal of its creation. */
export function courseAuthorDraftStorage(accountId: string, communityId: string) {
  const key = accountScopedKey(`ios_new_course_${keySlug(`${API_URL}:${communityId}`)}`, accountId);
  const checked = (value: unknown) => readRecord(value, accountId, communityId);
  const inTurn = <T>(operation: () => Promise<T>) => queued({ space: 'new course', key }, operation);

  async function read(): Promise<CourseAuthorDraftRecord | null> {
    const text = await securePostDraftStorage.read(key);
    if (text === null) return null;
    // Text that is too long hands `false` to the check and is refused as unreadable, rather than
    // being mistaken for an empty slot.
    return checked(text.length <= MAX_RECORD_LENGTH && parseJsonRecord(text));
  }

  // Checks the given record, lets `allow` veto it against the stored one, and writes last, so a
  // refusal at any step leaves the stored text as it was.
  const replace = (
    given: CourseAuthorDraftRecord,
    allow: (stored: CourseAuthorDraftRecord | null, record: CourseAuthorDraftRecord) => void,
    tooLong = TOO_LONG,
  ) =>
    inTurn(async () => {
      const record = checked(given);
      allow(await read(), record);
      const text = JSON.stringify(record);
      // The same limit applies on reading, so a longer text would be stored but could never be
      // read back.
      ensure(text.length <= MAX_RECORD_LENGTH, tooLong);
      await securePostDraftStorage.write(key, text);
      return record;
    });

  return {
    read: () => inTurn(read),

    // Does nothing unless both the receipt and the fingerprint match, so a call about another
    // course or another image leaves the cover in place.
    clearCoverFile: (receiptId: string, fingerprint: string) =>
      inTurn(async () => {
        const stored = await read();
        if (stored?.receiptId !== receiptId || stored.pending) return;
        if (stored.coverFile?.fingerprint !== fingerprint) return;
        await securePostDraftStorage.write(key, JSON.stringify({ ...stored, coverFile: null }));
      }),

    /** The first draft, made from the quick form. */
    async seedFromMain(given: CourseAuthorDraftRecord, isCurrent: () => boolean): Promise<void> {
      await replace(given, (stored, record) =>
        ensure(
          (!stored || isBlankRecord(stored)) && isCurrent() && isPlainDraft(record),
          '完整课程草稿已变化，请继续原草稿',
        ),
      );
    },

    /** Replaces the record of the course that was created. */
    async startNew(given: CourseAuthorDraftRecord, receiptId: string): Promise<void> {
      await replace(given, (stored, record) =>
        ensure(
          stored?.receiptId === receiptId && !stored.pending && isPlainDraft(record),
          '原课程记录已变化，请重新读取后继续',
        ),
      );
    },

    /** `reportedStatus` is what the server answered to the creation; `isNewCreation` marks its first write. */
    write: (given: CourseAuthorDraftRecord, reportedStatus?: number, isNewCreation = false) =>
      replace(
        given,
        (stored, record) => {
          // A first write must not replace a creation that is pending or already confirmed. Later
          // writes are checked only against a stored record that is still pending.
          ensure(!isNewCreation || !(stored?.pending || stored?.receiptId), UNCONFIRMED);
          if (stored?.pending) checkSuccessor(stored, record, reportedStatus);
        },
        '课程草稿较大，暂时无法保存在本机，请减少内容后重试',
      ),
  };
}
