import { type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';

import { Pressable } from '../../ui/Pressable';
import { socialTokens } from '../../ui/tokens';
import { BadgeImage } from './BadgeImage';
import { communityRankingBadge } from './publicBadges';
import { showExplanation } from './PublicBadgeStrip';

export interface CommunityRankingHeadingProps {
  name: string;
  kind: string;
  rank: number;
  windowEnd: string;
  color: string;
  size?: number;
}

const weights = { gold: '800', silver: '700', bronze: '600' } as const;

/** Place and name of a community in a ranking; the first three have a medal that explains itself. */
export function CommunityRankingHeading(props: CommunityRankingHeadingProps) {
  const { name, kind, rank, windowEnd, color, size = 20 } = props;
  const badge = communityRankingBadge(kind, rank, windowEnd);
  const fontWeight = badge ? weights[badge.glyph as keyof typeof weights] : '400';
  const label = badge ? `社群「${name}」 · ${badge.label}` : '';
  const explain = (event: GestureResponderEvent) => {
    event.stopPropagation();
    if (badge) void showExplanation(badge.label, `${label}\n${badge.explanation}`);
  };
  return (
    <View style={styles.line}>
      <Text style={[styles.name, { color, fontWeight }]}>{`${rank}. ${name}`}</Text>
      {badge && (
        <Pressable
          role="button"
          aria-label={label}
          accessibilityHint="查看认证或榜单说明"
          onPress={explain}
          style={styles.medal}
        >
          <BadgeImage glyph={badge.glyph} size={size} />
        </Pressable>
      )}
    </View>
  );
}

const touchTarget = socialTokens.touchTarget.android;

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center' },
  name: { flex: 1, fontSize: 16, lineHeight: 24 },
  medal: { alignItems: 'center', justifyContent: 'center', minWidth: touchTarget, minHeight: touchTarget },
});
