/*
 * Defines a fixed light look from a few named colours and layout fragments, which the sheet
 * spreads into its entries. Some entries only work together: the `button_` variants lie over
 * `button`, and `tabTextActive` over `tabText`. The tab bar is positioned absolutely and covers
 * what is beneath it, while `content` reserves no room at the bottom, so a page with tabs has to
 * add that itself.
 */
import { StyleSheet } from 'react-native';

/**
 * Kept out of the sheet because `roleBadge` there sets size and border width but no colours; these
 * have to be added for the role being drawn. A role without an entry here finds nothing, as there
 * is no fallback.
 */
export const iosRolePalette = {
  owner: { background: '#F5EBCF', border: '#E8D9AC', text: '#705219' },
  admin: { background: '#E4EDF8', border: '#CBDDF0', text: '#284E77' },
  member: { background: '#F2F2F5', border: '#E5E5EA', text: '#515158' },
} as const;

/**
 * Also fills the sticky header, which would otherwise let content show through as it scrolls
 * beneath.
 */
const page = '#F5F5F7';
/**
 * Serves as the ground of cards and bars and as text on `night`, in `heroTitle` and `buttonText`.
 * Changing it moves both.
 */
const white = '#FFFFFF';
/**
 * `buttonTextDark` lays this over the white of `buttonText`; on the pale `fill` of a light button
 * white could hardly be read.
 */
const ink = '#1C1C1E';
const muted = '#68686F';
/**
 * Equal to the member badge's border but not tied to it, so either can change alone. The same goes
 * for `fill` and that badge's background.
 */
const line = '#E5E5EA';
const fill = '#F2F2F5';
/**
 * The dark ground of the hero, the brand tile and the dark button. Text on it needs one of the
 * light colours.
 */
const night = '#14201F';
/**
 * `metricLabel` uses this too, so metrics are legible on a dark ground such as the hero's, not on
 * a white card.
 */
const onNight = '#CFD7D5';
/**
 * Pale enough for text on `night` and for the gold button's ground; gold text on light grounds
 * takes the darker `goldInk`.
 */
const gold = '#E0C57E';
const goldInk = '#806121';
/**
 * The thinnest line the screen can draw; a width of 1 would cover three pixels at triple density.
 */
const hairline = StyleSheet.hairlineWidth;
/**
 * `as const` keeps the literal types that the style properties demand, here and in the two
 * fragments below.
 */
const centred = { alignItems: 'center', justifyContent: 'center' } as const;
const inRow = { flexDirection: 'row', alignItems: 'center' } as const;
/**
 * Fills a narrow screen and stays centred on a wide one: `column(760)` is 390 wide on a phone of
 * 390, and leaves 132 on each side at 1024. `content` and `stickyHeaderShell` need the same limit,
 * or their edges would no longer line up.
 */
const column = (maxWidth: number) => ({ width: '100%', maxWidth, alignSelf: 'center' }) as const;

