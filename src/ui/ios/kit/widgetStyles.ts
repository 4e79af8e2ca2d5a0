/*
 * Builds the kit's base styles once, as a plain object, when the module loads. Small fragments are
 * spread into the entries, and a key written after a spread overrides the fragment's. Colours are
 * fixed here, many of them from the light palette, so an entry doesn't follow a dark scheme by
 * itself; a colour that must change has to be layered on at render time.
 */
import { StyleSheet, type TextStyle } from 'react-native';

import {
  brandPalette,
  colors,
  layout,
  radii,
  socialPalette,
  socialTokens,
  socialTypography,
} from '../../tokens';
import { iosExperienceTypography } from '../theme';

/**
 * Read once on load. An entry that uses it keeps the light colour whatever scheme the phone has
 * later.
 */
const { light } = socialPalette;
/**
 * `as const` keeps 'row' and 'center' as literal types. Without it they would widen to `string`,
 * and the entries that spread this would fail the `TextStyle` check below.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const;
/**
 * Centres on both axes, so it holds whichever way the children run: `contentTypeBadge` turns its
 * pill into a row and stays centred.
 */
const centred = { alignItems: 'center', justifyContent: 'center' } as const;
/**
 * Has a border width but no border colour. Whoever draws a pill must add the colour, or the
 * platform's default shows.
 */
const pill = { ...centred, borderWidth: 1, borderRadius: radii.pill } as const;
/**
 * The hairline is the thinnest line the screen can draw, a third of a point at triple density.
 * Padding and radius are left out because they differ: `card` pads by 16 and `hero` by 20.
 */
const panel = {
  borderWidth: StyleSheet.hairlineWidth,
  borderColor: light.separator,
  backgroundColor: light.surface,
};
/**
 * `contentTypeLabel` and `roleBadgeText` are this very object, not copies, so a change here
 * reaches both. `contentTypeGlyph` spreads it first and then raises the size to 10; in the other
 * order the 9 would win.
 */
const tiny = { fontSize: 9, fontWeight: '900' } as const;

/**
 * `satisfies` checks each entry but keeps the exact keys, so a misspelled style name fails to
 * compile. Text and view styles can share one check because `TextStyle` includes the view
 * properties. The `button_` entries hold only what differs and need `button` beneath them;
 * `multiline` must come after `field` for its height of 106 to beat 48. Skeleton bars are shares
 * of `skeletonCopy`: a row 320 wide loses 2 to borders, 24 to padding, 40 to the icon and 12 to
 * the gap, which leaves 242, so the title bar is about 140 wide.
 */
