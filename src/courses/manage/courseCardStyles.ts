import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

export const useCourseCardStyles = paletteStyles((palette) => ({
  lines: { gap: 6 },
  buttons: { gap: 8 },
  // A button keeps room above itself only.
  belowButton: { marginTop: 12 },
  title: { ...socialTypography.label, fontSize: 16, fontWeight: '700', color: palette.text },
  line: { ...socialTypography.label, fontWeight: '400', color: palette.text },
  meta: { ...socialTypography.meta, color: palette.secondaryText },
}));
