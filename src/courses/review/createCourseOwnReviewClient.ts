import { nativeEntityId } from '../../core/ids';
import { oneAtATime } from '../../core/journal/exclusive';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import {
  type CourseOwnReview,
  type CourseReviewDraft,
  type CourseReviewPayload,
  courseReviewPayload,
  emptyCourseReviewDraft,
  readCourseOwnReview,
  readPostedReview,
  readReviewDraft,
} from './ownReview';
import { createReviewJournal, type ReviewProgress } from './reviewJournal';

export interface CourseReviewState {
  kind: 'unavailable' | 'unconfirmed' | 'empty' | 'pending' | 'conflict' | 'recorded';
  draft: CourseReviewDraft;
  /** The review that the server holds. */
  receipt: CourseOwnReview | null;
  maySubmit: boolean;
}

export interface CourseOwnReviewOptions extends NonpaymentScope {
  courseId: string;
  /** The server may be asked for the learner's own review. */
  readOwnEnabled: boolean;
  allowSubmit: boolean;
  storage: TextStorage;
}

const stateOf = (
  kind: CourseReviewState['kind'],
  draft: CourseReviewDraft,
  receipt: CourseOwnReview | null = null,
): CourseReviewState => ({ kind, draft, receipt, maySubmit: false });

const saysTheSame = (a: CourseReviewPayload, b: CourseReviewPayload) =>
  a.rating === b.rating && a.body === b.body;
const asDraft = (draft: CourseReviewDraft): ReviewProgress => ({ phase: 'draft', draft, postId: null });
const gone = refusal('账号或课程已变化，请重新进入');

/** Keeps a learner's draft and sends it at most once. The request has no key: only the record guards it. */
export function createCourseOwnReviewClient(options: CourseOwnReviewOptions) {
  const { courseId, readOwnEnabled, allowSubmit, storage, isCurrent } = options;
  const path = `/courses/${nativeEntityId(courseId)}/reviews`;
  const send = scopedNonpaymentRequest(options);
  const check = () => {
    if (!isCurrent()) throw gone();
  };
  const journal = createReviewJournal(storage, options, check);
  const read = async () => (await journal.read()) ?? asDraft(emptyCourseReviewDraft());

  const alone = oneAtATime(
    { storage, space: 'course review', key: journal.key },
    check,
    refusal('正在核对评价，请勿重复点击'),
  );

  async function settle({ phase, draft, postId }: ReviewProgress): Promise<CourseReviewState> {
    if (!readOwnEnabled) return stateOf('unavailable', draft);
    const review = readCourseOwnReview(await send(`${path}/mine`), options);
    if (phase === 'draft') {
      return review
        ? stateOf('recorded', draft, review)
        : { ...stateOf('empty', draft), maySubmit: allowSubmit };
    }
    if (!review) return stateOf('pending', draft);
    if (!saysTheSame(courseReviewPayload(draft), review) || (postId !== null && postId !== review.id)) {
      return stateOf('conflict', draft, review);
    }
    await journal.write({ phase: 'acknowledged', draft, postId: review.id });
    check();
    return stateOf('recorded', draft, review);
  }

  async function post(draft: CourseReviewDraft, payload: CourseReviewPayload): Promise<CourseReviewState> {
    await journal.write({ phase: 'pending', draft, postId: null });
    if (!isCurrent()) {
      await journal.write(asDraft(draft));
      throw gone();
    }
    try {
      const posted = readPostedReview(
        await send(path, { method: 'POST', body: JSON.stringify(payload) }),
        options,
      );
      if (!saysTheSame(posted, payload)) return stateOf('pending', draft);
      const record = await journal.write({ phase: 'pending', draft, postId: posted.id });
      check();
      return await settle(record);
    } catch {
      // The review may have arrived. The next load asks the server.
      return stateOf('pending', draft);
    }
  }

  return {
    /** What the phone alone knows. */
    restoreLocal: () =>
      alone(async () => {
        const { phase, draft } = await read();
        if (phase !== 'draft') return stateOf('pending', draft);
        return stateOf(readOwnEnabled ? 'unconfirmed' : 'unavailable', draft);
      }),

    load: () => alone(async () => settle(await read())),

    saveDraft: (typed: CourseReviewDraft) =>
      alone(async () => {
        const { phase } = await read();
        if (phase !== 'draft') throw new NonpaymentInputError('原评价结果尚需核对，不能覆盖或重复提交');
        const { draft } = await journal.write(asDraft(readReviewDraft(typed)));
        check();
        return draft;
      }),

    submit: (typed: CourseReviewDraft) =>
      alone(async () => {
        if (!readOwnEnabled || !allowSubmit)
          throw new NonpaymentInputError('评价提交暂未开放，可先保存本机草稿');
        const earlier = await read();
        if (earlier.phase !== 'draft') return settle(earlier);
        const payload = courseReviewPayload(typed);
        const before = await settle(await journal.write(asDraft(readReviewDraft(typed))));
        return before.kind === 'empty' ? post(before.draft, payload) : before;
      }),
  };
}

export type CourseOwnReviewClient = ReturnType<typeof createCourseOwnReviewClient>;
