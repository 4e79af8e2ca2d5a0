/*
 * Turns the sample texts into courses with chapters and lessons, and shapes a course for its
 * readers and for its author. Each text piece gives one course, whose article lessons take their
 * bodies from a second text, matched by the titles of course and lesson. The reader's view hides
 * unpublished lessons and locked articles, while the author's view keeps everything and adds a
 * fingerprint of the content. Code that changes a course calls `touchCourse` to move its time of
 * change forward.
 */
import { createHash } from 'node:crypto';

import type { CourseStatus } from '../../src/courses/authoring/managedCourse';
import { idOf } from '../ids';
import { onFirstUse } from '../onFirstUse';
import { pictureUrl } from '../pictures/pictureUrl';
import { addToWorld, type World } from '../world';
import { type Accounts, publisherView } from './accounts';
import { badgesOf } from './badges';
import { chance } from './chance';
import type { Communities, Community } from './communities';
import { type Piece, textLines } from './readText';
import { recordsOf } from './records';
import { pastTime } from './time';

export interface Course {
  id: string;
  communityId: string;
  ownerUserId: string;
  title: string;
  description: string;
  coverUrl: string | null;
  category: string;
  /**
   * In hundredths of a yuan, as a whole number.
   */
  priceMinor: number;
  learnerCount: number;
  status: CourseStatus;
  saleStatus: 'on_sale' | 'off_sale';
  validityDays: number | null;
  deliveryDueAt: string | null;
  /**
   * For the sample courses this is simply the number of lessons they have.
   */
  plannedLessonCount: number;
  createdAt: string;
  /**
   * Has to grow with each change, which `touchCourse` sees to. It's also part of what
   * `editVersion` is made from.
   */
  updatedAt: string;
  chapters: Chapter[];
}

export interface Chapter {
  id: string;
  title: string;
  sortOrder: number;
  lessons: Lesson[];
}

export interface Lesson {
  id: string;
  chapterId: string;
  title: string;
  type: 'article' | 'video' | 'audio' | 'file';
  durationSeconds: number;
  preview: boolean;
  published: boolean;
  sortOrder: number;
  downloadAllowed: boolean;
  /** The reference of the lesson's file. Only those who manage the course get it. */
  contentUrl: string | null;
  /**
   * Null for lessons that aren't articles. An article whose text isn't found has an empty string
   * instead.
   */
  articleBody: string | null;
}

/** Whether it stands in the catalogue and the search. Before that, only its authors know of it. */
export const isCourseOnShow = ({ status }: Course): boolean =>
  !['draft', 'pending_review', 'rejected'].includes(status);

/**
 * Asks for nothing but chapters, so it also works on a course that is still being built and on the
 * filtered chapters of a view.
 */
export const lessonCount = ({ chapters }: Pick<Course, 'chapters'>): number =>
  chapters.reduce((count, { lessons }) => count + lessons.length, 0);

function createCourses(accounts: Accounts, communities: Communities, now: number) {
  return recordsOf(
    communities.fromTexts('courses', (piece, community) => createCourse(piece, community, accounts, now)),
  );
}

export type Courses = ReturnType<typeof createCourses>;

/** The mark of a video lesson that has no video yet. */
const UNFILMED = '▷';
/**
 * The first character of a lesson in the text decides its type. Articles carry no mark, so
 * whatever isn't listed here counts as an article.
 */
const LESSON_TYPES: Record<string, Lesson['type']> = {
  '▶': 'video',
  [UNFILMED]: 'video',
  '♪': 'audio',
  '□': 'file',
};

/** The texts of the articles, by the titles of course and lesson. */
const articles = onFirstUse(() => {
  // Keyed as `course title/lesson title`, because two courses may have lessons of the same name.
  // `createCourse` builds the same key, so the titles in both texts must match exactly.
  const bodies = new Map<string, string>();
  let course = '';
  let key = '';
  for (const line of textLines('lessons')) {
    // Only the course changes here, and the key stays until the next lesson heading. Text placed
    // between the two would still be added to the previous article.
    if (line.startsWith('## ')) course = line.slice(3);
    else if (line.startsWith('### ')) key = `${course}/${line.slice(4)}`;
    else {
      // Paragraphs are joined by an empty line. A single line break is used only where this line
      // and the last one stored both begin with the wide space.
      const before = bodies.get(key);
      // The lines of a poem stay together.
      const gap = line.startsWith('　') && before?.split('\n').at(-1)?.startsWith('　') ? '\n' : '\n\n';
      bodies.set(key, before ? before + gap + line : line);
    }
  }
  return bodies;
});

/** The folder of the lessons' files that the world begins with. Nothing is stored in it. */
export const SAMPLE_FOLDER = '/courses/samples/';

/**
 * Articles have no file. A video's reference is its id without the dashes, while audio and other
 * files get a path within their community.
 */
function sampleReference(type: Lesson['type'], communityId: string, id: string): string | null {
  if (type === 'article') return null;
  return type === 'video'
    ? `vod://${id.replaceAll('-', '')}`
    : `oss://communities/${communityId}${SAMPLE_FOLDER}${id}`;
}

