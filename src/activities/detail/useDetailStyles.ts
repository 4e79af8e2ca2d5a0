/*
 * Builds the text and spacing styles of the detail view from the current palette, so colours
 * follow the appearance while sizes come from shared typography.
 */
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

export const useDetailStyles = paletteStyles((palette) => ({
  card: { gap: 6 },
  description: { ...socialTypography.body, marginBottom: 6, color: palette.text },
  line: { ...socialTypography.feedBody, color: palette.text },
  code: { ...socialTypography.sectionTitle, color: palette.text },
  note: { ...socialTypography.meta, color: palette.secondaryText },
}));
