import type { Clock } from '../../platform/ports';
import { firstRows, nextSpan, rowTops, spanBetween, type Span } from './rowSpan';

/** The heights of a list's rows by their keys, as far as they have been drawn. */
export type RowHeights = Map<string, number>;

const batchPauseMs = 40;

/** Decides which rows of a long list are drawn while it scrolls, and tells when its end comes near. */
export function createRowWindow(clock: Clock, redraw: () => void, onEndNear: () => void) {
  let rows: readonly string[] = [];
  let heights: RowHeights = new Map();
  let span: Span = { first: 0, end: firstRows };
  let offset = 0;
  let viewport = 0;
  let content = 0;
  let timer: unknown = null;
  let askedWith = -1;
  let usualHeight: number | null = null;
  /** Rows that have been laid out since they came. Until then `content` may be that of the rows before them. */
  const laidOut = new Set<string>();

  /** Rows not seen yet count as the average of the first ones, for good: otherwise they would never lie still. */
  function tops(): number[] {
    if (usualHeight === null && heights.size >= firstRows) {
      usualHeight = [...heights.values()].reduce((sum, height) => sum + height) / heights.size;
    }
    return rowTops(rows.map((row) => heights.get(row) ?? usualHeight ?? 100));
  }

  function drawn(): Span {
    const { first, end } = span;
    return { first, end: Math.min(Math.max(end, first + firstRows), rows.length) };
  }

  function drawNext(): void {
    timer = null;
    if (viewport <= 0) return;
    askForMore();
    const next = nextSpan(span, tops(), offset, viewport);
    if (next.first === span.first && next.end === span.end) return;
    span = next;
    timer = clock.setTimeout(drawNext, batchPauseMs);
    redraw();
  }

  /** To be called whenever something has moved, also after each drawing. */
  function settle(): void {
    if (viewport <= 0 || content <= 0) return;
    timer ??= clock.setTimeout(drawNext, 0);
  }

  function askForMore(): void {
    const { first, end } = drawn();
    if (rows.slice(first, end).some((row) => !laidOut.has(row))) return;
    if (content - offset - viewport >= viewport / 2) {
      askedWith = -1;
    } else if (end === rows.length && rows.length > askedWith) {
      // Asked once for these rows: a load that failed isn't repeated by itself.
      askedWith = rows.length;
      onEndNear();
    }
  }

  return {
    settle,
    /** Other heights mean another list. It's drawn from `startAt` on, where it will be scrolled to. */
    use(nextRows: readonly string[], nextHeights: RowHeights, startAt: number): void {
      rows = nextRows;
      const kept = new Set(rows);
      for (const row of laidOut) if (!kept.has(row)) laidOut.delete(row);
      if (nextHeights !== heights) {
        heights = nextHeights;
        usualHeight = null;
        askedWith = -1;
        const { first } = spanBetween(tops(), heights.size > 0 ? startAt : 0, Infinity);
        span = { first, end: first + firstRows };
      }
      if (span.first > 0 && span.first >= rows.length) {
        const first = Math.max(0, rows.length - firstRows);
        span = { first, end: first + firstRows };
      }
    },
    /** The rows to draw, and the room that those before and after them take. */
    view() {
      const { first, end } = drawn();
      const top = tops();
      return { first, end, above: top[first]!, below: top[rows.length]! - top[end]! };
    },
    measured: (row: string, height: number): void => {
      if (heights.get(row) === height && laidOut.has(row)) return;
      heights.set(row, height);
      laidOut.add(row);
      settle();
    },
    offset: () => offset,
    scrolled(to: number): void {
      offset = to;
      settle();
    },
    resized(size: { viewport?: number; content?: number }): void {
      viewport = size.viewport ?? viewport;
      content = size.content ?? content;
      settle();
    },
    /** The list was loaded again: its end may be asked for once more. */
    reloaded(): void {
      askedWith = -1;
      settle();
    },
    stop(): void {
      clock.clearTimeout(timer);
      timer = null;
    },
  };
}