function createCourse(piece: Piece, community: Community, accounts: Accounts, now: number): Course {
  // The facts are partly found by position, with the owner's nickname first and the category
  // second, and partly by their form, such as a unit at the end.
  const { title, facts, body, list } = piece;
  const name = `course ${title}`;
  // Reads the number in front of a unit, or 0 if no fact ends with it. `1.1元` gives 1.1, and times
  // 100 that is 110.00000000000001, which is why the price is rounded to 110 below.
  const numberOf = (unit: string) => Number.parseFloat(facts.find((fact) => fact.endsWith(unit)) ?? '0');
  const isDraft = facts.includes('草稿');
  const createChapter = (line: string, chapter: number): Chapter => {
    // A line has the form `chapter：lesson、lesson`. Text after a second `：` is dropped, and a line
    // without any `：` gives a chapter with one untitled article.
    const [chapterTitle = '', lessons = ''] = line.split('：');
    const chapterId = idOf(`chapter ${chapter} of ${name}`);
    return {
      id: chapterId,
      title: chapterTitle,
      sortOrder: chapter,
      lessons: lessons.split('、').map((lesson, i) => {
        // The mark is cut off the title only if there was one. An article keeps its first
        // character.
        const type = LESSON_TYPES[lesson.charAt(0)] ?? 'article';
        // An unfilmed lesson is still a video by type, but has no length and no `contentUrl`.
        const isEmpty = lesson.startsWith(UNFILMED);
        return {
          id: idOf(`lesson ${chapter} ${i} of ${name}`),
          chapterId,
          title: type === 'article' ? lesson : lesson.slice(1),
          type,
          durationSeconds:
            (type === 'video' && !isEmpty) || type === 'audio' ? 240 + Math.round(chance(lesson) * 1500) : 0,
          preview: chapter === 0 && i === 0,
          published: !isDraft,
          sortOrder: i,
          downloadAllowed: false,
          contentUrl: isEmpty
            ? null
            : sampleReference(type, community.id, idOf(`file ${chapter} ${i} of ${name}`)),
          articleBody: type === 'article' ? (articles().get(`${title}/${lesson}`) ?? '') : null,
        };
      }),
    };
  };
  // Built ahead of the course, because `plannedLessonCount` is counted from them.
  const chapters = list.map(createChapter);
  const createdAt = pastTime(name, now, 200);
  return {
    id: idOf(name),
    communityId: community.id,
    ownerUserId: accounts.named(facts[0] ?? '').id,
    title,
    description: body,
    coverUrl: pictureUrl(facts.find((fact) => fact.startsWith('图 '))?.slice(2) ?? 'book', title),
    category: facts[1] ?? '',
    priceMinor: Math.round(numberOf('元') * 100),
    learnerCount: numberOf('人'),
    status: isDraft ? 'draft' : 'published',
    saleStatus: 'on_sale',
    validityDays: null,
    deliveryDueAt: null,
    plannedLessonCount: lessonCount({ chapters }),
    createdAt,
    updatedAt: createdAt,
    chapters,
  };
}

/** A course as a reader sees it, without the articles that the reader may not open. */
export function courseView(world: World, course: Course, mayOpen: (lesson: Lesson) => boolean = () => false) {
  // `mayOpen` is asked about the whole lesson, but `contentUrl` is never passed on, whatever it
  // answers. A locked lesson lacks `articleBody` altogether instead of having it empty. By default
  // every lesson is locked.
  const lessonView = ({ articleBody, contentUrl, ...lesson }: Lesson) =>
    mayOpen({ ...lesson, articleBody, contentUrl }) ? { ...lesson, articleBody } : lesson;
  // What was added after the publication isn't the learners' yet.
  const chapters = course.chapters
    .map((chapter) => ({
      ...chapter,
      lessons: chapter.lessons.filter(({ published }) => published || !isCourseOnShow(course)),
    }))
    .filter(({ lessons }) => lessons.length > 0);
  // The filtered chapters must follow the spread, or the course's own would come through with
  // everything in them. `lessonCount` counts just the lessons shown here.
  return {
    ...course,
    chapters: chapters.map((chapter) => ({ ...chapter, lessons: chapter.lessons.map(lessonView) })),
    ownerNickname: publisherView(world, course.ownerUserId).nickname,
    lessonCount: lessonCount({ chapters }),
    badges: badgesOf(world, course.ownerUserId, course.communityId),
  };
}

/** Two changes within one millisecond still get two times. */
export function touchCourse(course: Course, world: World): void {
  // Takes the clock, or the last change plus one millisecond if that is later. A second change at
  // .500 is noted as .501, and a clock that lags behind can't turn the time back.
  course.updatedAt = new Date(Math.max(world.now(), Date.parse(course.updatedAt) + 1)).toISOString();
}

/** A course as its author gets it. Any change of its content gives it another `editVersion`. */
export function managedCourseView(course: Course) {
  // `learnerCount` is kept out of the hash, so a new learner doesn't give the course another
  // version while its author is editing.
  const { learnerCount, ...content } = course;
  const editVersion = createHash('sha256').update(JSON.stringify(content)).digest('hex');
  return { ...content, learnerCount, editVersion, lessonCount: lessonCount(course) };
}

declare module '../world' {
  interface World {
    courses: Courses;
  }
}

addToWorld('courses', ({ accounts, communities, startedAt }) =>
  createCourses(accounts, communities, startedAt),
);
