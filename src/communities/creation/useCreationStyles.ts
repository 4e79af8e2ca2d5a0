import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

export const useCreationStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.sectionTitle, color: palette.text },
  text: { ...socialTypography.feedBody, marginTop: 6, marginBottom: 12, color: palette.secondaryText },
  label: { ...socialTypography.label, marginTop: 4, marginBottom: 6, color: palette.text },
}));
