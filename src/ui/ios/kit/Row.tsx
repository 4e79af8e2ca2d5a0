import { Text, View } from 'react-native';

import { rowIcon, type RowProps } from '../../widgets/Row';
import { Card } from './Card';
import { GlyphIcon } from './GlyphIcon';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function Row({ title, meta, badge, value, onPress }: RowProps) {
  const { colors, theme } = useKitLook();
  return (
    <Card onPress={onPress}>
      <View style={styles.row}>
        <View style={[styles.mark, theme && { backgroundColor: colors.accentSurface }]}>
          <GlyphIcon name={rowIcon(title)} size={18} />
        </View>
        <View style={styles.rowBody}>
          <View style={styles.rowTitleLine}>
            <Text
              maxFontSizeMultiplier={2}
              numberOfLines={2}
              style={[styles.rowTitle, theme?.typography.callout, { color: colors.text }]}
            >
              {title}
            </Text>
            {badge ? (
              <Text maxFontSizeMultiplier={1.35} numberOfLines={1} style={styles.badge}>
                {badge}
              </Text>
            ) : null}
          </View>
          {meta ? (
            <Text
              maxFontSizeMultiplier={2}
              numberOfLines={3}
              style={[styles.meta, theme?.typography.footnote, { color: colors.secondaryText }]}
            >
              {meta}
            </Text>
          ) : null}
        </View>
        {value ? (
          <Text maxFontSizeMultiplier={2} numberOfLines={2} style={[styles.value, { color: colors.accent }]}>
            {value}
          </Text>
        ) : null}
        {onPress && <GlyphIcon name="arrow" size={21} />}
      </View>
    </Card>
  );
}
