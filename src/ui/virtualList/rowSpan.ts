/** Rows `first` up to, but not including, `end`. */
export interface Span {
  first: number;
  end: number;
}

export const firstRows = 8;
const screensAround = 3;

/** Where each row starts, and where the last one ends. */
export function rowTops(heights: readonly number[]): number[] {
  let top = 0;
  return [0, ...heights.map((height) => (top += height))];
}

/** The rows between two offsets. */
export function spanBetween(tops: readonly number[], top: number, bottom: number): Span {
  const rows = tops.length - 1;
  let first = 0;
  while (first < rows - 1 && tops[first + 1]! <= top) first += 1;
  let end = first;
  while (end < rows && tops[end]! < bottom) end += 1;
  return { first, end };
}

/**
 * The rows to draw next, when these are drawn now: those on the screen and three screens above and below, the
 * nearest first and only a few at a time, so that no frame takes long.
 */
export function nextSpan(now: Span, tops: readonly number[], offset: number, viewport: number): Span {
  const bottom = offset + viewport;
  const visible = spanBetween(tops, offset, bottom);
  const wanted = spanBetween(tops, offset - screensAround * viewport, bottom + screensAround * viewport);
  let first = Math.max(now.first, wanted.first);
  let end = Math.min(now.end, wanted.end);
  if (end <= visible.first || first >= visible.end) first = end = visible.first;

  const covered = first <= visible.first && end >= visible.end;
  for (let added = 0; added < (covered ? 4 : 8); added += 1) {
    const spareAbove = first > wanted.first ? offset - tops[first]! : Infinity;
    const spareBelow = end < wanted.end ? tops[end]! - bottom : Infinity;
    if (Math.min(spareAbove, spareBelow) === Infinity) break;
    if (spareBelow <= spareAbove) end += 1;
    else first -= 1;
  }
  return { first, end };
}
