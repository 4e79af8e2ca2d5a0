import { PublicBadgeStrip } from '../social/badges/PublicBadgeStrip';
import type { Community } from './community';

/** What the platform has checked about a community. */
export function CommunityBadges({ community }: { community: Community }) {
  return <PublicBadgeStrip badges={community.badges} publisher="" community={community.name} />;
}
