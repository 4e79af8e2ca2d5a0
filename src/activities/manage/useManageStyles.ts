import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

export const useManageStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.sectionTitle, marginVertical: 4, color: palette.text },
  line: { ...socialTypography.feedBody, marginVertical: 4, color: palette.text },
  note: { ...socialTypography.meta, marginVertical: 4, color: palette.secondaryText },
  spaced: { marginVertical: 10 },
  above: { marginBottom: 12 },
  besideButton: { marginTop: 10, marginBottom: 0 },
  hidden: { display: 'none' },
}));
