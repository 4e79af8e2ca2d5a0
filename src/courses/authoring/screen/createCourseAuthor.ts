import { apiRequest } from '../../../core/api';
import { isConfirmed } from '../../../core/isConfirmed';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { confirmAndroidDiscard } from '../../../navigation/confirmAndroidDiscard';
import type { CourseContentDraft } from '../courseContentDraft';
import { courseContentPayload } from '../courseContentPayload';
import type { ManagedCourse } from '../managedCourse';
import {
  courseChanged,
  type CourseContentResult,
  createCourseContentEditor,
} from '../saving/createCourseContentEditor';
import { beginBinding } from './bindingLease';
import {
  type CourseAuthorScope,
  type CourseAuthorState,
  createCourseAuthorState,
  isBusy,
  isLocked,
  type MediaTarget,
} from './courseAuthorState';

export type CourseAuthorActions = ReturnType<typeof createCourseAuthor>;
export type DraftChange = (draft: CourseContentDraft) => CourseContentDraft;

const isSameVersion = (a: ManagedCourse, b: ManagedCourse | null) =>
  a.updatedAt === b?.updatedAt && a.editVersion === b.editVersion;

/** An action that takes `drawn`, the generation of the render that offered it, is refused once that has passed. */
export function createCourseAuthor(scope: CourseAuthorScope) {
  const { accountId, token, communityId, courseId } = scope;
  const view = createCourseAuthorState();
  const { getSnapshot: now, subscribe, change } = view;
  let isOpen = false;

  const isCurrent = () => isOpen;
  const session = { accountId, token, isCurrent, request: apiRequest };
  // Made inside each operation, so that an account which it refuses gets a sentence.
  const editor = () => createCourseContentEditor(session, communityId, courseId, securePostDraftStorage);
  const isLatest = (drawn: number) => isOpen && drawn === now().generation;
  const mayChange = (drawn: number) => isLatest(drawn) && !isLocked(now());

  async function run(operation: 'load' | 'save', work: () => Promise<Partial<CourseAuthorState>>) {
    if (!isOpen || now().inFlight) return;
    change({ generation: now().generation + 1, inFlight: true, lastOperation: operation, message: '' });
    const outcome = await work().catch((error: unknown) => ({ message: nonpaymentError(error) }));
    if (isOpen) change({ ...outcome, inFlight: false });
  }

  function apply({ course, draft, stage }: CourseContentResult): Partial<CourseAuthorState> {
    const pending = stage === 'pending';
    if (pending && now().bindingReloadRequired) throw new Error('课程仍有待核对保存，暂不能恢复编辑');
    return {
      baseline: course,
      draft,
      pending,
      dirty: false,
      lessonId: null,
      bindingReloadRequired: false,
      ...((pending || !isSameVersion(course, now().baseline)) && { mediaTarget: null, mediaBusy: false }),
    };
  }

  const load = () => run('load', async () => apply(await editor().load()));

  async function save(drawn: number): Promise<void> {
    const { baseline, draft, dirty } = now();
    if (!baseline || !draft || !dirty || !mayChange(drawn)) return;
    await run('save', async () => {
      // A mistake in the input shows without any request.
      courseContentPayload(baseline, draft);
      const result = await editor().save(baseline, draft);
      if (result.inputUnsaved) throw courseChanged();
      const message =
        result.stage === 'pending'
          ? '保存结果尚未确认，输入已保留；请核对上次保存，不要重复提交'
          : '课程内容已保存，未触发发布';
      return { ...apply(result), message };
    });
  }

  async function reload(drawn: number): Promise<void> {
    if (!isLatest(drawn) || isBusy(now())) return;
    if (now().dirty) {
      const consequence = '重新加载后将显示最近保存的内容。';
      const yes = await isConfirmed('放弃未保存的编辑？', consequence, { text: '重新加载' }, '继续编辑');
      if (!yes || !mayChange(drawn)) return;
    }
    await load();
  }

  const showPreview = (preview: boolean) => change({ preview, lessonId: null, failedCover: null });

  /** Closes what is open, innermost first, and then leaves. */
  async function back(onBack: (() => void) | undefined): Promise<void> {
    const { learnersOpen, lessonId, preview, dirty, draft } = now();
    if (!isOpen) return;
    if (learnersOpen) return change({ learnersOpen: false });
    if (isBusy(now())) return;
    if (lessonId) return change({ lessonId: null });
    if (preview) return showPreview(false);
    if (!onBack) return;
    if (dirty) {
      if (!(await confirmAndroidDiscard()) || !isOpen || isLocked(now()) || now().draft !== draft) return;
    }
    change({ generation: now().generation + 1 });
    onBack();
  }

  return {
    getSnapshot: now,
    subscribe,
    open() {
      isOpen = true;
      void load();
      return () => {
        isOpen = false;
      };
    },
    save,
    reload,
    back,
    showPreview,
    edit(drawn: number, changed: DraftChange): void {
      const { draft, pending } = now();
      if (!draft || pending || !mayChange(drawn)) return;
      const next = changed(draft);
      if (next !== draft) change({ generation: drawn + 1, draft: next, dirty: true });
    },
    discard: () => change({ dirty: false }),
    beginBinding: (drawn: number, lessonId: string) =>
      beginBinding({ scope, view, isCurrent, load }, drawn, lessonId),
    /** A panel has changed the course on the server. */
    onChanged(): void {
      if (!now().bindingOpen && !now().bindingReloadRequired) void load();
    },
    openLesson: (lessonId: string | null) => change({ lessonId }),
    onCoverFailed: (failedCover: string) => change({ failedCover }),
    openLearners(): void {
      if (!isLocked(now()) && !now().preview) change({ learnersOpen: true });
    },
    closeLearners: () => change({ learnersOpen: false }),
    selectMedia: (mediaTarget: MediaTarget | null) => change({ mediaTarget }),
    onMediaBusy: (mediaBusy: boolean) => change({ mediaBusy }),
    onPublisherLock: (publisherBusy: boolean, publisherUnsettled: boolean) =>
      change({ publisherBusy, publisherUnsettled }),
  };
}
