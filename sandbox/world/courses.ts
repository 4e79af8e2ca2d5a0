import { idOf } from '../ids';
import { onFirstUse } from '../onFirstUse';
import { pictureUrl } from '../pictures/pictureUrl';
import type { createAccounts } from './accounts';
import { chance, pastTime } from './chance';
import type { Communities, Community } from './communities';
import { type Piece, textLines } from './readText';

export interface Course {
  id: string;
  communityId: string;
  ownerUserId: string;
  title: string;
  description: string;
  coverUrl: string;
  category: string;
  priceMinor: number;
  learnerCount: number;
  status: 'published';
  saleStatus: 'on_sale';
  createdAt: string;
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
  articleBody: string | null;
}

export const lessonCount = ({ chapters }: Course): number =>
  chapters.reduce((count, { lessons }) => count + lessons.length, 0);

export function createCourses(
  accounts: ReturnType<typeof createAccounts>,
  communities: Communities,
  now: number,
) {
  const all = communities.all.flatMap((community) =>
    communities
      .textOf(community)
      .courses.map((piece) => createCourse(piece, community, accounts.named(piece.facts[0] ?? '').id, now)),
  );
  return {
    all,
    byId: (id: string) => all.find((course) => course.id === id) ?? null,
    titled: (title: string) => all.find((course) => course.title === title)!,
    of: (communityId: string) => all.filter((course) => course.communityId === communityId),
  };
}

const LESSON_TYPES: Record<string, Lesson['type']> = { '▶': 'video', '♪': 'audio', '□': 'file' };

/** The texts of the articles, by the titles of course and lesson. */
const articles = onFirstUse(() => {
  const bodies = new Map<string, string>();
  let course = '';
  let key = '';
  for (const line of textLines('lessons')) {
    if (line.startsWith('## ')) course = line.slice(3);
    else if (line.startsWith('### ')) key = `${course}/${line.slice(4)}`;
    else {
      const before = bodies.get(key);
      // The lines of a poem stay together.
      const gap = line.startsWith('　') && before?.split('\n').at(-1)?.startsWith('　') ? '\n' : '\n\n';
      bodies.set(key, before ? before + gap + line : line);
    }
  }
  return bodies;
});

function createCourse(piece: Piece, community: Community, ownerUserId: string, now: number): Course {
  const { title, facts, body, list } = piece;
  const name = `course ${title}`;
  const numberOf = (unit: string) => Number.parseFloat(facts.find((fact) => fact.endsWith(unit)) ?? '0');
  const createChapter = (line: string, chapter: number): Chapter => {
    const [chapterTitle = '', lessons = ''] = line.split('：');
    const chapterId = idOf(`chapter ${chapter} of ${name}`);
    return {
      id: chapterId,
      title: chapterTitle,
      sortOrder: chapter,
      lessons: lessons.split('、').map((lesson, i) => {
        const type = LESSON_TYPES[lesson.charAt(0)] ?? 'article';
        return {
          id: idOf(`lesson ${chapter} ${i} of ${name}`),
          chapterId,
          title: type === 'article' ? lesson : lesson.slice(1),
          type,
          durationSeconds: type === 'video' || type === 'audio' ? 240 + Math.round(chance(lesson) * 1500) : 0,
          preview: chapter === 0 && i === 0,
          published: true,
          sortOrder: i,
          articleBody: type === 'article' ? (articles().get(`${title}/${lesson}`) ?? '') : null,
        };
      }),
    };
  };
  return {
    id: idOf(name),
    communityId: community.id,
    ownerUserId,
    title,
    description: body,
    coverUrl: pictureUrl(facts.find((fact) => fact.startsWith('图 '))?.slice(2) ?? 'book', title),
    category: facts[1] ?? '',
    priceMinor: Math.round(numberOf('元') * 100),
    learnerCount: numberOf('人'),
    status: 'published',
    saleStatus: 'on_sale',
    createdAt: new Date(pastTime(name, now, 200)).toISOString(),
    chapters: list.map(createChapter),
  };
}
