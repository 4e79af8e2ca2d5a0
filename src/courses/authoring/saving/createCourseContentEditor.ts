import { isStorageId } from '../../../core/ids';
import { oneAtATime } from '../../../core/journal/exclusive';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type CourseContentDraft, courseContentDraft } from '../courseContentDraft';
import { courseContentPayload } from '../courseContentPayload';
import { createCourseAuthorClient } from '../createCourseAuthorClient';
import { courseEditVersion, type ManagedCourse } from '../managedCourse';
import type { CourseContentPayload } from '../payloadTypes';
import { readManagedCourse } from '../readManagedCourse';
import { samePayload } from '../samePayload';
import {
  androidServerVideoDurationContractEnabled,
  assertAndroidVideoDurationContract,
} from '../videoDurationContract';
import { contentJournalOf, isConsistentJournal } from './courseContentJournal';

export interface CourseContentResult {
  course: ManagedCourse;
  /** While a save is pending, the input of that save. */
  draft: CourseContentDraft;
  /** "recovered": the server holds what was sent, and the record is gone. */
  stage: 'ready' | 'pending' | 'recovered';
  /** The save only looked after an earlier one, and the course doesn't hold the input that it was given. */
  inputUnsaved?: boolean;
}

export type CourseContentEditor = ReturnType<typeof createCourseContentEditor>;

export const courseChanged = refusal('课程或视频状态已变化，请重新加载后再保存，当前输入仍保留');

const gone = refusal('账号或课程已变化，请重新进入');
const busy = refusal('课程正在保存或核对，请勿重复点击');
const damaged = refusal('本机课程保存记录无法核对，请保留原记录，勿重复保存');

const ownPayload = (course: ManagedCourse) => courseContentPayload(course, courseContentDraft(course));

const isUnchanged = (fresh: ManagedCourse, baseline: ManagedCourse): boolean =>
  samePayload(ownPayload(fresh), ownPayload(baseline)) &&
  (['id', 'communityId', 'status', 'updatedAt'] as const).every((name) => fresh[name] === baseline[name]) &&
  courseEditVersion(fresh) === courseEditVersion(baseline);

/** Saves a course's content once. A save counts when the course, read again, holds exactly what was sent. */
export function createCourseContentEditor(
  context: NonpaymentScope,
  communityId: string,
  courseId: string,
  storage: TextStorage,
  videoDurationEnabled = androidServerVideoDurationContractEnabled,
) {
  const { accountId, isCurrent } = context;
  const author = createCourseAuthorClient(context, communityId, courseId);
  const send = scopedNonpaymentRequest(context);
  if (!isStorageId(accountId)) throw new NonpaymentInputError('账号信息无效');
  const key = `course-content.v1.${accountId}.${communityId}.${courseId}`;
  const shape = contentJournalOf(accountId, communityId, courseId);

  const recordFor = (course: ManagedCourse) =>
    createTypedRecord({
      storage,
      key,
      shape: shape.where((journal) => isConsistentJournal(journal, course)),
      damaged,
      unsaved: null,
    });

  function check(): void {
    if (!isCurrent()) throw gone();
  }

  const alone = oneAtATime({ storage, space: 'course content', key }, check, busy);

  async function load(): Promise<CourseContentResult> {
    const course = await author.load();
    const record = recordFor(course);
    const journal = await record.read();
    check();
    if (!journal) return { course, draft: courseContentDraft(course), stage: 'ready' };
    if (!samePayload(ownPayload(course), journal.expected)) {
      return { course, draft: journal.draft, stage: 'pending' };
    }
    await record.remove();
    check();
    return { course, draft: courseContentDraft(course), stage: 'recovered' };
  }

  /** Null stands for every outcome that doesn't show the save. */
  async function sendOnce(before: ManagedCourse, expected: CourseContentPayload) {
    try {
      const reply = await send(`/courses/${courseId}`, { method: 'PATCH', body: JSON.stringify(expected) });
      const saved = readManagedCourse(reply, communityId, courseId);
      const status = before.status === 'published' ? 'published' : 'draft';
      return saved.status === status && samePayload(ownPayload(saved), expected) ? await load() : null;
    } catch {
      return null;
    }
  }

  async function save(baseline: ManagedCourse, draft: CourseContentDraft): Promise<CourseContentResult> {
    assertAndroidVideoDurationContract(baseline, videoDurationEnabled);
    assertAndroidVideoDurationContract(draft, videoDurationEnabled);
    const course = await author.load();
    assertAndroidVideoDurationContract(course, videoDurationEnabled);
    const record = recordFor(course);
    const earlier = await record.read();
    check();
    if (earlier) {
      const settled = await load();
      const isHeld = samePayload(ownPayload(settled.course), courseContentPayload(baseline, draft));
      return { ...settled, inputUnsaved: !isHeld };
    }
    if (!isUnchanged(course, baseline)) throw courseChanged();

    const expected = courseContentPayload(course, draft);
    // A typed deadline would mean another instant once the phone is in another time zone.
    const input = { ...draft, deliveryDueAt: expected.deliveryDueAt ?? '' };
    await record.write({ version: 1, accountId, communityId, courseId, draft: input, expected });
    if (!isCurrent()) {
      await record.remove();
      throw gone();
    }
    return (await sendOnce(course, expected)) ?? { course, draft, stage: 'pending' };
  }

  return {
    load: () => alone(load),
    /** `baseline` is the course that the input was made from. */
    save: (baseline: ManagedCourse, draft: CourseContentDraft) => alone(() => save(baseline, draft)),
  };
}
