import type { TextStyle } from 'react-native';

import { brandPalette, colors, radii, socialPalette, socialTokens, socialTypography } from '../../tokens';

const { light } = socialPalette;
const row = { flexDirection: 'row', alignItems: 'center' } as const;
const centred = { alignItems: 'center', justifyContent: 'center' } as const;
const wideColumn = { width: '100%', maxWidth: 760, alignSelf: 'center' } as const;
const whiteField = { borderWidth: 1, borderColor: colors.line, backgroundColor: colors.surface };
const trigger = {
  ...row,
  ...whiteField,
  flex: 1,
  gap: 8,
  paddingHorizontal: 12,
  borderRadius: radii.lg,
} as const;
const inkTile = { ...centred, gap: 2, borderRadius: radii.lg, backgroundColor: colors.ink } as const;
const inkTileText = { fontSize: 9, fontWeight: '900', color: colors.gold } as const;
const caption = { fontSize: 9, fontWeight: '800', color: brandPalette.goldTextOnPaper } as const;
const name = { fontSize: 13, fontWeight: '800', color: colors.ink } as const;

export const chromeStyles = {
  safe: { flex: 1, backgroundColor: light.background },
  scrollContent: { flexGrow: 1 },
  stickyHeaderShell: {
    ...wideColumn,
    zIndex: 8,
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.paper,
  },
  content: {
    ...wideColumn,
    maxWidth: socialTokens.contentMaxWidth,
    paddingTop: 12,
    backgroundColor: light.background,
  },
  refreshIndicator: { color: colors.goldDeep },

  tabs: {
    ...row,
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    justifyContent: 'space-evenly',
    borderTopWidth: 1,
    boxShadow: '0 -4px 16px rgba(11, 11, 13, 0.06)',
  },
  tab: { ...centred, flex: 1, minHeight: 48, gap: 2 },
  tabSymbol: { ...centred, width: 26, height: 26 },
  tabSymbolActive: { backgroundColor: 'transparent' },
  tabText: { ...socialTypography.tab, color: light.secondaryText },
  tabTextActive: { fontWeight: '600', color: light.accent },

  switcherBar: {
    flexDirection: 'row',
    alignItems: 'stretch',
    zIndex: 12,
    minHeight: 58,
    gap: 8,
    paddingHorizontal: 16,
    paddingTop: 8,
    backgroundColor: colors.paper,
  },
  manageButton: { ...inkTile, width: 72 },
  manageButtonText: inkTileText,
  managePlaceholder: { width: 24 },
  switcherButton: trigger,
  switcherCopy: { flex: 1 },
  switcherLabel: caption,
  switcherName: name,
  switcherChevron: { fontSize: 16, color: colors.muted },
  switcherDismiss: { flex: 1, paddingTop: 74, paddingHorizontal: 16, backgroundColor: 'rgba(23,23,27,0.22)' },
  switcherSheet: {
    ...wideColumn,
    ...whiteField,
    zIndex: 1,
    padding: 12,
    borderRadius: radii.xl,
    boxShadow: '0 10px 20px rgba(11, 11, 13, 0.2)',
  },
  switcherSheetTitle: { ...socialTypography.sectionTitle, padding: 8, color: colors.ink },
  switcherRow: {
    ...row,
    minHeight: 48,
    gap: 8,
    paddingHorizontal: 8,
    borderTopWidth: 1,
    borderTopColor: colors.line,
  },
  switcherRowName: { ...socialTypography.feedBody, flex: 1, color: colors.ink },
  currentTick: { fontWeight: '900', color: colors.goldDeep },

  contextBar: { flexDirection: 'row', alignItems: 'stretch', minHeight: 58, gap: 8, marginBottom: 12 },
  contextManagementSlot: { width: 82 },
  contextManagement: { ...inkTile, flex: 1 },
  contextManagementText: inkTileText,
  contextPlaceholder: { flex: 1 },
  contextCurrent: trigger,
  contextCopy: { flex: 1 },
  contextLabel: caption,
  contextName: { ...name, marginTop: 3 },
  contextPressed: { opacity: 0.76, transform: [{ translateY: 1 }] },
} satisfies Record<string, TextStyle>;
