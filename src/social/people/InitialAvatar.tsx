import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';

/** Stands for a member whose picture isn't known here. */
export function InitialAvatar({ name, size }: { name: string; size: number }) {
  const styles = useStyles();
  const [initial = ''] = name;
  return (
    <View aria-hidden style={[styles.circle, { width: size, height: size, borderRadius: size / 2 }]}>
      <Text maxFontSizeMultiplier={1.4} style={[styles.initial, { fontSize: size * 0.4 }]}>
        {initial}
      </Text>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  circle: { alignItems: 'center', justifyContent: 'center', backgroundColor: palette.accentSurface },
  initial: { fontWeight: '600', color: palette.accent },
}));
