import { idOf } from '../ids';
import type { Account, createAccounts } from './accounts';
import { pastTime } from './chance';
import type { Course, createCourses, Lesson } from './courses';
import { textLines } from './readText';

export interface Entitlement {
  id: string;
  accountId: string;
  courseId: string;
  source: 'standalone_purchase' | 'community_benefit' | 'redemption' | 'trial' | 'admin_grant';
  startsAt: string;
  expiresAt: string | null;
}

/** How far a learner has come in a lesson. */
export interface LessonProgress {
  accountId: string;
  courseId: string;
  lessonId: string;
  positionSeconds: number;
  completed: boolean;
  updatedAt: string;
}

export interface CourseReview {
  id: string;
  courseId: string;
  userId: string;
  nickname: string;
  rating: number;
  body: string;
  createdAt: string;
}

const DAY_MS = 86_400_000;

/** Who has which course, how many lessons they have done, and for how many more days it's theirs. */
const LEARNERS: [
  nickname: string,
  course: string,
  source: Entitlement['source'],
  done: number,
  days?: number,
][] = [
  ['林小满', '慢读一首诗', 'standalone_purchase', 3],
  ['林小满', '阳台种菜第一年', 'standalone_purchase', 5],
  ['林小满', '从零开始看懂等高线', 'trial', 1, -12],
  ['陈知远', '写读书笔记：从抄一句话到写一页纸', 'standalone_purchase', 6],
  ['陈知远', '野外急救：等救援来之前的一小时', 'community_benefit', 2, 200],
  ['周一宁', '慢读一首诗', 'standalone_purchase', 9],
];

export function createLearning(
  accounts: ReturnType<typeof createAccounts>,
  courses: ReturnType<typeof createCourses>,
  now: number,
) {
  const timeOf = (name: string) => new Date(pastTime(name, now, 60)).toISOString();
  const entitlements: Entitlement[] = [];
  const progress: LessonProgress[] = [];
  for (const [nickname, title, source, done, days] of LEARNERS) {
    const { id: accountId } = accounts.named(nickname);
    const { id: courseId, chapters } = courses.titled(title);
    entitlements.push({
      id: idOf(`entitlement of ${nickname} to ${title}`),
      accountId,
      courseId,
      source,
      startsAt: new Date(now - 90 * DAY_MS).toISOString(),
      expiresAt: days === undefined ? null : new Date(now + days * DAY_MS).toISOString(),
    });
    for (const { id: lessonId, durationSeconds } of chapters
      .flatMap(({ lessons }) => lessons)
      .slice(0, done)) {
      const updatedAt = timeOf(`${nickname} in ${lessonId}`);
      progress.push({
        accountId,
        courseId,
        lessonId,
        positionSeconds: durationSeconds,
        completed: true,
        updatedAt,
      });
    }
  }
  const reviews = textLines('courseReviews').map((line): CourseReview => {
    const [title = '', nickname = '', rating, body = ''] = line.split('｜');
    const name = `review of ${title} by ${nickname}`;
    return {
      id: idOf(name),
      courseId: courses.titled(title).id,
      userId: accounts.named(nickname).id,
      nickname,
      rating: Number(rating),
      body,
      createdAt: timeOf(name),
    };
  });
  reviews.sort((a, b) => b.createdAt.localeCompare(a.createdAt));

  const entitlementOf = (accountId: string, courseId: string) =>
    entitlements.findLast((one) => one.accountId === accountId && one.courseId === courseId) ?? null;

  return {
    entitlements,
    progress,
    reviews,
    entitlementOf,
    mayOpen({ ownerUserId, id }: Course, { preview }: Lesson, account: Account, time: number): boolean {
      const entitlement = entitlementOf(account.id, id);
      return preview || ownerUserId === account.id || (entitlement !== null && isActive(entitlement, time));
    },
  };
}

export const isActive = ({ expiresAt }: Entitlement, time: number): boolean =>
  expiresAt === null || Date.parse(expiresAt) > time;
