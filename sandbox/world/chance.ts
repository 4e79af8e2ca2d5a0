const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

/** From 0 to 1, always the same for the same name. */
export function chance(name: string): number {
  let hash = 0x811c9dc5;
  for (let i = 0; i < name.length; i++) hash = Math.imul(hash ^ name.charCodeAt(i), 0x01000193);
  hash = Math.imul(hash ^ (hash >>> 16), 0x85ebca6b);
  hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}

export const pick = <Item>(name: string, items: readonly Item[]): Item =>
  items[Math.floor(chance(name) * items.length)]!;

/** When something happened in the last `days`: rather lately than long ago, and seldom at night. */
export function pastTime(name: string, now: number, days: number): number {
  const time = now - chance(`time of ${name}`) ** 2 * days * DAY_MS;
  const hourInBeijing = (new Date(time).getUTCHours() + 8) % 24;
  return hourInBeijing < 7 ? time - 8 * HOUR_MS : time;
}

/** The time of day in Beijing, `days` from now. */
export function timeInBeijing(now: number, days: number, clock: string): number {
  const date = new Date(now + days * DAY_MS + 8 * HOUR_MS).toISOString().slice(0, 10);
  return Date.parse(`${date}T${clock}:00+08:00`);
}
