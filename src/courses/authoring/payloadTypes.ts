import type { LessonType } from './managedCourse';

export const MAX_CHAPTERS = 50;
export const MAX_LESSONS_IN_CHAPTER = 100;

/** The body that saves a course's content. A field that would be empty is left out. */
export interface CourseContentPayload {
  expectedEditVersion?: string;
  title: string;
  description: string;
  category: string;
  priceMinor: number;
  coverUrl?: string;
  validityDays?: number;
  deliveryDueAt?: string;
  plannedLessonCount: number;
  /** The server keeps a published course published all the same. */
  status: 'draft';
  chapters: ChapterPayload[];
}

export interface ChapterPayload {
  id?: string;
  title: string;
  lessons: LessonPayload[];
}

export interface LessonPayload {
  id?: string;
  title: string;
  type: LessonType;
  /** Never sent for a video. */
  durationSeconds?: number;
  preview: boolean;
  downloadAllowed: boolean;
  contentUrl?: string;
  articleBody?: string;
}
