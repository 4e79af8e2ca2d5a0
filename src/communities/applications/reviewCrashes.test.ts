import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';

async function open({ sandbox: { world } }: Life) {
  const { openJoinReviewClient } = await import('./openJoinReviewClient');
  const { chen } = world.accounts;
  const { id, communityId } = world.joinApplications.at(-1)!;
  const token = world.sessions.open(chen);
  return {
    id,
    client: openJoinReviewClient({ accountId: chen.id, token, communityId, isCurrent: () => true }),
  };
}

test('killed anywhere, a review is sent once at most, and its record tells of it', () =>
  surviveCrashes({
    async write(life) {
      const { client, id } = await open(life);
      return client.review(id, 'approved', '');
    },
    async restart(life) {
      const { client } = await open(life);
      // Without a connection the screen shows an error and offers no review.
      const records = await Promise.all([client.pending(), client.history()]).catch(() => null);
      if (!records || records[0].length > 0) return 'pending';
      return records[1].length > 0 ? 'done' : 'nothing';
    },
    effects: ({ sent }) => sent('POST /communities/{id}/join-applications/{application}/review').length,
  }));
