/*
 * Measures how quickly the course editor answers typing and scrolling when a course has 200
 * lessons. A page of as many bare input fields is measured beside it, to show what the browser
 * alone takes on the same slowed processor. The course is lengthened in the sandbox before its
 * page is opened, both pages are made ready, and then they're measured in turns. The times gather
 * in each subject's two lists, from which the table is made at the end.
 */
import type { Locator, Page } from 'playwright-core';

import { storedSession } from '../../journeys/storedValues';
import type { Course } from '../../sandbox/world/courses';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { lessonsOf } from '../../src/courses/authoring/managedCourse';
import { openBrowserPhones } from '../browserPhones';
import type { Bench } from '../measure';
import { type List, pointsPerFrame, pressKey, scroll, shareOf, slowProcessor } from '../pageTimes';

const chapters = 10;
const lessonsInChapter = 20;
const lessons = chapters * lessonsInChapter;
const slowdown = 4;
const keys = 40;
const passes = 3;

/** Repeats the lessons that it has, which are of every kind. */
function lengthen(course: Course): void {
  // Read before the chapters are replaced, since the new lessons are copies of these. There has to
  // be at least one.
  const known = lessonsOf(course);
  course.plannedLessonCount = lessons;
  // Each chapter starts again from the first known lesson: with 7 of them, the eighth place
  // repeats the first. Copies need ids of their own, and the `chapterId` of the new chapter
  // instead of the one that they came with.
  course.chapters = Array.from({ length: chapters }, (_, sortOrder) => {
    const chapterId = crypto.randomUUID();
    return {
      id: chapterId,
      title: `第${sortOrder + 1}周`,
      sortOrder,
      lessons: Array.from({ length: lessonsInChapter }, (_, at) => ({
        ...known[at % known.length]!,
        id: crypto.randomUUID(),
        chapterId,
        sortOrder: at,
      })),
    };
  });
}

/**
 * The click comes before the slowdown, so the field has the focus when the first key is timed.
 */
async function slowDown(page: Page, list: List, field: Locator) {
  await field.click();
  await slowProcessor(page, slowdown);
  return { page, list, field, keyTimes: [] as number[], longestFrames: [] as number[] };
}

export const bench: Bench = async () => {
  const phones = await openBrowserPhones();
  const { sessions, accounts, courses } = phones.sandbox.world;
  const course = courses.titled('把一本书读出声');
  lengthen(course);

  const { page: bare } = await phones.open({});
  // The tall paragraphs give this page a long way to scroll too: 200 of them at 500 pixels make
  // 100,000.
  const entry = '<p style="height: 500px"><input value="选一段合适的"></p>';
  await bare.setContent(`<!doctype html><meta charset="utf-8">${entry.repeat(lessons)}`);
  const { page } = await phones.open(storedSession(sessions.open(accounts.lin)));
  await page.goto(`${PRODUCTION_WEB_ORIGIN}/#courseManageDetail/${course.id}`);
  const title = page.getByLabel('第1章第1节标题');
  // The page is measured only after the first lesson's field is there, so loading stays out of the
  // times.
  await title.waitFor();
  const subjects = {
    'bare fields': await slowDown(
      bare,
      await bare.evaluateHandle(() => document.scrollingElement!),
      bare.locator('input').first(),
    ),
    'the course': await slowDown(
      page,
      (await page.getByTestId('virtualized-screen').last().elementHandle())!,
      title,
    ),
  };

  // They take turns, so that whatever else the machine does slows them alike.
  for (let turn = 0; turn < keys + passes; turn++) {
    // Turns 0 to 39 each time one key, turns 40 to 42 one scroll through the list, so a subject
    // ends with 40 key times and 3 frame times.
    for (const subject of Object.values(subjects)) {
      // Browsers hold back the frames and timers of a page in the background, which would spoil
      // its times.
      await subject.page.bringToFront();
      if (turn < keys) subject.keyTimes.push(await pressKey(subject.page, subject.field));
      else subject.longestFrames.push((await scroll(subject.list))[0]!);
    }
  }
  await phones.close();

  // The middle value keeps a single hiccup from deciding the result. Share 0 stands for the lowest
  // of the three passes, the one least disturbed by other work.
  const rows = Object.entries(subjects).map(([name, { keyTimes, longestFrames }]) => [
    name,
    {
      'key, middle, ms': shareOf(keyTimes, 0.5),
      'key, 9 of 10 under, ms': shareOf(keyTimes, 0.9),
      'longest frame, ms': shareOf(longestFrames, 0.5),
      'in the calmest pass, ms': shareOf(longestFrames, 0),
    },
  ]);
  return {
    title: `A course of ${lessons} lessons, typed in and scrolled ${pointsPerFrame} points a frame on a processor slowed ${slowdown} times`,
    rows: Object.fromEntries(rows),
  };
};
