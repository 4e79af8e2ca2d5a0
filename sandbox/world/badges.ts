/*
 * Gathers a publisher's certification, a community's recommendation and its top-three places in
 * the rankings, read afresh at each call.
 */
import type { World } from '../world';

const KINDS = ['active', 'influence', 'bestseller'] as const;

/** What the platform has checked about a publisher and a community. */
export function badgesOf(
  { accounts, communities, timestamp }: World,
  accountId: string,
  communityId: string,
) {
  const community = communities.byId(communityId);
  // A community that isn't ranked has index -1, so rank 0, and is dropped; index 2 becomes rank 3
  // and stays, index 3 doesn't.
  return {
    checkedAt: timestamp(),
    publisherCertification: accounts.byId(accountId)?.certification ?? null,
    communityOfficialRecommended: community?.officialRecommended ?? false,
    communityRankings: KINDS.map((kind) => ({
      kind,
      rank: communities.ranked(kind).findIndex(({ id }) => id === communityId) + 1,
      windowEnd: communities.rankingWindowEnd,
    })).filter(({ rank }) => rank >= 1 && rank <= 3),
  };
}
