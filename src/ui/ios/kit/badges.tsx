import { Text, View } from 'react-native';

import { communityRoleVisuals, contentTypeVisuals, type SocialPalette } from '../../tokens';
import { contentTypes, type ContentTypeBadgeProps } from '../../widgets/ContentTypeBadge';
import { roleLabels, type RoleBadgeProps } from '../../widgets/RoleBadge';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

function roleColors(role: RoleBadgeProps['role'], themed?: SocialPalette) {
  const { foreground, gradient } = communityRoleVisuals[role];
  if (!themed) return { color: foreground, borderColor: gradient[1], backgroundColor: gradient[2] };
  return role === 'member'
    ? { color: themed.secondaryText, borderColor: themed.separator, backgroundColor: themed.raised }
    : { color: themed.accent, borderColor: themed.separator, backgroundColor: themed.accentSurface };
}

export function RoleBadge({ role }: RoleBadgeProps) {
  const { theme } = useKitLook();
  const { color, ...pill } = roleColors(role, theme?.colors);
  // At full strength it would wipe out the top of a dark theme's light text.
  const faint = theme?.dark && { opacity: 0.16 };
  return (
    <View accessible role="note" aria-label={`身份：${roleLabels[role]}`} style={[styles.roleBadge, pill]}>
      <View
        style={[styles.roleHighlight, { backgroundColor: communityRoleVisuals[role].gradient[0] }, faint]}
      />
      <Text aria-hidden maxFontSizeMultiplier={1.4} style={[styles.roleBadgeText, { color }]}>
        {roleLabels[role]}
      </Text>
    </View>
  );
}

export function ContentTypeBadge({ type, showLabel = false }: ContentTypeBadgeProps) {
  const { glyph, label } = contentTypes[type];
  const { foreground: color, background: backgroundColor, border: borderColor } = contentTypeVisuals[type];
  return (
    <View
      accessible
      role="note"
      aria-label={`内容类型：${label}`}
      style={[styles.contentTypeBadge, { backgroundColor, borderColor }]}
    >
      <Text aria-hidden style={[styles.contentTypeGlyph, { color }]}>
        {glyph}
      </Text>
      {showLabel && (
        <Text aria-hidden maxFontSizeMultiplier={1.4} style={[styles.contentTypeLabel, { color }]}>
          {label}
        </Text>
      )}
    </View>
  );
}
