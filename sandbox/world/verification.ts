import Cap from '@cap.js/server';

import type { HumanVerificationPurpose } from '../../src/auth/verification/verificationRequest';
import { newToken } from '../ids';
import { addToWorld } from '../world';

const GRANT_SECONDS = 300;

/** Puzzles, tickets for solved ones, and the tokens that a ticket is exchanged for. Each counts once. */
function createVerification(now: () => number) {
  const tokens = new Map<string, { purpose: HumanVerificationPurpose; expiresAt: number }>();
  const issue = (purpose: HumanVerificationPurpose) => {
    const token = newToken();
    tokens.set(token, { purpose, expiresAt: now() + GRANT_SECONDS * 1000 });
    return token;
  };
  /** How much work a verification is; a test may ask for less. */
  const work = { challengeCount: 50, challengeDifficulty: 4 };
  return {
    siteKey: '3f0c9a71de',
    grantSeconds: GRANT_SECONDS,
    work,
    createChallenge: () => puzzles().createChallenge(work),
    redeem: (body: { token: string; solutions: number[] }) => puzzles().redeemChallenge(body),
    /** The token for a ticket, or null when the ticket is none or was used. */
    async exchange(ticket: string, purpose: HumanVerificationPurpose): Promise<string | null> {
      const { success } = await puzzles().validateToken(ticket);
      return success ? issue(purpose) : null;
    },
    /** Issues a token without a puzzle, for tests of what comes after it. */
    issue,
    spend(token: unknown, purpose: HumanVerificationPurpose): boolean {
      const grant = tokens.get(String(token));
      tokens.delete(String(token));
      return grant?.purpose === purpose && now() < grant.expiresAt;
    },
  };
}

let shared: Cap | undefined;

/** Each instance listens for signals and ends the process itself, so there is one, and it doesn't listen. */
function puzzles(): Cap {
  if (shared) return shared;
  const events = ['beforeExit', 'SIGINT', 'SIGTERM', 'SIGQUIT'];
  const before = events.map((event) => process.listeners(event as NodeJS.Signals));
  shared = new Cap({ noFSState: true });
  events.forEach((event, i) => {
    for (const listener of process.listeners(event as NodeJS.Signals)) {
      if (!before[i]!.includes(listener)) process.removeListener(event, listener);
    }
  });
  return shared;
}

declare module '../world' {
  interface World {
    verification: ReturnType<typeof createVerification>;
  }
}

addToWorld('verification', ({ now }) => createVerification(now));
