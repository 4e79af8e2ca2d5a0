/*
 * Compares a virtualised list with a plain one by opening 2,000 rows of each on a slowed processor
 * and scrolling three times. `scroll` runs wholly inside the page and moves the list on every
 * frame, noting frame times and the most rows present at once. Each pass goes on from where the
 * last one stopped.
 */
import type { Page } from 'playwright-core';

import { openLists, type ListKind } from '../../journeys/lists';
import type { Bench } from '../measure';
import { slowProcessor } from '../pageTimes';

const slowdown = 4;
/**
 * Has to be odd: `(passes - 1) / 2` is the index of the middle value, 1 for three passes.
 */
const passes = 3;

/** Scrolls on from where the list stands, at a steady 3,000 points a second. */
const scroll = (page: Page) =>
  page.evaluate(async () => {
    // The list is the nearest element around a row whose inline style mentions overscroll.
    const list = document.querySelector('[data-testid=row]')!.closest('[style*=overscroll]')!;
    const frames: number[] = [];
    const from = list.scrollTop;
    const start = performance.now();
    let rows = 0;
    for (let last = start; last - start < 2500;) {
      const now = await new Promise(requestAnimationFrame);
      frames.push(now - last);
      last = now;
      rows = Math.max(rows, list.querySelectorAll('[data-testid=row]').length);
      // The place follows from the time, not from the number of frames, so a slow frame makes a
      // longer jump: after 500 ms the list stands 1,500 points on.
      list.scrollTop = from + (now - start) * 3;
    }
    // Counts the frames missed at 60 a second: 50 ms spans three, so two were dropped, while 17 ms
    // gives none.
    const dropped = frames.map((ms) => Math.max(0, Math.round((ms * 60) / 1000) - 1));
    return { rows, longest: Math.max(...frames), dropped: dropped.reduce((sum, count) => sum + count) };
  });

export const bench: Bench = async () => {
  const lists = await openLists();
  const measure = async (kind: ListKind) => {
    const start = performance.now();
    const page = await lists.open(kind, 2000, async (blank) => {
      await slowProcessor(blank, slowdown);
    });
    const opened = performance.now() - start;
    const results = [];
    for (let pass = 0; pass < passes; pass++) results.push(await scroll(page));
    await page.close();
    // The middle of the passes: something else may have kept the machine busy during one.
    const middle = (values: number[]) => Math.round(values.sort((a, b) => a - b)[(passes - 1) / 2]!);
    return {
      'rows in the tree': Math.max(...results.map((result) => result.rows)),
      'longest frame, ms': middle(results.map((result) => result.longest)),
      'dropped frames': middle(results.map((result) => result.dropped)),
      'opened after, ms': Math.round(opened),
    };
  };
  const rows = { virtualised: await measure('virtualized'), plain: await measure('plain') };
  await lists.close();
  return { title: `Scrolling 2,000 rows for 2.5 s on a processor slowed ${slowdown} times`, rows };
};
