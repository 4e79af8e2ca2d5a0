import { paletteStyles } from './appearance/paletteStyles';
import { socialTypography } from './tokens';

/** The lines of a card that shows a record. */
export const useRecordStyles = paletteStyles((palette) => ({
  lines: { gap: 6 },
  /** What stands first in it takes the room that the others leave. */
  spread: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  wide: { flex: 1, minWidth: 0 },
  // A button keeps its distance only from what stands above it.
  buttonBeside: { marginTop: -10 },
  buttonAbove: { marginBottom: 10 },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  name: { ...socialTypography.button, color: palette.text },
  body: { ...socialTypography.feedBody, color: palette.text },
  meta: { ...socialTypography.meta, color: palette.secondaryText },
  accent: { ...socialTypography.label, color: palette.accent },
}));
