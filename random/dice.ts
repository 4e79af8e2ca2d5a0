/*
 * Hashes the words together with a running count of throws, so the results depend only on the
 * words and the order of calls.
 */
import { createHash } from 'node:crypto';

export type Dice = ReturnType<typeof createDice>;

/** The same words give the same throws. */
export function createDice(...words: (string | number)[]) {
  let throws = 0;
  const next = () =>
    createHash('sha256')
      .update(JSON.stringify([words, throws++]))
      .digest()
      .readUInt32BE() /
    2 ** 32;

  function weighted<Item>(items: readonly Item[], weightOf: (item: Item) => number): Item {
    let left = next() * items.reduce((sum, item) => sum + weightOf(item), 0);
    // Weights 1 and 3 with a throw of 0.5 start at 2, then go to 1 and -2, so the second item
    // wins.
    const chosen = items.find((item) => (left -= weightOf(item)) < 0);
    if (chosen === undefined) throw new Error('There is nothing to choose from.');
    return chosen;
  }

  return {
    weighted,
    below: (limit: number) => Math.floor(next() * limit),
    chance: (share: number) => next() < share,
    pick: <Item>(items: readonly Item[]) => weighted(items, () => 1),
  };
}
