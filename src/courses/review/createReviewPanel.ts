/*
 * Holds the state of a course review form and runs load, save and submit against the client one at
 * a time. These go through `run`, which raises `busy`, turns a failure into an error text and
 * lowers `busy` again. Typing changes only `input`, while `saved` follows what the client
 * returned; the difference between them decides whether a load may replace the typed text. No
 * client call starts before `open`.
 */
import { createViewState } from '../../core/createViewState';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { CourseOwnReviewClient, CourseReviewState } from './createCourseOwnReviewClient';
import { type CourseReviewDraft, courseReviewPayload, emptyCourseReviewDraft } from './ownReview';

export interface ReviewPanelState {
  review: CourseReviewState | null;
  input: CourseReviewDraft;
  saved: CourseReviewDraft;
  busy: boolean;
  information: string;
  error: string;
}

export const isDirty = ({ input, saved }: ReviewPanelState): boolean =>
  input.rating !== saved.rating || input.body !== saved.body;

export function createReviewPanel(client: CourseOwnReviewClient, onUpdated: () => void | Promise<void>) {
  const silent = { information: '', error: '' };
  const { getSnapshot, subscribe, change } = createViewState<ReviewPanelState>({
    review: null,
    input: emptyCourseReviewDraft(),
    saved: emptyCourseReviewDraft(),
    busy: false,
    ...silent,
  });
  let isShown = false;

  async function run(failure: string, operation: () => Promise<void>, recover?: () => Promise<void>) {
    if (!isShown || getSnapshot().busy) return;
    change({ busy: true });
    try {
      await operation();
    } catch (error) {
      change({ error: mobileErrorMessage(error, failure) });
      // The sentence of the first failure stays.
      await recover?.().catch(() => {});
    }
    change({ busy: false });
  }

  function adopt(review: CourseReviewState): void {
    // `isDirty` looks at the state before this change, so typed text is compared with the old
    // `saved`. With body 'abc' typed over a saved '', `saved` becomes the loaded draft and 'abc'
    // stays; an untouched form takes the loaded draft over.
    change({ review, saved: review.draft, ...(!isDirty(getSnapshot()) && { input: review.draft }) });
  }

  const load = () =>
    run(
      '评价状态读取失败',
      async () => {
        change({ error: '', review: null });
        adopt(await client.load());
      },
      async () => adopt(await client.restoreLocal()),
    );

  const save = () =>
    run('评价草稿保存失败', async () => {
      change(silent);
      const saved = await client.saveDraft(getSnapshot().input);
      change({ saved, input: saved, information: '评价草稿已保存在本机，尚未提交' });
    });

  async function submit(): Promise<void> {
    // Taken before the question is asked, so that what was checked is what is sent.
    const { input, busy } = getSnapshot();
    if (busy) return;
    try {
      courseReviewPayload(input);
    } catch (error) {
      return change({ error: mobileErrorMessage(error, '请检查评价内容') });
    }
    const question = '评价提交后需审核，是否确认提交？';
    if (!(await isConfirmed('提交课程评价', question, { text: '确认提交' }, '继续编辑'))) return;
    // `run` tests `isShown` and `busy` again, as either may have changed while the question was
    // open.
    await run('评价提交失败', async () => {
      change(silent);
      const review = await client.submit(input);
      change({ review, saved: review.draft, input: review.draft });
      if (isShown && review.kind === 'recorded') await onUpdated();
    });
  }

  return {
    getSnapshot,
    subscribe,
    load,
    save,
    submit,
    type: (typed: Partial<CourseReviewDraft>) => change({ input: { ...getSnapshot().input, ...typed } }),
    discard: () => change({ input: getSnapshot().saved }),
    open(): () => void {
      isShown = true;
      void load();
      return () => {
        isShown = false;
      };
    },
  };
}
