import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';

export const usePreviewStyles = paletteStyles((palette) => ({
  area: { minHeight: 360 },
  stack: { gap: 8 },
  gate: { flexGrow: 1, justifyContent: 'center', gap: 14 },
  gateText: { ...socialTypography.label, fontWeight: '400', textAlign: 'center', color: palette.text },
  article: { fontSize: 17, lineHeight: 31, color: palette.text },
  image: { width: '100%', height: 260 },
  picture: { width: '100%', height: 230, backgroundColor: '#000000' },
  watermarkPlace: { position: 'absolute', left: 0, right: 0, bottom: 60, pointerEvents: 'none' },
  watermark: { ...socialTypography.meta, textAlign: 'center', color: '#FFFFFF' },
  meta: { ...socialTypography.meta, color: palette.secondaryText },
  rates: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  rate: { flexGrow: 1, flexBasis: 84 },
}));
