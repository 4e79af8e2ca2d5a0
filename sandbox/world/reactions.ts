import { chance } from './chance';
import type { Community } from './communities';

/** Who liked or saved something. */
export interface Reactions {
  by: Set<string>;
  /** The number of further reactions, by people who have no account in the world. */
  others: number;
}

export function createReactions(name: string, { firstMembers }: Community, others: number): Reactions {
  const share = chance(name);
  const by = firstMembers.filter(({ accountId }) => chance(`${accountId} ${name}`) < share);
  return { by: new Set(by.map(({ accountId }) => accountId)), others: Math.round(others) };
}

export const reactionCount = ({ by, others }: Reactions): number => by.size + others;

/** Takes the reaction back when there was one; answers whether there is one now. */
export function toggleReaction({ by }: Reactions, accountId: string): boolean {
  if (by.delete(accountId)) return false;
  by.add(accountId);
  return true;
}
