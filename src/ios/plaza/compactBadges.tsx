import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../ui/ios/design';

const contentTypes = {
  post: { glyph: '▤', label: '图文', color: '#1F5D7A', fill: '#E9F2F8', border: '#94BFD1' },
  activity: { glyph: '◆', label: '活动', color: '#9A421B', fill: '#FFF0E6', border: '#E7AA86' },
  course: { glyph: '▥', label: '课堂', color: '#5B3A8B', fill: '#F1ECFA', border: '#BBA7D6' },
};

const roles = {
  owner: { label: '社群主', color: '#5C3D05', highlight: '#FFF2B7', fill: '#D6B25E', edge: '#9F7C2F' },
  admin: { label: '管理员', color: '#34356D', highlight: '#EEF0FF', fill: '#A6AFE8', edge: '#6668A8' },
  member: { label: '成员', color: '#275C59', highlight: '#E7F7F3', fill: '#94CEC4', edge: '#4E8F87' },
};

export function ContentTypeBadge({ type }: { type: keyof typeof contentTypes }) {
  const { glyph, label, color, fill, border } = contentTypes[type];
  return (
    <View
      accessible
      role="note"
      aria-label={`内容类型：${label}`}
      style={[styles.pill, { backgroundColor: fill, borderColor: border }]}
    >
      <Text aria-hidden style={[styles.label, { color }]}>{`${glyph} ${label}`}</Text>
    </View>
  );
}

export function CommunityRoleBadge({ role }: { role: keyof typeof roles }) {
  const { label, color, highlight, fill, edge } = roles[role];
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
