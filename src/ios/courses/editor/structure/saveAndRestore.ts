import { ensure } from '../../../../core/ensure';
import { isOneOf, isSameJsonText } from '../../../../core/json';
import { fieldsOf } from '../../../../core/request/apiError';
import { isAgreed } from '../../../forms/isAgreed';
import { verifyCourseWrite } from '../../../uploads/verifyCourseWrite';
import { courseEditBase } from '../drafts/courseEditBase';
import type { CourseEditableDraft } from '../drafts/validateCourseEditable';
import type { CourseSaveStatus } from '../model/courseUpdate';
import { readCourse } from '../readCourse';
import type { EditorCore } from './editorCore';
import { failedSaveSentence, objectionTo, questionBefore, saveCourse } from './saveCourse';
import { unpublishedCount, withForm, type WorkingCopy, workingCopyOf } from './workingCopy';

function startAfresh({ getSnapshot, change }: EditorCore, copy: WorkingCopy, message = ''): void {
  const generation = getSnapshot().generation + 1;
  change({ copy, message, generation, needsReload: false, entry: null, preview: null });
}

const performSave = (core: EditorCore, copy: WorkingCopy, status: CourseSaveStatus) =>
  core.run('saving', async (run) => {
    core.change({ message: '' });
    const outcome = await saveCourse(run.stay.context, copy, status, run);
    if (!run.isCurrent()) return;
    if ('saved' in outcome) return startAfresh(core, outcome.saved, '课程资料、章节与课件关联已保存');

    const { error, sent } = outcome;
    if (isOneOf([401, 403, 404], fieldsOf(error).status)) core.change({ verifiedIn: null });
    const entry = await core.storage.latest().catch(() => core.getSnapshot().entry);
    if (run.isCurrent()) core.change({ entry, needsReload: true, message: failedSaveSentence(error, sent) });
  });

/** Publishing needs no input: one request both saves and publishes. */
export async function save(core: EditorCore, publish: boolean): Promise<void> {
  const { live, disabled, locked, hasInput } = core.view();
  if (!live || disabled || locked || !(hasInput || publish) || core.isRunning() || core.isAsking()) return;
  const status = publish ? 'published' : 'draft';
  const message = objectionTo(live, status);
  if (message) return core.change({ message });
  if (publish && live.course.status === 'published' && unpublishedCount(live) === 0) return;

  const question = questionBefore(live, status);
  if (question) {
    core.change({ phase: 'confirming' });
    const agreed = await core.ask(() => isAgreed(...question, '确认保存', '继续编辑'));
    if (agreed === null) return;
    if (!agreed || core.view().live !== live) return core.change({ phase: 'idle' });
  }
  await performSave(core, live, status);
}

/** Takes a device draft into the form, but only over the very course that it was made from. */
export const restore = (core: EditorCore, saved: CourseEditableDraft, canAct: () => boolean) =>
  core.run('idle', async ({ stay: { context }, signal, isCurrent }) => {
    const changed = '课程资料已变化';
    ensure(saved.base && saved.targetId === context.courseId, '原课程不匹配');
    await verifyCourseWrite(context, signal);
    const course = await readCourse(context, { signal }, changed);
    if (!canAct() || !isCurrent()) return;
    ensure(isSameJsonText(courseEditBase(course), saved.base), changed);
    startAfresh(core, withForm(workingCopyOf(course), saved));
  });
