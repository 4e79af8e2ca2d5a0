import { letScreenDraw } from '../letScreenDraw';
import { lengthOf } from '../textPieces';

const SLICE_LENGTH = 200_000;

/**
 * As `JSON.parse` of the joined pieces, but the screen can draw while a very long list of records is read.
 * Such a list is never joined, which alone would freeze the screen.
 */
export async function parseInSlices(pieces: readonly string[], sliceLength = SLICE_LENGTH): Promise<unknown> {
  const [first = '', ...later] = pieces;
  if (lengthOf(pieces) <= sliceLength || !first.startsWith('[')) return JSON.parse(pieces.join(''));
  const betweenRecords = /\}\s*,(?=\s*\{)/g;
  const slices: unknown[][] = [];
  let unread = '';
  let length = sliceLength;
  for (const piece of [first.slice(1), ...later]) {
    unread += piece;
    while (unread.length > length) {
      await letScreenDraw();
      betweenRecords.lastIndex = length;
      const to = betweenRecords.test(unread) ? betweenRecords.lastIndex : 0;
      const records = to > 0 && recordsIn(unread.slice(0, to - 1));
      if (records) {
        slices.push(records);
        unread = unread.slice(to);
      }
      length = records ? sliceLength : length * 2;
    }
  }
  return [...slices.flat(), ...JSON.parse(`[${unread}`)];
}

/** What looked like the gap between two records may lie inside one. A slice that ends there never parses. */
function recordsIn(slice: string): unknown[] | null {
  try {
    return JSON.parse(`[${slice}]`);
  } catch {
    return null;
  }
}
