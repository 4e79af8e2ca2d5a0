import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography, spacing } from '../../ui/tokens';

export const usePageStyles = paletteStyles((palette) => ({
  headerActions: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  body: { ...socialTypography.body, marginVertical: spacing.md, color: palette.text },
  line: { ...socialTypography.feedBody, marginBottom: spacing.sm, color: palette.text },
  quiet: { ...socialTypography.meta, marginBottom: spacing.md, color: palette.secondaryText },
  question: { ...socialTypography.author, marginVertical: spacing.sm, color: palette.text },
  choices: { marginBottom: spacing.sm },
}));