/** The widget kit's iOS look, in light colours only. */
export const iosVisualStyles = StyleSheet.create({
  safe: { flex: 1, backgroundColor: page },
  content: { ...column(760), paddingTop: 16, backgroundColor: page },
  stickyHeaderShell: { ...column(760), zIndex: 8, padding: 0, marginBottom: 12, backgroundColor: page },

  switcherBar: {
    ...inRow,
    zIndex: 12,
    gap: 10,
    paddingHorizontal: 16,
    paddingTop: 8,
    paddingBottom: 10,
    backgroundColor: white,
    borderBottomWidth: hairline,
    borderBottomColor: line,
  },
  brandTile: { ...centred, width: 40, height: 40, borderRadius: 12, backgroundColor: night },
  switcherButton: {
    ...inRow,
    minHeight: 44,
    maxWidth: 280,
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 12,
    backgroundColor: fill,
  },
  switcherCopy: { flexShrink: 1, minWidth: 0 },
  switcherLabel: { color: muted, fontSize: 11, lineHeight: 15, fontWeight: '500' },
  switcherName: { color: ink, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  switcherChevron: { flexShrink: 0 },
  switcherSheet: {
    ...column(560),
    padding: 20,
    borderRadius: 24,
    backgroundColor: white,
    overflow: 'hidden',
  },
  switcherSheetTitle: { color: ink, fontSize: 22, fontWeight: '700', marginBottom: 12 },
  switcherRow: {
    ...inRow,
    minHeight: 60,
    gap: 10,
    paddingVertical: 10,
    borderTopWidth: hairline,
    borderTopColor: line,
  },
  switcherRowName: { color: ink, fontSize: 17, fontWeight: '500' },

  roleBadge: { ...centred, minHeight: 26, paddingHorizontal: 8, borderWidth: hairline, borderRadius: 8 },
  roleHighlight: { display: 'none' },
  roleBadgeText: { fontSize: 11, fontWeight: '600' },

  header: { ...inRow, gap: 12, marginBottom: 16 },
  headerText: { flex: 1, minWidth: 0 },
  eyebrow: { color: goldInk, fontSize: 11, lineHeight: 16, fontWeight: '600', letterSpacing: 1.2 },
  title: { color: ink, fontSize: 28, lineHeight: 34, fontWeight: '700', marginTop: 3 },

  hero: { padding: 20, borderRadius: 20, backgroundColor: night, overflow: 'hidden' },
  heroLabel: { color: gold, fontSize: 12, lineHeight: 18, fontWeight: '600', letterSpacing: 0.5 },
  heroTitle: { color: white, fontSize: 24, lineHeight: 32, fontWeight: '700', marginTop: 12 },
  heroBody: { color: onNight, fontSize: 15, lineHeight: 23, marginTop: 8 },
  metric: { flex: 1, minWidth: 0 },
  metricValue: { color: gold, fontSize: 20, lineHeight: 26, fontWeight: '600' },
  metricLabel: { color: onNight, fontSize: 12, lineHeight: 18 },

  sectionTitle: {
    color: ink,
    fontSize: 20,
    lineHeight: 26,
    fontWeight: '700',
    marginTop: 24,
    marginBottom: 12,
  },
  card: {
    padding: 16,
    marginBottom: 12,
    borderRadius: 18,
    backgroundColor: white,
    borderWidth: hairline,
    borderColor: line,
  },
  row: { ...inRow, gap: 12, minHeight: 42 },
  mark: { ...centred, width: 36, height: 36, borderRadius: 10, backgroundColor: '#F5F0E5' },
  rowTitle: { color: ink, fontSize: 17, lineHeight: 23, fontWeight: '500' },
  rowBody: { flex: 1, minWidth: 0 },
  rowGroup: { borderRadius: 18, backgroundColor: white, overflow: 'hidden', marginBottom: 12 },
  groupedCard: {
    paddingHorizontal: 16,
    paddingVertical: 14,
    borderBottomWidth: hairline,
    borderBottomColor: line,
  },
  meta: { color: muted, fontSize: 13, lineHeight: 19, marginTop: 4 },
  value: { color: goldInk, fontSize: 15, fontWeight: '600', fontVariant: ['tabular-nums'] },

  button: {
    ...centred,
    minHeight: 48,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderRadius: 12,
    marginTop: 8,
  },
  button_dark: { backgroundColor: night },
  button_gold: { backgroundColor: gold },
  button_light: { backgroundColor: fill },
  buttonText: { color: white, fontSize: 16, lineHeight: 22, fontWeight: '600', textAlign: 'center' },
  buttonTextDark: { color: ink },
  field: {
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 12,
    marginBottom: 12,
    color: ink,
    fontSize: 17,
    backgroundColor: fill,
    borderWidth: hairline,
    borderColor: '#C7C7CC',
    borderRadius: 12,
  },
  noticeText: { color: '#705419', fontSize: 14, lineHeight: 21 },
  empty: { ...centred, padding: 24, backgroundColor: white, borderRadius: 18 },
  emptyText: { color: muted, fontSize: 15, lineHeight: 23, textAlign: 'center' },

  tabs: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    flexDirection: 'row',
    justifyContent: 'space-around',
    backgroundColor: white,
    borderTopWidth: hairline,
    borderTopColor: '#DCDCE1',
  },
  tab: { ...centred, flex: 1, minWidth: 44, minHeight: 50, gap: 2 },
  tabSymbol: { ...centred, width: 30, height: 28 },
  tabSymbolActive: { backgroundColor: 'transparent' },
  tabText: { color: muted, fontSize: 11, lineHeight: 15, fontWeight: '500' },
  tabTextActive: { color: goldInk, fontWeight: '600' },
});
