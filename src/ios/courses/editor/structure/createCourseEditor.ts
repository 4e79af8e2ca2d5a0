import { ensure } from '../../../../core/ensure';
import { isConfirmed } from '../../../../core/isConfirmed';
import type { CourseEditableDraft } from '../drafts/validateCourseEditable';
import type { CourseDraftChapter } from '../model/courseDraft';
import { withChapters } from '../model/courseForm';
import type { CourseMetadataFields } from '../model/courseMetadata';
import { adoptUpload } from './adoptUpload';
import { type CourseIdentity, createEditorCore } from './editorCore';
import type { EditorState, EditorStay } from './editorState';
import { loadCourse } from './loadCourse';
import { restore, save } from './saveAndRestore';
import { withForm } from './workingCopy';

export type CourseEditor = ReturnType<typeof createCourseEditor>;

const INTERRUPTED = '保存确认已中断，请重新加载课程资料，核对结果后再继续';

/** The editor of one saved course. It outlives its stays, and so does what the author has typed. */
export function createCourseEditor(identity: CourseIdentity) {
  const core = createEditorCore(identity);
  const { getSnapshot, subscribe, change, view } = core;
  let grant: object | null = null;

  function editableCopy() {
    const { live, editable } = view();
    return editable ? live : null;
  }

  function interrupt(): void {
    core.moveTo(null);
    grant = null;
    if (getSnapshot().phase === 'saving') change({ needsReload: true, message: INTERRUPTED });
    change({ phase: 'idle', verifiedIn: null, granted: false, preview: null });
  }

  function setField(name: keyof CourseMetadataFields, text: string): void {
    const copy = editableCopy();
    if (!copy || (copy.course.status === 'published' && name !== 'plannedLessonCount')) return;
    change({ copy: { ...copy, metadata: { ...copy.metadata, [name]: text } } });
  }

  return {
    getSnapshot,
    subscribe,
    interrupt,
    setField,

    /** Begins a stay. In front of the author it reads the course again. */
    async enter(stay: EditorStay): Promise<void> {
      core.moveTo(stay);
      if (!stay.active) return;
      change({ needsReload: false });
      await loadCourse(core, true);
    },
    load: (reconcile?: boolean) => loadCourse(core, reconcile),
    save: (publish = false) => save(core, publish),
    restore: (saved: CourseEditableDraft, canAct: () => boolean) => restore(core, saved, canAct),
    adoptUpload: (url: string, lessonId?: string) => adoptUpload(core, url, lessonId),
    setUploadBusy: (uploadBusy: boolean) => change({ uploadBusy }),
    showPreview: (preview: EditorState['preview']) => change({ preview }),
    forgetEntry: () => change({ entry: null, preview: null, message: '' }),

    async requireNoPendingSave(): Promise<void> {
      ensure(!(await core.storage.latest())?.pending, '原课程修改仍需核对');
    },

    setChapters(chapters: CourseDraftChapter[]): void {
      const copy = editableCopy();
      if (copy) change({ copy: withForm(copy, withChapters(copy, chapters)), message: '' });
    },

    async removeCover(): Promise<void> {
      const copy = editableCopy();
      const removedCover = copy?.metadata.coverUrl;
      if (!removedCover) return;
      const warning = '仅解除当前草稿的封面关联，保存后生效；不会删除原素材或自动发布课程。';
      const agreed = await core.ask(() =>
        isConfirmed('移除草稿封面？', warning, { text: '确认移除' }, '保留封面'),
      );
      if (!agreed || getSnapshot().copy !== copy) return;
      setField('coverUrl', '');
      change({ removedCover });
    },

    /** Does what would lose the input, after a question if there is any. */
    async confirmDiscard(then: () => unknown): Promise<void> {
      const { disabled, hasInput } = view();
      if (disabled || !core.here()) return;
      const yes = { text: '放弃修改', style: 'destructive' } as const;
      const ask = () => isConfirmed('放弃未保存修改？', '当前章节和课时修改尚未保存。', yes, '继续编辑');
      if (!hasInput || (await core.ask(ask))) await then();
    },

    /** Freezes the form for one operation of the media panel, and answers what ends that. */
    beginBinding(reloadAfter = false): (() => void) | undefined {
      if (!editableCopy() || view().hasInput || core.isRunning()) return undefined;
      const own = (grant = {});
      core.dropQuestion();
      change({ granted: true, reloadAfterGrant: reloadAfter });
      return () => {
        if (grant !== own) return;
        grant = null;
        change({ granted: false });
        if (reloadAfter) void loadCourse(core, true);
      };
    },
  };
}
