import { isUuidText } from '../core/ids';
import { isRecord, isSafeInteger, type JsonRecord } from '../core/json';
import { UserInputError } from '../core/messages/inputErrors';
import { isFilledText } from '../core/text';

/** A course as the server sent it. Only the fields named here are checked. */
export interface CourseRecord extends JsonRecord {
  id: string;
  title: string;
  communityId: string;
  priceMinor: number;
}

export interface CourseChapter {
  title: string;
  lessons: CourseLesson[];
}

export interface CourseLesson {
  id: string;
  title: string;
  /** 'article', 'video', 'audio', 'file' or something newer. */
  type: string;
  /** 0 while it isn't known. */
  durationSeconds: number;
  /** Open to everyone. */
  preview: boolean;
  /** The text of an article; undefined where the server keeps it back. */
  articleBody?: string;
}

export function readCourse(reply: unknown, courseId: string): CourseRecord {
  if (
    !isRecord(reply) ||
    !isUuidText(reply.id) ||
    reply.id !== courseId ||
    !isFilledText(reply.title) ||
    !isUuidText(reply.communityId) ||
    !isSafeInteger(reply.priceMinor, 0)
  ) {
    throw new UserInputError('内容信息暂不完整，请重新加载');
  }
  return reply as CourseRecord;
}

/** The chapters in their order; null when the server sent none to look into. */
export function readCourseDirectory({ chapters }: CourseRecord): CourseChapter[] | null {
  if (!Array.isArray(chapters)) return null;
  return chapters.filter(isRecord).map(({ title, lessons }) => ({
    title: isFilledText(title) ? title : '',
    lessons: Array.isArray(lessons) ? lessons.map(readLesson).filter((lesson) => lesson !== null) : [],
  }));
}

/** Null for what no learner could open. */
function readLesson(lesson: unknown): CourseLesson | null {
  if (!isRecord(lesson) || lesson.published === false) return null;
  const { id, title, type, durationSeconds, preview, articleBody } = lesson;
  if (!isUuidText(id) || !isFilledText(title) || typeof type !== 'string') return null;
  return {
    id,
    title,
    type,
    durationSeconds: Number.isFinite(durationSeconds) ? (durationSeconds as number) : 0,
    preview: preview === true,
    ...(articleBody === null && { articleBody: '' }),
    ...(typeof articleBody === 'string' && { articleBody }),
  };
}
