import { randomUUID } from 'node:crypto';

import { createEvent } from '../events';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Account, Accounts } from './accounts';
import { type Course, type Courses, courseView, type Lesson, lessonCount } from './courses';
import { textLines } from './readText';
import { DAY_MS, pastTime, timeText } from './time';

export interface Entitlement {
  id: string;
  accountId: string;
  courseId: string;
  source: 'standalone_purchase' | 'community_benefit' | 'redemption' | 'trial' | 'admin_grant';
  startsAt: string;
  expiresAt: string | null;
  /** Those who run the course have shut this learner out. The right itself stays. */
  block?: { reason: string; at: string };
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

/** This course also has enough other people for a roster of three pages. */
const CROWDED = '慢读一首诗';

/** The courses that have got new lessons lately. */
const UPDATED = ['阳台种菜第一年'];

function createLearning(accounts: Accounts, courses: Courses, now: number) {
  const { entitlements, progress } = createLearners(accounts, courses, now);
  const entitlementOf = (accountId: string, courseId: string) =>
    entitlements.findLast((one) => one.accountId === accountId && one.courseId === courseId) ?? null;
  return {
    entitlements,
    progress,
    /** The reviews of all courses, newest first. */
    reviews: createReviews(accounts, courses, now),
    entitlementOf,
    mayOpen({ ownerUserId, id }: Course, { preview }: Lesson, account: Account, time: number): boolean {
      const entitlement = entitlementOf(account.id, id);
      const isEntitled = entitlement !== null && isActive(entitlement, time) && !entitlement.block;
      return preview || ownerUserId === account.id || isEntitled;
    },
  };
}

function createLearners(accounts: Accounts, courses: Courses, now: number) {
  const entitlements: Entitlement[] = [];
  const progress: LessonProgress[] = [];
  const crowd = accounts.original.slice(10, 31).map(({ nickname }, index): (typeof LEARNERS)[number] => {
    const done = (index * 5) % 9;
    if (index % 7 === 3) return [nickname, CROWDED, 'trial', 1, -5];
    return index % 3
      ? [nickname, CROWDED, 'standalone_purchase', done]
      : [nickname, CROWDED, 'community_benefit', done, 120];
  });
  for (const [nickname, title, source, done, days] of [...LEARNERS, ...crowd]) {
    const { id: accountId } = accounts.named(nickname);
    const { id: courseId, chapters } = courses.titled(title);
    entitlements.push({
      id: idOf(`entitlement of ${nickname} to ${title}`),
      accountId,
      courseId,
      source,
      startsAt: timeText(now - 90 * DAY_MS),
      expiresAt: days === undefined ? null : timeText(now + days * DAY_MS),
    });
    const lessons = chapters.flatMap((chapter) => chapter.lessons).slice(0, done);
    for (const { id: lessonId, durationSeconds } of lessons) {
      progress.push({
        accountId,
        courseId,
        lessonId,
        positionSeconds: durationSeconds,
        completed: true,
        updatedAt: pastTime(`${nickname} in ${lessonId}`, now, 60),
      });
    }
  }
  entitlements.at(-1)!.block = { reason: '多次把课件转发到其他群', at: timeText(now - 6 * DAY_MS) };
  return { entitlements, progress };
}

function createReviews(accounts: Accounts, courses: Courses, now: number): CourseReview[] {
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
      createdAt: pastTime(name, now, 60),
    };
  });
  return reviews.sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

export const isActive = ({ expiresAt }: Entitlement, time: number): boolean =>
  expiresAt === null || Date.parse(expiresAt) > time;

/** The right that opens a course to a learner now; null without one. */
export function heldEntitlement({ learning, now }: World, accountId: string, courseId: string) {
  const entitlement = learning.entitlementOf(accountId, courseId);
  return entitlement && isActive(entitlement, now()) ? entitlement : null;
}

/** A learner has claimed or bought a course. */
export const courseGranted = createEvent<Entitlement>();

/** Gives a learner a course for good. The new right takes the place of one that has run out. */
export function grantCourse(world: World, accountId: string, course: Course): Entitlement {
  const { entitlements, entitlementOf } = world.learning;
  const earlier = entitlementOf(accountId, course.id);
  if (earlier) entitlements.splice(entitlements.indexOf(earlier), 1);
  else course.learnerCount += 1;
  const entitlement: Entitlement = {
    id: randomUUID(),
    accountId,
    courseId: course.id,
    source: 'standalone_purchase',
    // The phone compares this with its own clock, which may be a little behind.
    startsAt: timeText(world.now() - 60_000),
    expiresAt: null,
  };
  entitlements.unshift(entitlement);
  courseGranted.emit(entitlement, world);
  return entitlement;
}

/** A course in its learner's own list. */
export function myCourseView(world: World, entitlement: Entitlement) {
  const { accountId, courseId } = entitlement;
  const course = world.courses.byId(courseId)!;
  const learntAt = world.learning.progress
    .filter((one) => one.accountId === accountId && one.courseId === courseId)
    .map(({ updatedAt }) => updatedAt)
    .sort();
  const lastLearnedAt = learntAt.at(-1) ?? null;
  return {
    course: courseView(world, course),
    entitlement: entitlementView(world, entitlement),
    learningCount: learntAt.length,
    lastLearnedAt,
    hasUpdates: lastLearnedAt !== null && UPDATED.includes(course.title),
  };
}

/** A right to a course, as its learner gets it. */
export function entitlementView({ learning, courses, now }: World, entitlement: Entitlement) {
  const { id, accountId, courseId, source, startsAt, expiresAt, block } = entitlement;
  const active = isActive(entitlement, now());
  const done = learning.progress.filter((one) => one.accountId === accountId && one.courseId === courseId);
  return {
    id,
    courseId,
    source,
    active,
    accessAllowed: active && !block,
    accessReason: block ? '学习已暂停' : active ? '课程权益有效' : '课程权益已到期',
    startsAt,
    expiresAt,
    progressPercent: Math.round((done.length / lessonCount(courses.byId(courseId)!)) * 100),
  };
}

declare module '../world' {
  interface World {
    learning: ReturnType<typeof createLearning>;
  }
}

addToWorld('learning', ({ accounts, courses, startedAt }) => createLearning(accounts, courses, startedAt));
