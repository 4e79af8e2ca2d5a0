import { Text, View } from 'react-native';

import { useAndroidSocialColors } from '../appearance/useAndroidAppearance';
import { AndroidOutlineIcon } from '../icons/AndroidOutlineIcon';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { Card } from './Card';
import { GlyphIcon } from './GlyphIcon';

export interface RowProps {
  title: string;
  meta?: string;
  badge?: string;
  value?: string;
  onPress?: () => void;
}

export function rowIcon(title: string): 'settings' | 'wallet' | 'content' {
  if (title.includes('设置')) return 'settings';
  return ['收益', '钻石', '订单'].some((word) => title.includes(word)) ? 'wallet' : 'content';
}

export function Row({ title, meta, badge, value, onPress }: RowProps) {
  const styles = useSocialStyles();
  const palette = useAndroidSocialColors();
  return (
    <Card onPress={onPress}>
      <View style={styles.row}>
        <View style={styles.mark}>
          <GlyphIcon name={rowIcon(title)} size={18} />
        </View>
        <View style={styles.rowBody}>
          <View style={styles.rowTitleLine}>
            <Text maxFontSizeMultiplier={1.6} style={styles.rowTitle}>
              {title}
            </Text>
            {badge ? (
              <Text maxFontSizeMultiplier={1.35} numberOfLines={1} style={styles.badge}>
                {badge}
              </Text>
            ) : null}
          </View>
          {meta ? (
            <Text maxFontSizeMultiplier={2} style={styles.meta}>
              {meta}
            </Text>
          ) : null}
        </View>
        {value ? (
          <Text maxFontSizeMultiplier={1.4} numberOfLines={2} style={styles.value}>
            {value}
          </Text>
        ) : null}
        {onPress && <AndroidOutlineIcon name="arrow" size={21} color={palette.secondaryText} />}
      </View>
    </Card>
  );
}
