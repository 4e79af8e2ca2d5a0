import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { communityRoleVisuals, contentTypeVisuals } from '../../../ui/tokens';
import { contentTypes } from '../../../ui/widgets/ContentTypeBadge';
import { roleLabels } from '../../../ui/widgets/RoleBadge';

const marks = { post: '▤', activity: '◆', course: '▥' };

export function ContentTypeBadge({ type }: { type: keyof typeof marks }) {
  const { label } = contentTypes[type];
  const { foreground: color, background: fill, border } = contentTypeVisuals[type];
  return (
    <View
      accessible
      role="note"
      aria-label={`内容类型：${label}`}
      style={[styles.pill, { backgroundColor: fill, borderColor: border }]}
    >
      <Text aria-hidden style={[styles.label, { color }]}>{`${marks[type]} ${label}`}</Text>
    </View>
  );
}

export function CommunityRoleBadge({ role }: { role: keyof typeof roleLabels }) {
  const label = roleLabels[role];
  const { foreground: color, gradient } = communityRoleVisuals[role];
  const [highlight, fill, edge] = gradient;
  return (
    <View
      accessible
      role="note"
      aria-label={`社群身份：${label}`}
      style={[styles.pill, styles.lowerEdge, { backgroundColor: fill, borderColor: edge }]}
    >
      <View style={[styles.highlight, { backgroundColor: highlight }]} />
      <Text aria-hidden style={[styles.label, { color }]}>
        {label}
      </Text>
    </View>
  );
}

export function CompactPanel({ children }: { children?: ReactNode }) {
  const { colors, radius } = useIOSDesign().theme;
  const surface = {
    borderRadius: radius.control,
    borderColor: colors.separator,
    backgroundColor: colors.surface,
  };
  return <View style={[styles.panel, surface]}>{children}</View>;
}

const styles = StyleSheet.create({
  pill: {
    alignSelf: 'flex-start',
    overflow: 'hidden',
    paddingHorizontal: 9,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: 999,
  },
  lowerEdge: { borderBottomWidth: 2 },
  highlight: { position: 'absolute', top: 0, left: 0, right: 0, height: 3 },
  label: { fontSize: 12, lineHeight: 16, fontWeight: '600' },
  panel: { padding: 12, borderWidth: 1 },
});
