import type { StyleSheet } from 'react-native';

import { oncePer } from '../oncePer';
import type { SocialPalette } from '../tokens';
import { stylesOnUse } from './stylesOnUse';
import { useAndroidSocialColors } from './useAndroidAppearance';

/**
 * A hook that gives a widget's or a screen's styles in the present palette:
 * `const useStyles = paletteStyles((palette) => ({ title: { color: palette.text } }));`
 * They are built once per palette, however many widgets draw with them.
 */
export function paletteStyles<Styles extends StyleSheet.NamedStyles<Styles>>(
  build: (palette: SocialPalette) => Styles & StyleSheet.NamedStyles<Styles>,
): () => Styles {
  const stylesFor = oncePer((palette: SocialPalette): Styles => stylesOnUse(build(palette)));
  return function useStyles() {
    return stylesFor(useAndroidSocialColors());
  };
}
