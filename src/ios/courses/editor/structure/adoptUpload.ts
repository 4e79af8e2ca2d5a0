import { notifySessionExpiredFromExternal } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { fieldsOf } from '../../../../core/request/apiError';
import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import { fixedLesson } from '../model/courseDraft';
import { readCourse } from '../readCourse';
import type { EditorCore } from './editorCore';
import { type WorkingCopy, workingCopyOf } from './workingCopy';

function withLessonFile(copy: WorkingCopy, lessonId: string, contentUrl: string): WorkingCopy {
  const target = lessonsOf(copy).find(({ id }) => id === lessonId);
  ensure(target && !fixedLesson(copy.course, target), '课时已发布或不存在，不能绑定媒体');
  const chapters = copy.chapters.map((chapter) => ({
    ...chapter,
    lessons: chapter.lessons.map((lesson) => (lesson === target ? { ...lesson, contentUrl } : lesson)),
  }));
  return { ...copy, chapters };
}

/** Puts a finished upload into the course as it is now; the cover without a lesson. Only a save keeps it. */
export async function adoptUpload(core: EditorCore, url: string, lessonId?: string): Promise<void> {
  const stay = core.here();
  const before = core.view().live;
  if (!stay || !before) return;
  const signal = core.adoption.begin();
  const isValid = () => !signal.aborted && stay.isCurrent() && core.getSnapshot().copy === before;
  try {
    const course = await readCourse(stay.context, { signal, suppressSessionExpiry: true }, '课程响应不匹配');
    if (!isValid()) return;
    const fresh = workingCopyOf(course);
    const copy = lessonId
      ? withLessonFile(fresh, lessonId, url)
      : { ...fresh, metadata: { ...fresh.metadata, coverUrl: url } };
    core.change({ copy, needsReload: false });
  } catch (error) {
    if (!isValid()) return;
    if (fieldsOf(error).status === 401) notifySessionExpiredFromExternal();
    throw error;
  }
}
