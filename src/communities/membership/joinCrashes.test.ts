/*
 * Kills the app at points along a joining and an application, and checks that the request went out
 * once at most and that the stored record agrees with what was sent.
 */
import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';

test.each([
  ['a joining', 'kitchen', 'POST /communities/{id}/join'],
  ['an application', 'birds', 'POST /communities/{id}/join-applications'],
] as const)('killed anywhere, %s is sent once at most, and its record tells of it', (_, community, route) => {
  const openMembership = async ({ sandbox, account, token }: Life) => {
    const { openCommunityMembership } = await import('./openCommunityMembership');
    const communityId = sandbox.world.communities[community].id;
    return openCommunityMembership({ accountId: account.id, token, communityId, isCurrent: () => true });
  };
  // After a restart, no record or a rejected one counts as nothing done, "unknown" as pending, and
  // an acknowledged one as done.
  return surviveCrashes({
    write: async (life) => (await openMembership(life)).join(true, '我认得白头鹎'),
    async restart(life) {
      const { latest } = await (await openMembership(life)).records();
      if (!latest || latest.phase === 'rejected') return 'nothing';
      return latest.phase === 'unknown' ? 'pending' : 'done';
    },
    effects: ({ sent }) => sent(route).length,
  });
});
