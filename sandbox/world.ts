import { createAccounts } from './world/accounts';
import { createCommunities } from './world/communities';
import { createOtp } from './world/otp';
import { createPushDevices } from './world/pushDevices';
import { createSessions } from './world/sessions';
import { createVerification } from './world/verification';

/**
 * The small living world that the sandbox answers from: one file in `world/` for each area, which takes
 * what it builds on as arguments. Routes change its records in place.
 */
export function createWorld(now: () => number = Date.now) {
  const accounts = createAccounts();
  const communities = createCommunities(accounts);
  return {
    /** Milliseconds; a test may hand in a clock of its own. */
    now,
    accounts,
    sessions: createSessions(),
    pushDevices: createPushDevices(),
    otp: createOtp(now),
    verification: createVerification(now),
    communities,
    /** What `oncePerKey` remembers. */
    keyedWrites: new Map<string, { content: unknown; made: unknown }>(),
  };
}

export type World = ReturnType<typeof createWorld>;
