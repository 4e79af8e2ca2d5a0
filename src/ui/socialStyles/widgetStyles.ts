import type { TextStyle } from 'react-native';

import {
  brandPalette,
  layout,
  radii,
  socialTokens,
  socialTypography,
  spacing,
  type SocialPalette,
} from '../tokens';

const row = { flexDirection: 'row', alignItems: 'center' } as const;
const centred = { alignItems: 'center', justifyContent: 'center' } as const;

export function widgetStyles(palette: SocialPalette) {
  const bordered = { borderWidth: 1, borderColor: palette.separator };
  const pill = { ...bordered, ...centred, minHeight: layout.compactBadgeSize, borderRadius: radii.pill };
  return {
    contextPressed: { opacity: 0.76, transform: [{ translateY: 1 }] },
    pressableFill: {
      width: '100%',
      minHeight: socialTokens.touchTarget.android,
      borderRadius: socialTokens.radius.card,
    },

    glyph: { color: palette.secondaryText },
    glyphActive: { color: palette.accent },

    brandLoading: { ...row, justifyContent: 'center', minHeight: 44, gap: 8, marginVertical: 8 },
    brandLoadingText: { ...socialTypography.meta, color: palette.secondaryText, flexShrink: 1 },
    startupMark: { ...centred, width: 112, height: 112 },
    startupGlow: {
      position: 'absolute',
      width: 104,
      height: 104,
      borderRadius: radii.pill,
      backgroundColor: brandPalette.gold400,
      elevation: 4,
    },
    // Android draws what is raised higher last, whatever the order.
    startupFront: { elevation: 5 },

    contentTypeBadge: {
      ...pill,
      flexDirection: 'row',
      minWidth: layout.compactBadgeSize,
      gap: 3,
      paddingHorizontal: 5,
      backgroundColor: palette.raised,
    },
    contentTypeGlyph: { ...socialTypography.counter, color: palette.secondaryText },
    contentTypeLabel: { ...socialTypography.counter, color: palette.secondaryText },
    roleBadge: { ...pill, paddingHorizontal: 8, overflow: 'hidden', backgroundColor: palette.raised },
    roleHighlight: { backgroundColor: palette.accentSurface },
    roleBadgeText: { ...socialTypography.counter, color: palette.secondaryText },
    roleHighlightText: { color: palette.accent },

    skeletonList: { width: '100%', gap: 8 },
    skeletonListCompact: { paddingTop: 4 },
    skeletonRow: {
      ...bordered,
      ...row,
      minHeight: 66,
      gap: 12,
      padding: 12,
      borderRadius: radii.lg,
      backgroundColor: palette.surface,
    },
    skeletonIcon: { width: 40, height: 40, borderRadius: radii.md, backgroundColor: palette.raised },
    skeletonCopy: { flex: 1, gap: 8 },
    skeletonTitle: { width: '58%', height: 12, borderRadius: radii.pill, backgroundColor: palette.separator },
    skeletonMeta: { width: '84%', height: 9, borderRadius: radii.pill, backgroundColor: palette.raised },

    header: {
      ...row,
      flexWrap: 'wrap',
      justifyContent: 'space-between',
      gap: 12,
      minHeight: 48,
      marginBottom: 12,
    },
    // With a least width the row wraps, and a long action goes below instead of squeezing the title.
    headerText: { flex: 1, minWidth: '40%' },
    eyebrow: { ...socialTypography.label, letterSpacing: 0.5, color: palette.secondaryText },
    title: { ...socialTypography.pageTitle, marginTop: 3, color: palette.text },

    hero: {
      overflow: 'hidden',
      padding: socialTokens.spacing.gutter,
      borderRadius: socialTokens.radius.card,
      backgroundColor: palette.raised,
    },
    heroLabel: { ...socialTypography.label, letterSpacing: 1, color: palette.secondaryText },
    heroTitle: { ...socialTypography.pageTitle, maxWidth: 280, marginTop: 12, color: palette.text },
    heroBody: { ...socialTypography.feedBody, maxWidth: 300, marginTop: 10, color: palette.secondaryText },
    metric: {
      alignSelf: 'flex-start',
      marginTop: 20,
      paddingHorizontal: 12,
      paddingVertical: 9,
      borderRadius: 10,
      backgroundColor: palette.surface,
    },
    metricValue: { ...socialTypography.sectionTitle, color: palette.accent },
    metricLabel: { ...socialTypography.meta, marginTop: 3, color: palette.secondaryText },

    sectionTitle: {
      ...socialTypography.sectionTitle,
      marginTop: spacing.xl,
      marginBottom: spacing.md,
      color: palette.text,
    },

    card: {
      ...bordered,
      padding: 16,
      marginBottom: spacing.sm,
      borderRadius: socialTokens.radius.card,
      backgroundColor: palette.surface,
    },
    cardInside: { marginBottom: 0 },
    row: { ...row, gap: 13 },
    mark: { ...centred, width: 32, height: 32, borderRadius: radii.sm, backgroundColor: palette.raised },
    rowBody: { flex: 1 },
    rowTitleLine: { ...row, gap: 8 },
    rowTitle: { ...socialTypography.feedBody, flexShrink: 1, color: palette.text },
    badge: {
      ...socialTypography.counter,
      flexShrink: 0,
      overflow: 'hidden',
      paddingHorizontal: 7,
      paddingVertical: 3,
      borderRadius: radii.pill,
      color: palette.accent,
      backgroundColor: palette.accentSurface,
    },
    meta: { ...socialTypography.meta, marginTop: 6, color: palette.secondaryText },
    value: {
      ...socialTypography.label,
      flexShrink: 1,
      maxWidth: '45%',
      textAlign: 'right',
      color: palette.accent,
    },

    buttonPressable: { marginTop: 10, borderRadius: socialTokens.radius.control },
    button: {
      ...centred,
      minHeight: socialTokens.touchTarget.android,
      paddingHorizontal: 20,
      paddingVertical: 13,
      borderRadius: socialTokens.radius.control,
    },
    button_dark: { backgroundColor: palette.primary },
    button_light: { ...bordered, backgroundColor: palette.surface },
    button_gold: { backgroundColor: palette.accentSurface },
    button_danger: { backgroundColor: palette.danger },
    disabled: { borderWidth: 1, borderColor: palette.secondaryText, backgroundColor: palette.raised },
    buttonText: { ...socialTypography.button, textAlign: 'center', color: palette.onPrimary },
    buttonTextDark: { color: palette.text },
    buttonTextGold: { color: palette.accent },
    buttonTextDisabled: { color: palette.secondaryText },

    field: {
      ...socialTypography.body,
      ...bordered,
      minHeight: 52,
      marginBottom: 10,
      paddingHorizontal: 16,
      borderRadius: radii.md,
      color: palette.text,
      backgroundColor: palette.surface,
    },
    multiline: { minHeight: 106, paddingTop: 14, textAlignVertical: 'top' },

    notice: {
      padding: 14,
      marginVertical: 12,
      borderRadius: 12,
      backgroundColor: palette.accentSurface,
    },
    noticeDanger: { backgroundColor: palette.raised },
    noticeText: { ...socialTypography.meta, color: palette.accent },
    noticeDangerText: { color: palette.danger },

    empty: { ...bordered, ...centred, padding: 16, borderRadius: radii.lg, backgroundColor: palette.raised },
    emptyText: { ...socialTypography.feedBody, textAlign: 'center', color: palette.secondaryText },
  } satisfies Record<string, TextStyle>;
}
