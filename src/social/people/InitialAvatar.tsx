import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens } from '../../ui/tokens';

export interface InitialAvatarProps {
  name: string;
  size: number;
  /** As communities have it; a member's is round. */
  square?: boolean;
}

/** Stands for a member or a community whose picture isn't known here. */
export function InitialAvatar({ name, size, square = false }: InitialAvatarProps) {
  const styles = useStyles();
  const [initial = ''] = name;
  const borderRadius = square ? socialTokens.radius.card : size / 2;
  return (
    <View aria-hidden style={[styles.avatar, { width: size, height: size, borderRadius }]}>
      <Text maxFontSizeMultiplier={1.4} style={[styles.initial, { fontSize: size * 0.4 }]}>
        {initial}
      </Text>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  avatar: { alignItems: 'center', justifyContent: 'center', backgroundColor: palette.accentSurface },
  initial: { fontWeight: '600', color: palette.accent },
}));
