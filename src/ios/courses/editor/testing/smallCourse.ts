import type { ManagedLesson } from '../../../../courses/authoring/managedCourse';
import type { CourseEditBase } from '../drafts/courseEditBase';

export const savedLesson = (
  id: string,
  sortOrder: number,
  fields: Partial<ManagedLesson> = {},
): ManagedLesson => ({
  id,
  chapterId: 'h1',
  title: id,
  type: 'article',
  durationSeconds: 60,
  preview: false,
  published: false,
  sortOrder,
  articleBody: fields.type ? null : '正文',
  contentUrl: null,
  downloadAllowed: false,
  ...fields,
});

/** One chapter with an article and an audio lesson. If it's published, so is only the article. */
export const smallCourse = (fields: Partial<CourseEditBase> = {}): CourseEditBase => ({
  id: 'k1',
  communityId: 'c1',
  status: 'draft',
  editVersion: 'a'.repeat(64),
  title: '读诗',
  description: '慢慢读',
  category: '文学',
  priceMinor: 1000,
  validityDays: null,
  plannedLessonCount: 3,
  deliveryDueAt: null,
  coverUrl: null,
  chapters: [
    {
      id: 'h1',
      title: '开篇',
      sortOrder: 0,
      lessons: [
        savedLesson('l1', 0, { published: fields.status === 'published' }),
        savedLesson('l2', 1, { type: 'audio' }),
      ],
    },
  ],
  ...fields,
});
