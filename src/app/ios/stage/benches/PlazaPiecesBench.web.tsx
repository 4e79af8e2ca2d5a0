/*
 * Lays out the plaza's badges, one for each listed content type and role, above a row of action
 * buttons. The buttons share a single flag, so that their pressed and unpressed looks can be
 * compared side by side.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { CompactAction, IOSCompactAction } from '../../../../ios/plaza/legacy/compactActions';
import {
  CommunityRoleBadge,
  CompactPanel,
  ContentTypeBadge,
} from '../../../../ios/plaza/legacy/compactBadges';
import { Screen } from '../../../../ui/widgets';

/**
 * Without "as const" the direction would widen to string, which a View's style doesn't accept.
 */
const row = { flexDirection: 'row', gap: 8, marginVertical: 6 } as const;

/** The plaza's small pieces, most of which no screen uses. */
export function PlazaPiecesBench() {
  const [active, setActive] = useState(false);
  // Each of the three buttons flips the same flag, and Number(active) turns it into a count of 0
  // or 1. The last button is given neither flag nor count, so pressing it shows on the other two.
  const onPress = () => setActive(!active);
  return (
    <Screen>
      <CompactPanel>
        <View style={row}>
          {(['post', 'activity', 'course'] as const).map((type) => (
            <ContentTypeBadge key={type} type={type} />
          ))}
        </View>
        <View style={row}>
          {(['owner', 'admin', 'member'] as const).map((role) => (
            <CommunityRoleBadge key={role} role={role} />
          ))}
        </View>
        <View style={row}>
          <CompactAction icon="♡" label="点赞" count={Number(active)} {...{ active, onPress }} />
          <IOSCompactAction icon="♡" label="点赞" count={Number(active)} {...{ active, onPress }} />
          <IOSCompactAction icon="◇" label="评论" onPress={onPress} />
        </View>
      </CompactPanel>
    </Screen>
  );
}
