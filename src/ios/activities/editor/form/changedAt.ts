/** The list with one entry changed, or with null without it. */
export const changedAt = <Entry>(list: Entry[], index: number, change: Partial<Entry> | null): Entry[] =>
  list.flatMap((entry, at) => (at !== index ? [entry] : change ? [{ ...entry, ...change }] : []));
