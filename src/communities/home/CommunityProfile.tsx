import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { InitialAvatar } from '../../social/people/InitialAvatar';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidFlatSection } from '../../ui/pageChrome';
import { socialTypography } from '../../ui/tokens';
import { RoleBadge } from '../../ui/widgets';
import { communityFacts } from '../community';
import { CommunityBadges } from '../CommunityBadges';
import type { HomeCommunity } from './homeCommunity';

/** Who the community is; below it, the way in or out. */
export function CommunityProfile({ community, children }: { community: HomeCommunity; children: ReactNode }) {
  const { name, description, planName, currentUserRole } = community;
  const styles = useStyles();
  return (
    <AndroidFlatSection>
      <View style={styles.row}>
        <InitialAvatar name={name} size={64} square />
        <View style={styles.body}>
          {description !== '' && (
            <Text numberOfLines={2} style={styles.description}>
              {description}
            </Text>
          )}
          {currentUserRole && <RoleBadge role={currentUserRole} />}
        </View>
      </View>
      <View style={styles.row}>
        <Text style={styles.facts}>{communityFacts(community, '社群 ID ', planName)}</Text>
        <CommunityBadges community={community} />
      </View>
      {children}
    </AndroidFlatSection>
  );
}

const useStyles = paletteStyles((palette) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  body: { flex: 1, alignItems: 'flex-start', gap: 6 },
  description: { ...socialTypography.feedBody, color: palette.text },
  facts: { ...socialTypography.meta, flexShrink: 1, color: palette.secondaryText },
}));
