/*
 * Publishes a course through a record kept on the device, so that an attempt cut short can be
 * settled later. `publish` compares the confirmed course with a fresh read, writes the record,
 * sends the request and then verifies. `restore` picks up from the record and verifies without
 * sending. The record goes once the course is seen to be published, and until then it stops
 * another submission.
 */
import { isStorageId } from '../../../core/ids';
import { oneAtATime } from '../../../core/journal/exclusive';
import { isSameJson } from '../../../core/journal/fingerprints';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { createCourseAuthorClient } from '../createCourseAuthorClient';
import { isUnpublishedDraft, lessonsOf, type ManagedCourse } from '../managedCourse';
import {
  androidServerVideoDurationContractEnabled,
  assertAndroidVideoDurationContract,
} from '../videoDurationContract';
import {
  type CoursePublicationJournal,
  notAFreeDraft,
  publicationJournalOf,
  publicationSnapshot,
} from './publicationSnapshot';

export interface PublicationOutcome {
  state: 'ready' | 'pending' | 'published';
}

const busy = refusal('正在核对课程发布，请勿重复操作');
const damaged = refusal('上次发布记录无法确认，请保留记录并联系管理员');

/** Submits a free course once. It counts as published when a fresh read shows all its lessons on sale. */
export function createFreeCoursePublicationClient(
  context: NonpaymentScope,
  communityId: string,
  courseId: string,
  storage: TextStorage,
  videoDurationEnabled = androidServerVideoDurationContractEnabled,
) {
  const { accountId, isCurrent } = context;
  const author = createCourseAuthorClient(context, communityId, courseId);
  if (!isStorageId(accountId)) throw new NonpaymentInputError('当前账号无法发布课程，请重新登录');
  // One record for each account, community and course, so an unsettled attempt blocks no other
  // course.
  const key = `course-publish.v1.${accountId}.${communityId}.${courseId}`;
  const send = scopedNonpaymentRequest(context);
  const shape = publicationJournalOf(accountId, communityId, courseId);
  const record = createTypedRecord({ storage, key, shape, check, damaged, unsaved: null });

  // Given to both the record and the lock, so work stops with this error once the account or page
  // is no longer current.
  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  }

  // `restore` and `publish` share this lock, so neither can read or remove the record while the
  // other is at it.
  const alone = oneAtATime({ storage, space: 'course publication', key }, check, busy);

  // Used on the confirmed course and on the fresh read alike, so both must pass the same checks
  // before they are compared.
  function draftSnapshot(course: ManagedCourse) {
    assertAndroidVideoDurationContract(course, videoDurationEnabled);
    const isThisCourse = course.id === courseId && course.communityId === communityId;
    if (!isThisCourse || !isUnpublishedDraft(course)) throw notAFreeDraft();
    return publicationSnapshot(course);
  }

  async function verify({ expected }: CoursePublicationJournal): Promise<PublicationOutcome> {
    // Reads the course anew instead of trusting the answer to the request. Of the recorded
    // snapshot just the lesson ids are compared here, so a title changed since doesn't keep the
    // attempt pending.
    const course = await author.load();
    const isShown =
      isSameJson(publicationSnapshot(course).lessonIds, expected.lessonIds) &&
      course.status === 'published' &&
      course.saleStatus === 'on_sale' &&
      lessonsOf(course).every(({ published }) => published);
    // The record stays, so a later `restore` can look again.
    if (!isShown) return { state: 'pending' };
    // Comes after the check: if the app dies before this, the next `restore` finds the record and
    // reaches the same answer.
    await record.remove();
    return { state: 'published' };
  }

  return {
    restore: () =>
      alone<PublicationOutcome>(async () => {
        const journal = await record.read();
        return journal ? verify(journal) : { state: 'ready' };
      }),

    publish: (baseline: ManagedCourse) =>
      alone<PublicationOutcome>(async () => {
        const expected = draftSnapshot(baseline);
        // An earlier attempt may have gone through, so nothing is sent until `restore` has settled
        // it.
        if (await record.read()) return { state: 'pending' };
        // The author confirmed `baseline`, but the server publishes what it holds now. A
        // difference is refused before anything is recorded or sent.
        if (!isSameJson(draftSnapshot(await author.load()), expected)) {
          throw new NonpaymentInputError('课程已变化，请重新加载并确认后再发布');
        }
        // Must be written before the request goes out, or a crash in between would leave no trace
        // of a submission that may have arrived.
        const journal = await record.write({ version: 1, accountId, communityId, courseId, expected });
        try {
          await send(`/courses/${courseId}/review/submit`, { method: 'POST' });
          // `await` keeps a failed verification inside this `try`; a bare `return` would let it
          // escape as a rejection.
          return await verify(journal);
        } catch {
          // After the record is written, a failure doesn't show whether the course was published,
          // so it counts as pending. Failures before that point reject instead.
          return { state: 'pending' };
        }
      }),
  };
}
