import type { TextStyle } from 'react-native';

import {
  colors,
  layout,
  radii,
  socialTokens,
  socialTypography,
  spacing,
  type SocialPalette,
} from '../tokens';

const centredColumn = { width: '100%', maxWidth: socialTokens.contentMaxWidth, alignSelf: 'center' } as const;
const row = { flexDirection: 'row', alignItems: 'center' } as const;

export function screenStyles(palette: SocialPalette) {
  return {
    safe: { flex: 1, backgroundColor: palette.background },
    scrollContent: { flexGrow: 1 },
    content: { ...centredColumn, paddingTop: spacing.lg, backgroundColor: palette.background },
    stickyHeaderShell: {
      ...centredColumn,
      zIndex: 8,
      paddingHorizontal: 16,
      paddingVertical: 8,
      backgroundColor: palette.background,
    },
    refreshIndicator: { color: colors.goldDeep },
    inlineLoading: { gap: 8, paddingBottom: 12 },
  } satisfies Record<string, TextStyle>;
}

export function tabStyles(palette: SocialPalette) {
  return {
    tabs: {
      ...row,
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      justifyContent: 'space-evenly',
      borderTopWidth: 1,
      borderTopColor: palette.separator,
      backgroundColor: palette.surface,
    },
    tab: { flex: 1, alignItems: 'center', justifyContent: 'center', minWidth: 48, minHeight: 54, gap: 3 },
    tabSymbol: { alignItems: 'center', justifyContent: 'center', width: 30, height: 30, borderRadius: 10 },
    tabSymbolActive: { backgroundColor: palette.accentSurface },
    tabText: { ...socialTypography.tab, color: palette.secondaryText },
    tabTextActive: { fontWeight: '600', color: palette.accent },
  } satisfies Record<string, TextStyle>;
}

export function switcherStyles(palette: SocialPalette) {
  const bordered = { borderWidth: 1, borderColor: palette.separator };
  const trigger = {
    ...bordered,
    ...row,
    flex: 1,
    minHeight: socialTokens.touchTarget.android,
    gap: 8,
    paddingHorizontal: spacing.md,
    backgroundColor: palette.surface,
  } as const;
  const management = {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: radii.lg,
    backgroundColor: palette.raised,
  } as const;
  const sheetRow = { ...row, minHeight: 48, gap: 8, paddingHorizontal: 8 } as const;
  const small = { ...socialTypography.counter, color: palette.secondaryText };
  const name = { ...socialTypography.author, color: palette.text };
  return {
    switcherBar: {
      ...row,
      zIndex: 12,
      minHeight: 58,
      gap: 8,
      paddingHorizontal: layout.mobileGutter,
      paddingTop: spacing.sm,
      // Together as high as the bar of the root pages.
      paddingBottom: spacing.xs,
      backgroundColor: palette.background,
    },
    switcherBarCompact: { justifyContent: 'space-between' },
    switcherActions: { flex: 1, flexDirection: 'row', alignItems: 'stretch', gap: 8 },
    switcherActionsCompact: { flexGrow: 1, flexShrink: 1, maxWidth: 318, marginLeft: 'auto' },
    switcherRole: { minWidth: 58, alignItems: 'center', justifyContent: 'center' },
    manageButton: { ...management, width: 72 },
    manageButtonCompact: { width: 58 },
    manageButtonText: { ...socialTypography.counter, color: palette.text },
    managePlaceholder: { width: 24 },
    switcherButton: { ...trigger, borderRadius: socialTokens.radius.control },
    switcherButtonCompact: { maxWidth: 244 },
    switcherCopy: { flex: 1 },
    switcherLabel: small,
    switcherName: { ...name, marginTop: 2 },
    switcherChevron: { fontSize: 16, color: palette.secondaryText },
    switcherDismiss: {
      flex: 1,
      paddingTop: 74,
      paddingHorizontal: 16,
      backgroundColor: 'rgba(23,23,27,0.22)',
    },
    switcherSheet: {
      ...bordered,
      ...centredColumn,
      padding: 12,
      borderRadius: socialTokens.radius.sheet,
      backgroundColor: palette.surface,
      elevation: 12,
      shadowOffset: { width: 0, height: 10 },
      shadowRadius: 20,
      shadowOpacity: 0.2,
    },
    switcherSheetTitle: { ...socialTypography.sectionTitle, marginBottom: 8, color: palette.text },
    switcherViewport: { maxHeight: 336 },
    switcherRow: { ...sheetRow, borderTopWidth: 1, borderTopColor: palette.separator },
    switcherRowName: { ...socialTypography.feedBody, flex: 1, color: palette.text },
    switcherPending: small,
    currentTick: { fontWeight: '600', color: palette.accent },
    switcherFailure: {
      ...socialTypography.meta,
      paddingHorizontal: 8,
      paddingTop: 8,
      color: palette.danger,
    },
    switcherServices: { marginTop: 8, borderTopWidth: 1, borderTopColor: palette.separator },
    switcherService: {
      ...sheetRow,
      justifyContent: 'space-between',
      borderBottomWidth: 1,
      borderBottomColor: palette.separator,
    },
    switcherServiceText: { ...socialTypography.feedBody, color: palette.text },

    contextBar: { flexDirection: 'row', alignItems: 'stretch', minHeight: 58, gap: 8, marginBottom: 12 },
    contextManagementSlot: { width: 82 },
    contextManagement: { ...management, flex: 1 },
    contextManagementText: { ...socialTypography.counter, color: palette.text },
    contextPlaceholder: { flex: 1 },
    contextCurrent: { ...trigger, borderRadius: 16 },
    contextCopy: { flex: 1 },
    contextLabel: small,
    contextName: { ...name, marginTop: 3 },
  } satisfies Record<string, TextStyle>;
}