export const widgetStyles = {
  brandLoading: { ...row, justifyContent: 'center', minHeight: 44, gap: 8, marginVertical: 8 },
  brandLoadingText: { fontSize: 11, fontWeight: '700', color: colors.muted },
  startupMark: { ...centred, width: 112, height: 112 },
  startupGlow: {
    position: 'absolute',
    width: 104,
    height: 104,
    borderRadius: radii.pill,
    backgroundColor: brandPalette.gold400,
  },

  contentTypeBadge: {
    ...pill,
    flexDirection: 'row',
    height: layout.compactBadgeSize,
    minWidth: layout.compactBadgeSize,
    gap: 3,
    paddingHorizontal: 5,
  },
  contentTypeGlyph: { ...tiny, fontSize: 10 },
  contentTypeLabel: tiny,
  roleBadge: { ...pill, minHeight: layout.compactBadgeSize, paddingHorizontal: 8, overflow: 'hidden' },
  roleHighlight: {
    position: 'absolute',
    top: 1,
    left: 4,
    right: 4,
    height: 7,
    borderRadius: radii.pill,
    opacity: 0.72,
  },
  roleBadgeText: tiny,

  header: {
    ...row,
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 48,
    marginBottom: 20,
  },
  headerText: { flex: 1 },
  eyebrow: { ...socialTypography.meta, color: light.secondaryText },
  title: { ...iosExperienceTypography.largeTitle, marginTop: 2 },
  hero: { ...panel, padding: 20, borderRadius: 20 },
  heroLabel: { ...socialTypography.label, color: light.accent },
  heroTitle: { ...iosExperienceTypography.title, marginTop: 10 },
  heroBody: { ...socialTypography.body, marginTop: 8, color: light.secondaryText },
  metric: {
    alignSelf: 'flex-start',
    marginTop: 12,
    padding: 10,
    borderRadius: 10,
    backgroundColor: light.raised,
  },
  metricValue: { ...socialTypography.sectionTitle, color: light.text },
  metricLabel: { ...socialTypography.meta, color: light.secondaryText },
  sectionTitle: { ...iosExperienceTypography.headline, marginTop: 20, marginBottom: 10, color: light.text },

  card: { ...panel, padding: 16, marginBottom: 8, borderRadius: socialTokens.radius.card },
  pressableFill: { width: '100%' },
  row: { ...row, gap: 13 },
  mark: { ...centred, width: 46, height: 46, borderRadius: 14, backgroundColor: colors.ink },
  glyph: { color: colors.muted },
  glyphActive: { color: colors.goldDeep },
  rowBody: { flex: 1 },
  rowTitleLine: { ...row, gap: 8 },
  rowTitle: { ...socialTypography.feedBody, flexShrink: 1, fontWeight: '500', color: light.text },
  badge: {
    flexShrink: 0,
    overflow: 'hidden',
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: radii.pill,
    fontSize: 9,
    fontWeight: '800',
    color: brandPalette.goldTextDeep,
    backgroundColor: brandPalette.goldTintWarm,
  },
  meta: { ...socialTypography.meta, marginTop: 3, color: light.secondaryText },
  value: {
    ...socialTypography.label,
    flexShrink: 1,
    maxWidth: '45%',
    textAlign: 'right',
    color: light.accent,
  },

  button: {
    ...centred,
    minHeight: 48,
    marginTop: 8,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: socialTokens.radius.control,
  },
  button_dark: { backgroundColor: colors.ink },
  button_gold: { backgroundColor: colors.gold },
  button_light: { borderWidth: 1, borderColor: colors.line, backgroundColor: colors.surface },
  button_danger: { backgroundColor: colors.danger },
  buttonText: { ...socialTypography.button, fontSize: 16, lineHeight: 24, textAlign: 'center' },
  buttonTextDark: { color: colors.ink },
  buttonPressable: { borderRadius: socialTokens.radius.control },
  disabled: { opacity: 0.45 },

  field: {
    ...socialTypography.body,
    minHeight: 48,
    marginBottom: 10,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: socialTokens.radius.control,
  },
  multiline: { minHeight: 106, paddingTop: 14, textAlignVertical: 'top' },

  notice: { padding: 14, marginVertical: 12, borderRadius: 12, backgroundColor: brandPalette.goldTintSoft },
  noticeDanger: { backgroundColor: brandPalette.dangerTint },
  noticeText: { ...socialTypography.meta, color: light.secondaryText },
  noticeDangerText: { color: colors.danger },
  empty: { ...centred, padding: 28, borderWidth: 1, borderRadius: radii.lg },
  emptyText: { ...socialTypography.meta, textAlign: 'center', color: light.secondaryText },

  skeletonList: { width: '100%', gap: 8 },
  skeletonListCompact: { paddingTop: 4 },
  skeletonRow: {
    ...row,
    minHeight: 66,
    gap: 12,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.line,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
  },
  skeletonIcon: { width: 40, height: 40, borderRadius: radii.md, backgroundColor: '#EEEBE3' },
  skeletonCopy: { flex: 1, gap: 8 },
  skeletonTitle: { width: '58%', height: 12, borderRadius: radii.pill, backgroundColor: '#E8E4DA' },
  skeletonMeta: { width: '84%', height: 9, borderRadius: radii.pill, backgroundColor: '#F1EEE7' },
} satisfies Record<string, TextStyle>;
