import { Text, View } from 'react-native';

import { paletteStyles } from '../ui/appearance/paletteStyles';
import { socialTokens } from '../ui/tokens';

/** Stands for a community, which has no picture of its own. */
export function CommunityAvatar({ name, size = 48 }: { name: string; size?: number }) {
  const styles = useStyles();
  const [initial] = name;
  return (
    <View aria-hidden style={[styles.square, { width: size, height: size }]}>
      <Text maxFontSizeMultiplier={1.2} style={[styles.initial, { fontSize: size * 0.42 }]}>
        {initial}
      </Text>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  square: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: socialTokens.radius.card,
    backgroundColor: palette.accentSurface,
  },
  initial: { fontWeight: '600', color: palette.accent },
}));
