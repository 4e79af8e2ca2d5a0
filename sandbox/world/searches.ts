/*
 * Keeps each member's latest search terms and a count per term over all members, both in maps made
 * with the world.
 */
import { addToWorld, type World } from '../world';

const KEPT_TERMS = 10;

/** What members have searched for. */
function createSearches({ accounts }: World) {
  const recent = new Map([[accounts.lin.id, ['旧书店', '读书会', '登山']]]);
  const counts = new Map(Object.entries({ 读书: 1286, 咖啡: 934, 面包: 517, 徒步: 342, 写作: 208 }));
  const recentOf = (accountId: string) => recent.get(accountId) ?? [];
  return {
    recentOf,
    popular: () =>
      Array.from(counts, ([query, searchCount]) => ({ query, searchCount }))
        .sort((one, other) => other.searchCount - one.searchCount)
        .slice(0, 5),
    note(accountId: string, term: string): void {
      const others = recentOf(accountId).filter((earlier) => earlier !== term);
      // A repeated term moves to the front: noting `登山` after `旧书店, 读书会, 登山` gives `登山, 旧书店, 读书会`.
      // An eleventh term pushes out the oldest.
      recent.set(accountId, [term, ...others].slice(0, KEPT_TERMS));
      counts.set(term, (counts.get(term) ?? 0) + 1);
    },
    /** Answers how many terms there were. */
    clear(accountId: string): number {
      const { length } = recentOf(accountId);
      // The shared counts stay, so `popular` doesn't change.
      recent.delete(accountId);
      return length;
    },
  };
}

declare module '../world' {
  interface World {
    searches: ReturnType<typeof createSearches>;
  }
}

addToWorld('searches', createSearches);
