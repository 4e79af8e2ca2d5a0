/*
 * Gives accounts their referral codes and links, and starts the world with two of them: one with
 * many invited friends, one with none. Other accounts have no entry in the map at first.
 */
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { addToWorld } from '../world';
import type { Account } from './accounts';
import { pick } from './chance';
import { DAY_MS, timeText } from './time';

export interface Referral {
  code: string;
  createdAt: string;
  /** Those who have registered with the code, the newest first. */
  invited: Account[];
}

const ALPHABET = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ'.split('');

export function newReferral({ id }: Account, createdAt: string, invited: Account[] = []): Referral {
  // The position is part of each name, so that every letter gets its own pick.
  const letters = Array.from({ length: 20 }, (_, at) => pick(`referral ${at} of ${id}`, ALPHABET));
  return { code: `ZTV${letters.join('')}`, createdAt, invited };
}

export const referralView = ({ nickname }: Account, { code, createdAt }: Referral) => ({
  referralCode: code,
  referralUrl: `${PRODUCTION_WEB_ORIGIN}/r/${code}`,
  displayName: nickname,
  createdAt,
});

declare module '../world' {
  interface World {
    /** By account, for those who have opened their promotion. */
    referrals: Map<string, Referral>;
  }
}

addToWorld('referrals', ({ accounts, startedAt }) => {
  const { lin, chen } = accounts;
  // Strictly later, so the account isn't among its own friends. At most the 23 newest remain.
  const friends = accounts.original
    .filter(({ joinedAt }) => joinedAt > lin.joinedAt)
    .toSorted((a, b) => b.joinedAt.localeCompare(a.joinedAt))
    .slice(0, 23);
  return new Map([
    [lin.id, newReferral(lin, lin.joinedAt, friends)],
    [chen.id, newReferral(chen, timeText(startedAt - 3 * DAY_MS))],
  ]);
});
