import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';

const row = { flexDirection: 'row', alignItems: 'center' } as const;
const { radius, touchTarget } = socialTokens;

export const usePlazaStyles = paletteStyles((palette) => ({
  // Covers the page's edges and the room around it, so that nothing shows through that scrolls behind.
  toolbar: {
    ...row,
    gap: 4,
    marginHorizontal: -16,
    marginTop: -8,
    marginBottom: -4,
    paddingHorizontal: 16,
    paddingTop: 8,
    paddingBottom: 4,
    backgroundColor: palette.background,
  },
  /** Hangs from the toolbar, as wide as that. */
  answer: {
    position: 'absolute',
    top: '100%',
    left: -16,
    right: -16,
    paddingHorizontal: 16,
    backgroundColor: palette.background,
    pointerEvents: 'none',
  },
  filters: { ...row, flex: 4 },
  filter: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  filterActive: { borderBottomColor: palette.accent },
  filterText: { color: palette.secondaryText },
  filterTextActive: { fontWeight: '600', color: palette.text },
  publish: { justifyContent: 'center' },
  publishPill: {
    ...row,
    justifyContent: 'center',
    gap: 4,
    minHeight: 36,
    borderRadius: radius.pill,
    backgroundColor: palette.accentSurface,
  },
  publishDisabled: { opacity: 0.38 },
  publishText: { ...socialTypography.button, color: palette.accent },
  pressed: { opacity: 0.7 },

  card: { paddingTop: 12, paddingBottom: 2 },
  source: { ...row, gap: 10 },
  author: { ...row, flex: 1, gap: 10, minHeight: touchTarget.android },
  authorText: { flex: 1 },
  nickname: { ...socialTypography.author, color: palette.text },
  origin: { ...socialTypography.counter, color: palette.secondaryText },
  community: {
    justifyContent: 'center',
    minHeight: touchTarget.android,
  },
  communityPill: {
    ...socialTypography.label,
    overflow: 'hidden',
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderWidth: 1,
    borderColor: palette.separator,
    borderRadius: radius.pill,
    color: palette.secondaryText,
  },
  communityPillActive: {
    borderColor: palette.accentSurface,
    color: palette.accent,
    backgroundColor: palette.accentSurface,
  },
  titleLine: { flexDirection: 'row', alignItems: 'flex-start', gap: 8, marginTop: 8 },
  title: { ...socialTypography.sectionTitle, flex: 1, color: palette.text },
  price: { ...row, gap: 5, marginTop: 6 },
  priceText: { ...socialTypography.label, color: palette.accent },
  excerpt: { ...socialTypography.feedBody, marginTop: 6, color: palette.text },
  actions: { ...row, marginTop: 4 },
}));
