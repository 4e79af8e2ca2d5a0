/*
 * Gives the world two earlier requests to delete an account, one in progress and one failed, kept
 * by account id. Their times count from the start of the world, so they don't depend on when this
 * part is first used.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { ownedCommunities } from './communities';
import { DAY_MS, timeText } from './time';

export interface AccountDeletion {
  requestId: string;
  status: 'processing' | 'completed' | 'failed';
  requestedAt: string;
  completedAt: string | null;
}

function createAccountDeletions(world: World) {
  // Owners of communities are left out. The seven days ensure that even the request of six days
  // ago came after its account had joined. At least two accounts must remain, or reading `id`
  // below throws.
  const [waiting, turnedDown] = world.accounts.original
    .filter(({ id }) => ownedCommunities(world, id).length === 0)
    .filter(({ joinedAt }) => Date.parse(joinedAt) < world.startedAt - 7 * DAY_MS)
    .slice(-2);
  const earlier = (status: AccountDeletion['status'], daysAgo: number): AccountDeletion => ({
    requestId: idOf(`deletion ${status}`),
    status,
    requestedAt: timeText(world.startedAt - daysAgo * DAY_MS),
    completedAt: null,
  });
  return {
    /** Two people who have asked before the world began. */
    waiting: waiting!,
    turnedDown: turnedDown!,
    byAccount: new Map([
      [waiting!.id, earlier('processing', 1)],
      [turnedDown!.id, earlier('failed', 6)],
    ]),
  };
}

declare module '../world' {
  interface World {
    accountDeletions: ReturnType<typeof createAccountDeletions>;
  }
}

addToWorld('accountDeletions', createAccountDeletions);
