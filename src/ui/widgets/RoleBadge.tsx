import { Text, View } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export const roleLabels = { owner: '社群主', admin: '管理员', member: '成员' } as const;

export interface RoleBadgeProps {
  role: keyof typeof roleLabels;
}

export function RoleBadge({ role }: RoleBadgeProps) {
  const styles = useSocialStyles();
  const owner = role === 'owner';
  return (
    <View
      accessible
      role="note"
      aria-label={`身份：${roleLabels[role]}`}
      style={[styles.roleBadge, owner && styles.roleHighlight]}
    >
      <Text
        aria-hidden
        maxFontSizeMultiplier={1.4}
        style={[styles.roleBadgeText, owner && styles.roleHighlightText]}
      >
        {roleLabels[role]}
      </Text>
    </View>
  );
}
