import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { type Checked, is } from '../../../core/shape';
import { courseContentPayload } from '../courseContentPayload';
import type { ManagedCourse } from '../managedCourse';
import { samePayload } from '../samePayload';

const PLACEHOLDER_CHAPTER_ID = '00000000-0000-4000-8000-000000000001';

const optionalText = is.optional(is.string);
const names = { id: optionalText, title: is.string };
const settings = {
  type: is.keyOf(STATUS_LABELS.lessonType),
  preview: is.boolean,
  downloadAllowed: is.boolean,
};
const texts = { title: is.string, description: is.string, category: is.string };

const draftLesson = is.exact({
  ...names,
  ...settings,
  durationSeconds: is.string,
  contentUrl: is.string,
  articleBody: is.string,
});

const draft = is.exact({
  ...texts,
  price: optionalText,
  coverUrl: is.string,
  validityDays: is.string,
  deliveryDueAt: is.string,
  plannedLessonCount: is.string,
  chapters: is.list(is.exact({ ...names, lessons: is.list(draftLesson) })),
});

const sentLesson = is.exact({
  ...names,
  ...settings,
  durationSeconds: is.optional(is.integer()),
  contentUrl: optionalText,
  articleBody: optionalText,
});

const expected = is.exact({
  expectedEditVersion: optionalText,
  ...texts,
  priceMinor: is.integer(),
  coverUrl: optionalText,
  validityDays: is.optional(is.integer()),
  deliveryDueAt: optionalText,
  plannedLessonCount: is.integer(),
  status: is.equal('draft'),
  chapters: is.list(is.exact({ ...names, lessons: is.list(sentLesson) })),
});

/** A save that has begun: the author's input, and what the server must come to hold. */
export const contentJournalOf = (accountId: string, communityId: string, courseId: string) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    courseId: is.equal(courseId),
    draft,
    expected,
  });

export type CourseContentJournal = Checked<typeof contentJournalOf>;

/**
 * Whether the record's input gives the record's payload. The course may have changed since, so the input is
 * tried on a draft that has just the ids that were sent. A broken rule of saving throws.
 */
export function isConsistentJournal(journal: CourseContentJournal, course: ManagedCourse): boolean {
  const chapters = journal.expected.chapters.map(
    ({ id: chapterId = PLACEHOLDER_CHAPTER_ID, ...chapter }) => ({
      id: chapterId,
      title: chapter.title,
      sortOrder: 0,
      lessons: chapter.lessons.flatMap(({ id, durationSeconds = 0, ...lesson }) =>
        id ? [{ ...lesson, id, chapterId, durationSeconds, published: false, sortOrder: 0 }] : [],
      ),
    }),
  );
  const asSent: ManagedCourse = {
    ...course,
    status: 'draft',
    priceMinor: journal.expected.priceMinor,
    chapters,
  };
  return samePayload(courseContentPayload(asSent, journal.draft), journal.expected);
}
