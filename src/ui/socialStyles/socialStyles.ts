import { stylesOnUse } from '../appearance/stylesOnUse';
import { useAndroidSocialColors } from '../appearance/useAndroidAppearance';
import { oncePer } from '../oncePer';
import { socialPalette, type SocialPalette } from '../tokens';
import { screenStyles, switcherStyles, tabStyles } from './chromeStyles';
import { widgetStyles } from './widgetStyles';

/** Every widget's styles in one palette. */
export function createSocialStyles(palette: SocialPalette) {
  return stylesOnUse({
    ...screenStyles(palette),
    ...widgetStyles(palette),
    ...switcherStyles(palette),
    ...tabStyles(palette),
  });
}

const stylesFor = oncePer(createSocialStyles);

/** The light table, whatever the appearance. */
export const styles = stylesFor(socialPalette.light);

export function useSocialStyles(): ReturnType<typeof createSocialStyles> {
  return stylesFor(useAndroidSocialColors());
}
