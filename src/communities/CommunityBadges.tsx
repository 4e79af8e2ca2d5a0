import { View } from 'react-native';

import { PublicBadgeStrip } from '../social/badges/PublicBadgeStrip';
import type { Community } from './community';

/** What the platform has checked about a community, at the end of a line. */
export function CommunityBadges({ community }: { community: Community }) {
  return (
    <View style={atEnd}>
      <PublicBadgeStrip badges={community.badges} publisher="" community={community.name} />
    </View>
  );
}

// The strip is as high as a finger, its pictures aren't.
const atEnd = { marginLeft: 'auto', marginVertical: -14 } as const;
