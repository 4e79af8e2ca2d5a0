import { beforeEach, expect, test, vi } from 'vitest';

import { systemClock } from '../../platform/clock';
import { createRowWindow, type RowHeights } from './rowWindow';

const viewport = 800;
const rows = Array.from({ length: 2000 }, (_, index) => `row ${index}`);
const heightOf = (row: string) => 60 + ((Number(row.slice(4)) * 37) % 240);
const topOf = (index: number) => rows.slice(0, index).reduce((sum, row) => sum + heightOf(row), 0);

beforeEach(() => {
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

/** Draws what the window asks for, as the list does. */
function openList(heights: RowHeights = new Map(), startAt = 0, header = 0) {
  const onEndNear = vi.fn();
  let shown = rows;
  const list = createRowWindow(systemClock, () => draw(), onEndNear);
  function draw() {
    list.use(shown, heights, startAt);
    const { first, end, above, below } = list.view();
    for (const row of shown.slice(first, end)) list.measured(row, heightOf(row));
    const drawn = shown.slice(first, end).reduce((sum, row) => sum + heightOf(row), 0);
    list.resized({ content: header + above + drawn + below });
  }
  list.resized({ viewport });
  draw();
  return {
    list,
    onEndNear,
    draw(next = shown) {
      shown = next;
      draw();
    },
    drawn() {
      const { first, end } = list.view();
      return { first, end, rows: end - first };
    },
  };
}

test('scrolling 2,000 uneven rows from end to end draws few of them, and always those on the screen', () => {
  const { list, drawn, onEndNear } = openList();
  const length = topOf(rows.length);
  let most = 0;
  let seen = 0;
  for (let offset = 0; offset < length - viewport; offset += 400) {
    if (offset === 40_000) {
      // The list rests, and somebody puts the phone's clock back.
      vi.advanceTimersByTime(1000);
      vi.setSystemTime(Date.now() - 3_600_000);
    }
    list.scrolled(offset);
    vi.advanceTimersByTime(50);
    const { first, end } = drawn();
    most = Math.max(most, end - first);
    while (seen < rows.length && topOf(seen + 1) <= offset) seen += 1;
    if (topOf(first) > offset || topOf(end) < offset + viewport) throw new Error(`A gap at ${offset}`);
  }
  expect(most).toBeLessThan(60);
  expect(drawn().end).toBe(2000);
  expect(onEndNear).toHaveBeenCalledOnce();
});

test('a list that is built again starts at its old place, with everything above as high as before', () => {
  const heights: RowHeights = new Map(rows.slice(0, 1500).map((row) => [row, heightOf(row)]));
  const { list } = openList(heights, topOf(1400));
  expect(list.view()).toMatchObject({ first: 1400, end: 1408, above: topOf(1400) });
});

test('a list that has become empty stops drawing, and shows rows again when they come', () => {
  const { list, draw, drawn } = openList(new Map(), 0, 300);
  list.scrolled(topOf(500));
  vi.advanceTimersByTime(1000);
  draw([]);
  list.scrolled(0);
  vi.advanceTimersByTime(1000);
  expect(vi.getTimerCount()).toBe(0);

  draw(rows);
  expect(drawn()).toMatchObject({ first: 0, end: 8 });
});

test('a jump to the end shows its rows at once', () => {
  const { list, drawn } = openList();
  vi.advanceTimersByTime(1000);
  list.scrolled(1e9);
  vi.advanceTimersByTime(40);
  expect(drawn().end).toBe(2000);
});

test('the first page isn’t taken for the end while its height is on its way', () => {
  const onEndNear = vi.fn();
  const list = createRowWindow(systemClock, () => {}, onEndNear);
  list.resized({ viewport, content: 300 });
  const page = rows.slice(0, 8);
  list.use(page, new Map(), 0);
  list.settle();
  vi.advanceTimersByTime(1000);
  for (const row of page) list.measured(row, 250);
  list.resized({ content: 2300 });
  vi.advanceTimersByTime(1000);
  expect(onEndNear).not.toHaveBeenCalled();
  list.scrolled(1400);
  vi.advanceTimersByTime(1000);
  expect(onEndNear).toHaveBeenCalledOnce();
});

test('the end of a short list is asked for again after new rows or a reload, not after a failure', () => {
  const { list, draw, onEndNear } = openList();
  const drawAndWait = (next?: string[]) => {
    draw(next);
    vi.advanceTimersByTime(1000);
  };
  drawAndWait(rows.slice(0, 3));
  expect(onEndNear).toHaveBeenCalledTimes(1);
  drawAndWait();
  list.scrolled(0);
  drawAndWait();
  expect(onEndNear).toHaveBeenCalledTimes(1);
  drawAndWait(rows.slice(0, 4));
  drawAndWait(rows.slice(0, 3));
  expect(onEndNear).toHaveBeenCalledTimes(2);
  list.reloaded();
  vi.advanceTimersByTime(1000);
  expect(onEndNear).toHaveBeenCalledTimes(3);
});
