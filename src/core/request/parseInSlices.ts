import { letScreenDraw } from '../letScreenDraw';

const SLICE_LENGTH = 500_000;

/** As `JSON.parse`, but the screen can draw while a very long list of records is read. */
export async function parseInSlices(text: string, sliceLength = SLICE_LENGTH): Promise<unknown> {
  if (text.length <= sliceLength || !text.startsWith('[')) return JSON.parse(text);
  const betweenRecords = /\}\s*,(?=\s*\{)/g;
  const slices: unknown[][] = [];
  let from = 1;
  let length = sliceLength;
  for (;;) {
    await letScreenDraw();
    betweenRecords.lastIndex = from + length;
    if (!betweenRecords.test(text)) return [...slices.flat(), ...JSON.parse(`[${text.slice(from)}`)];
    const to = betweenRecords.lastIndex;
    try {
      slices.push(JSON.parse(`[${text.slice(from, to - 1)}]`));
      from = to;
      length = sliceLength;
    } catch {
      // What looked like the gap between two records lay inside one. A slice that ends there never parses.
      length *= 2;
    }
  }
}
