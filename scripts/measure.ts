/** What a file in bench/ exports under the name `bench`. It's given the places asked for, if any. */
export type Bench = (
  places: string[],
) => Promise<{ title: string; rows: Record<string, Record<string, string | number>> }>;

const ROUNDS = 60;
const CALLS = 300;

/**
 * Microseconds for one call of each candidate. They take turns within one run, so that a busy machine slows
 * them alike, and the middle of all rounds counts.
 */
export async function measure<Name extends string>(
  candidates: Record<Name, () => Promise<unknown>>,
): Promise<Record<Name, number>> {
  const names = Object.keys(candidates) as Name[];
  const times = Object.fromEntries(names.map((name) => [name, []])) as unknown as Record<Name, number[]>;
  for (let round = 0; round < ROUNDS; round++) {
    for (const name of names) {
      const start = performance.now();
      for (let call = 0; call < CALLS; call++) await candidates[name]();
      times[name].push(((performance.now() - start) / CALLS) * 1000);
    }
  }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[ROUNDS / 2] as number;
  return Object.fromEntries(names.map((name) => [name, middle(times[name])])) as Record<Name, number>;
}
