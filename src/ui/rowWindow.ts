/** Rows `first` up to, but not including, `end`. */
export interface Span {
  first: number;
  end: number;
}

const batch = 8;
const screensAround = 3;

/** Where each row starts, and where the last one ends; rows not seen yet count as the average of the others. */
export function rowTops(heights: readonly (number | undefined)[]): number[] {
  let sum = 0;
  let known = 0;
  for (const height of heights) {
    if (height === undefined) continue;
    sum += height;
    known += 1;
  }
  const average = known ? sum / known : 0;
  const tops = [0];
  for (const [index, height] of heights.entries()) tops.push(tops[index]! + (height ?? average));
  return tops;
}

function spanBetween(tops: readonly number[], top: number, bottom: number): Span {
  const rows = tops.length - 1;
  let first = rowAt(tops, top);
  let end = first;
  while (end < rows && tops[end]! < bottom) end += 1;
  return { first, end };
}

/** The row that covers this offset, by halving. */
function rowAt(tops: readonly number[], offset: number): number {
  let low = 0;
  let high = Math.max(0, tops.length - 2);
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (tops[middle]! <= offset) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The next rows to keep drawn: at most a batch more than now, the nearest first, none further than 3 screens. */
export function nextSpan(now: Span, tops: readonly number[], offset: number, viewport: number): Span {
  const visible = spanBetween(tops, offset, offset + viewport);
  const wanted = spanBetween(
    tops,
    offset - screensAround * viewport,
    offset + (screensAround + 1) * viewport,
  );
  let first = Math.max(now.first, wanted.first);
  let end = Math.min(now.end, wanted.end);
  if (end <= visible.first || first >= visible.end || first >= end) first = end = visible.first;

  for (let added = 0; added < batch; added += 1) {
    const above = first > wanted.first ? offset - tops[first]! : Infinity;
    const below = end < wanted.end ? tops[end]! - offset - viewport : Infinity;
    if (above === Infinity && below === Infinity) break;
    if (below <= above) end += 1;
    else first -= 1;
  }
  return { first, end };
}
