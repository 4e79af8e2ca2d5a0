import { lessonsOf, type ManagedCourse, type ManagedLesson } from '../authoring/managedCourse';

/** A published lesson keeps its video. */
export const takesVideo = ({ type, published }: Pick<ManagedLesson, 'type' | 'published'>): boolean =>
  type === 'video' && !published;

/** The saved lessons whose video may be replaced, in the course's order. */
export const unpublishedVideoLessons = (course: ManagedCourse): ManagedLesson[] =>
  lessonsOf(course).filter(takesVideo);
