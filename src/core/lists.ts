import { isSafeInteger } from './json';

// These leave the other entries as the same objects, so that their rows aren't drawn again.

/** The list with one entry changed, or with null without it. */
export const changedAt = <Entry>(list: Entry[], index: number, change: Partial<Entry> | null): Entry[] =>
  list.flatMap((entry, at) => (at !== index ? [entry] : change ? [{ ...entry, ...change }] : []));

/** The very same list when the item would leave it. */
export function moveItem<T>(list: T[], index: number, offset: number): T[] {
  if (!isSafeInteger(index + offset, 0, list.length - 1)) return list;
  const moved = [...list];
  moved.splice(index + offset, 0, ...moved.splice(index, 1));
  return moved;
}
