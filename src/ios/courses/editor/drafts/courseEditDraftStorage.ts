/*
 * Keeps up to eight edits of one course, each tied to the course version it began with, in a
 * single stored text. At most one of them is pending, and it blocks every further save until
 * `rejected` turns it back into an edit or `confirm` removes it. Each change reads and checks the
 * whole list, alters it and writes it back within one turn of a queue. A single damaged entry
 * therefore blocks all changes and leaves the stored text untouched.
 */
import { API_URL } from '../../../../core/api';
import { areDistinct } from '../../../../core/areDistinct';
import { ensure } from '../../../../core/ensure';
import { queued } from '../../../../core/journal/exclusive';
import { keySlug } from '../../../../core/journal/keySpellings';
import { holdsFields, isOneOf, isSameJsonText, parseJsonRecord, recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { accountScopedKey, securePostDraftStorage } from '../../../../core/session/sessionStorage';
import { is } from '../../../../core/shape';
import { EDIT_VERSION } from '../../../../courses/authoring/managedCourse';
import { assertSavedCourse } from '../model/assertSavedCourse';
import { courseDraft, type CourseDraftChapter, type EditedCourse } from '../model/courseDraft';
import type { CourseMetadataFields } from '../model/courseMetadata';
import { type CourseContentPayload, courseUpdate } from '../model/courseUpdate';
import { withoutVideoDurations } from '../model/videoDurationGate';
import { type CourseEditBase, editBase } from './courseEditBase';
import { draftChapters, MAX_RECORD_LENGTH, metadataOf } from './draftShapes';

/** An edit of one version of a course. It's pending from just before its request until the outcome is known. */
export interface CourseEditDraftEntry {
  schema: 1;
  /**
   * Equals `base.editVersion` and identifies the entry within the list.
   */
  baseVersion: string;
  base: CourseEditBase;
  metadata: CourseMetadataFields;
  chapters: CourseDraftChapter[];
  pending: boolean;
  /**
   * Null exactly when the entry isn't pending, which `confirm` relies on.
   */
  payload: CourseContentPayload | null;
}

export type CourseEditDraftStorage = ReturnType<typeof courseEditDraftStorage>;

const MAX_ENTRIES = 8;
const UNREADABLE = '本机编辑草稿无法读取，请先核对课程';
const UNCONFIRMED = '原保存记录无法确认';

/** With these the server says that it changed nothing. */
export const isSaveRefusal = (status: unknown): status is number =>
  isOneOf([400, 401, 403, 404, 409, 422], status);

function readEntry(value: unknown, communityId: string, courseId: string): CourseEditDraftEntry {
  const { chapters: storedChapters, payload: sent } = recordOf(value);
  const { pending, ...head } = is
    .record({
      schema: is.equal(1),
      baseVersion: is.matching(EDIT_VERSION),
      base: editBase.where((base) => base.id === courseId && base.communityId === communityId),
      metadata: metadataOf(is.string),
      pending: is.boolean,
    })
    .where(({ base, baseVersion }) => base.editVersion === baseVersion)
    .require(value, refusal(UNREADABLE));
  courseDraft(head.base);
  const chapters = draftChapters.require(storedChapters, refusal(UNREADABLE));
  if (!pending) {
    ensure(sent === null, UNREADABLE);
    return { ...head, chapters, pending, payload: null };
  }
  const { status } = recordOf(sent);
  ensure(status === 'draft' || status === 'published', UNCONFIRMED);
  // Just the status is taken from what was sent; the rest is rebuilt from the base and the form.
  // With a form price of 11.00 against a sent `priceMinor` of 1000, the texts differ and the entry
  // is refused.
  const payload: CourseContentPayload = { ...courseUpdate(head.base, chapters, head.metadata), status };
  // Compares JSON text, so even a different order of fields in `courseUpdate` would make stored
  // pending entries unreadable.
  ensure(isSameJsonText(payload, withoutVideoDurations(sent)), UNCONFIRMED);
  return { ...head, chapters, pending, payload };
}

/** The unsent edits of one course, and the journal of the one save whose outcome isn't known. */
export function courseEditDraftStorage(accountId: string, communityId: string, courseId: string) {
  const slug = keySlug(JSON.stringify([API_URL, communityId, courseId]));
  const key = accountScopedKey(`course_editor_${slug}`, accountId);
  // Stored beside the entries and compared on each read, so a text that names another account,
  // community or course is refused.
  const owner = { schema: 1, accountId, communityId, courseId };
  const checked = (entry: unknown) => readEntry(entry, communityId, courseId);

  async function read(): Promise<CourseEditDraftEntry[]> {
    const text = await securePostDraftStorage.read(key);
    if (!text) return [];
    // Text that doesn't parse becomes an empty object, which fails the owner check below. It's
    // reported as unreadable instead of passing for an empty list.
    const record = parseJsonRecord(text) ?? {};
    const stored = record.entries;
    ensure(
      holdsFields(record, owner) &&
        Array.isArray(stored) &&
        stored.length <= MAX_ENTRIES &&
        areDistinct(stored.map((entry) => recordOf(entry).baseVersion)),
      UNREADABLE,
    );
    const entries = stored.map(checked);
    ensure(entries.filter(({ pending }) => pending).length <= 1, UNCONFIRMED);
    return entries;
  }

  const inTurn = <T>(operation: () => Promise<T>) => queued({ space: 'course edits', key }, operation);

  /** `change` gets all entries, and the one of that version if there is one. */
  const update = (
    version: string,
    change: (entries: CourseEditDraftEntry[], own?: CourseEditDraftEntry) => CourseEditDraftEntry[],
  ) =>
    inTurn(async () => {
      const stored = await read();
      const own = stored.find(({ baseVersion }) => baseVersion === version);
      const text = JSON.stringify({ ...owner, entries: change(stored, own) });
      ensure(text.length <= MAX_RECORD_LENGTH, '编辑草稿较大，无法保存在本机，请保留输入并稍后再试');
      await securePostDraftStorage.write(key, text);
    });

  return {
    latest: () =>
      inTurn(async () => {
        const entries = await read();
        // A pending entry wins over newer ones. Otherwise the last in the list is the latest,
        // because `save` appends.
        return entries.find(({ pending }) => pending) ?? entries.at(-1) ?? null;
      }),

    async save(given: CourseEditDraftEntry): Promise<void> {
      const entry = checked(given);
      await update(entry.baseVersion, (entries, own) => {
        // The stored pending entry blocks whichever version is being saved, its own included.
        ensure(!entries.some(({ pending }) => pending), '原保存结果尚未确认，请先查询，不要重复提交');
        // With eight entries stored, saving one of those versions again still works, since it
        // replaces its own entry. A ninth version is refused.
        ensure(own || entries.length < MAX_ENTRIES, '已有多份编辑草稿，请先核对或丢弃旧稿');
        return [...entries.filter((other) => other !== own), entry];
      });
    },

    discard: (baseVersion: string) =>
      update(baseVersion, (entries, own) => {
        // A version that isn't stored is no error; the list is then written back unchanged.
        ensure(!own?.pending, '原保存结果尚未确认，不能丢弃待核对记录');
        return entries.filter((other) => other !== own);
      }),

    /** The server refused the save, so it's an unsent edit again. */
    async rejected(baseVersion: string, status: number): Promise<void> {
      // A status such as 500 doesn't prove that nothing was saved, so the entry has to stay
      // pending.
      ensure(isSaveRefusal(status), '原保存结果尚未确认');
      await update(baseVersion, (entries, own) =>
        entries.map((entry) => (entry === own ? { ...entry, pending: false, payload: null } : entry)),
      );
    },

    /** Forgets the pending save if the course shows that it took effect. */
    confirm: (baseVersion: string, course: EditedCourse) =>
      update(baseVersion, (entries, own) => {
        // A plain edit has no payload and can't be confirmed. The course must also have left the
        // base version, since an unchanged one shows no save.
        ensure(
          own?.payload &&
            course.id === courseId &&
            course.communityId === communityId &&
            course.editVersion !== baseVersion,
          '原修改尚未确认保存，请继续查询',
        );
        // Throws when the course doesn't match what was sent, so the entry is removed only after
        // this has passed.
        assertSavedCourse(own.payload, course, own.base);
        return entries.filter((other) => other !== own);
      }),
  };
}
