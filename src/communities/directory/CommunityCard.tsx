import { memo } from 'react';
import { Text, View } from 'react-native';

import { InitialAvatar } from '../../social/people/InitialAvatar';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { ListEntry } from '../../ui/ListEntry';
import { Pressable } from '../../ui/Pressable';
import { Tag } from '../../ui/Tag';
import { socialTypography } from '../../ui/tokens';
import { RoleBadge } from '../../ui/widgets';
import { communityFacts, type CommunityRole } from '../community';
import { CommunityBadges } from '../CommunityBadges';
import { type DirectoryCommunity, joinFeeText } from './directoryCommunity';

export interface CommunityCardProps {
  item: DirectoryCommunity;
  role: CommunityRole | null;
  /** The member is in this community at the moment. */
  current: boolean;
  onPress: (community: DirectoryCommunity) => void;
}

export const CommunityCard = memo(function CommunityCard(props: CommunityCardProps) {
  const { item, role, current, onPress } = props;
  const { name, description, joinFeeMinor } = item;
  const styles = useStyles();
  const open = () => onPress(item);
  return (
    <ListEntry onPress={open} style={styles.card} testID="community-card">
      <InitialAvatar name={name} size={48} square />
      <View style={styles.body}>
        <View style={styles.head}>
          <Pressable role="button" onPress={open} style={styles.nameButton}>
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
          </Pressable>
          {role && <RoleBadge role={role} />}
          {current && <Tag style={styles.current}>当前</Tag>}
          <CommunityBadges community={item} />
        </View>
        {description !== '' && (
          <Text numberOfLines={2} style={styles.description}>
            {description}
          </Text>
        )}
        <Text style={styles.facts}>{communityFacts(item, '#', joinFeeText(joinFeeMinor))}</Text>
      </View>
      <Text aria-hidden style={styles.chevron}>
        ›
      </Text>
    </ListEntry>
  );
});

const useStyles = paletteStyles((palette) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
  body: { flex: 1, minWidth: 0, gap: 4 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6, rowGap: 2 },
  nameButton: { flexShrink: 1 },
  name: { ...socialTypography.sectionTitle, fontSize: 16, color: palette.text },
  current: { color: palette.success, backgroundColor: palette.raised },
  description: { ...socialTypography.meta, color: palette.text },
  facts: { ...socialTypography.counter, color: palette.secondaryText },
  chevron: { fontSize: 22, color: palette.secondaryText },
}));
