// Colours, sizes, type and motion of the whole app. Lengths are points, durations milliseconds; values in CSS
// notation are for the web pages that share these tokens, no widget reads them.

export const colors = {
  ink: '#0B0B0D',
  gold: '#D6B25E',
  goldDeep: '#9F7C2F',
  goldSoft: '#E6D09A',
  paper: '#F7F3E8',
  surface: '#FFFFFF',
  info: '#2563EB',
  text: '#18181B',
  muted: '#71717A',
  line: '#E4E4E7',
  success: '#168A5B',
  warning: '#D97706',
  danger: '#C2413B',
} as const;

export const spacing = {
  xs: 4,
  sm: 8,
  md: 12,
  lg: 16,
  xl: 24,
  xxl: 32,
  xxxl: 48,
} as const;

export const radii = {
  sm: 8,
  md: 12,
  lg: 16,
  xl: 24,
  pill: 999,
} as const;

export const typography = {
  fontFamily: '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", system-ui, sans-serif',
  sizeXs: 10,
  sizeSm: 12,
  sizeMd: 14,
  sizeLg: 18,
  sizeTitle: 28,
  lineTight: 1.25,
  lineBody: 1.65,
} as const;

export const shadows = {
  soft: '0 8px 24px rgba(28, 37, 32, 0.07)',
  card: '0 16px 44px rgba(26, 31, 30, 0.1)',
  overlay: '0 24px 70px rgba(23, 28, 27, 0.2)',
} as const;

export const controls = {
  compactMinHeight: 36,
  standardMinHeight: 40,
  touchMinSize: 44,
} as const;

export const layers = {
  content: 1,
  sticky: 80,
  menu: 120,
  modal: 200,
} as const;

export const motion = {
  fastMs: 160,
  standardMs: 240,
  emphasizedMs: 360,
  standardEasing: 'cubic-bezier(0.2, 0.8, 0.2, 1)',
  emphasizedEasing: 'cubic-bezier(0.16, 1, 0.3, 1)',
} as const;

export const layout = {
  desktopContentMax: 1280,
  desktopReadingMax: 960,
  mobileGutter: 16,
  mobileNavigationHeight: 72,
  desktopHeaderHeight: 68,
  mobileHeaderHeight: 64,
  compactBadgeSize: 22,
  safeBottomCss: 'env(safe-area-inset-bottom, 0px)',
} as const;

export const interfaceFeedback = {
  focusRingColor: '#8A681F',
  focusRingShadow: '0 0 0 3px rgba(216, 183, 95, 0.28)',
  overlayScrim: 'rgba(8, 11, 14, 0.64)',
  toastMaxWidth: 440,
  tones: {
    neutral: { foreground: '#4A555B', background: '#FBFAF6', border: 'rgba(23, 32, 39, 0.14)' },
    info: { foreground: '#235070', background: '#EEF6FA', border: '#AAC9D9' },
    success: { foreground: '#315F44', background: '#EDF6EF', border: '#A8CAB2' },
    warning: { foreground: '#76530F', background: '#FBF5E4', border: '#D9C487' },
    danger: { foreground: '#913E3B', background: '#FFF4F3', border: 'rgba(181, 91, 87, 0.42)' },
  },
} as const;

export const contentTypeVisuals = {
  post: { foreground: '#1F5D7A', background: '#E9F2F8', border: '#94BFD1' },
  activity: { foreground: '#9A421B', background: '#FFF0E6', border: '#E7AA86' },
  course: { foreground: '#5B3A8B', background: '#F1ECFA', border: '#BBA7D6' },
} as const;

export const communityRoleVisuals = {
  owner: { foreground: '#5C3D05', gradient: ['#FFF2B7', '#D6B25E', '#9F7C2F'] },
  admin: { foreground: '#34356D', gradient: ['#EEF0FF', '#A6AFE8', '#6668A8'] },
  member: { foreground: '#275C59', gradient: ['#E7F7F3', '#94CEC4', '#4E8F87'] },
} as const;

/** The human-verification card. */
export const verificationUI = {
  name: 'Zentrova智能验证',
  minHeight: 68,
  radius: 14,
  logoSize: 32,
  iconSize: 24,
  status: {
    idle: '点一下，开始验证',
    loading: '正在验证，请稍候',
    success: '安全验证已通过',
    error: '验证失败，点一下重试',
  },
  light: {
    background: '#FFFFFF',
    border: '#D9E1EA',
    title: '#192631',
    muted: '#596A78',
    success: '#21764B',
    error: '#BD3D39',
    errorBorder: '#D9655D',
    gold: '#BA9133',
    blue: '#386DE4',
  },
  dark: {
    background: '#18232B',
    border: '#3C4C57',
    title: '#F6F2E6',
    muted: '#B5C4CE',
    success: '#99D7B2',
    error: '#FFB4AB',
    errorBorder: '#D77D76',
    gold: '#E0C57E',
    blue: '#8CADFF',
  },
} as const;

export const brandPalette = {
  ink950: '#080B0E',
  ink900: '#0D1216',
  ink850: '#11181D',
  ink800: '#172027',
  ink700: '#29343B',
  ink600: '#4A555B',
  paper50: '#FBFAF6',
  paper100: '#F4F1E9',
  paper200: '#E8E1D2',
  gold300: '#E9D18B',
  gold400: '#D8B75F',
  gold500: '#B88C2F',
  goldTextOnPaper: '#8A681F',
  goldTextDeep: '#76530F',
  goldTintSoft: '#FBF6E8',
  goldTintWarm: '#F8F2E3',
  successInk: '#315F44',
  successText: '#356247',
  successTint: '#EDF6EF',
  growthText: '#53785F',
  warningText: '#8A681F',
  warningTint: '#FBF5E4',
  dangerText: '#913E3B',
  dangerTint: '#FFF4F3',
  dangerBorder: 'rgba(181, 91, 87, 0.3)',
  dangerBase: '#B55B57',
  lineLight: 'rgba(23, 32, 39, 0.11)',
  lineInput: 'rgba(23, 32, 39, 0.15)',
  lineDark: 'rgba(233, 209, 139, 0.16)',
  lineOnDark: 'rgba(255, 255, 255, 0.08)',
  adminCanvas: '#F3F5F4',
} as const;

export const brandSurfaces = {
  brandGradient: 'linear-gradient(145deg, #070A0D, #10171C 64%, #080C0F)',
  brandGlow:
    'radial-gradient(circle at 82% 18%, rgba(216, 183, 95, 0.16), transparent 55%), radial-gradient(circle at 12% 82%, rgba(42, 73, 66, 0.28), transparent 60%)',
  darkPanelGradient: 'linear-gradient(145deg, #10191D, #17251F)',
  heroEmptyGradient: 'linear-gradient(135deg, #101A1D, #17241F 58%, #0C1215)',
  playerBackground: 'radial-gradient(circle at 50% 12%, rgba(27, 42, 49, 0.6), #050708 68%)',
} as const;

export const brandShadows = {
  soft: '0 18px 60px rgba(8, 11, 14, 0.09)',
  dark: '0 20px 70px rgba(0, 0, 0, 0.38)',
  card: '0 12px 40px rgba(8, 11, 14, 0.035)',
  toolbar: '0 10px 34px rgba(8, 11, 14, 0.035)',
  goldCta: '0 10px 32px rgba(216, 183, 95, 0.16)',
  tabbar: '0 18px 50px rgba(0, 0, 0, 0.38)',
} as const;

export const brandRadii = {
  sm: 12,
  md: 18,
  lg: 28,
  xl: 40,
} as const;

export const brandTypography = {
  sansFamily: 'Inter, "Noto Sans SC", "Microsoft YaHei", system-ui, sans-serif',
  serifFamily: '"Noto Serif SC", "Songti SC", serif',
  heroDisplaySize: 68,
  heroDisplayLine: 1.13,
  heroDisplayTracking: '-0.035em',
  authDisplaySize: 58,
  pageTitleMin: 26,
  pageTitleMax: 34,
  cardTitleMin: 16,
  cardTitleMax: 20,
  bodyMin: 14,
  bodyMax: 16,
  eyebrowTracking: '0.14em',
  weightBody: 400,
  weightNav: 650,
  weightLabel: 700,
  weightPrimary: 750,
  weightAdminGroup: 800,
} as const;

export const brandMotion = {
  buttonMs: 140,
  overlayMs: 200,
  pageMs: 240,
  drawerMs: 290,
} as const;

export const brandLayout = {
  contentMax: 1200,
  desktopCanvasWidth: 1440,
  desktopCanvasHeight: 960,
  mobileCanvasWidth: 390,
  mobileCanvasHeight: 844,
  shellHeaderHeight: 76,
  siteHeaderHeight: 82,
  mobileStatusHeight: 46,
  mobileTitleHeight: 56,
  mobileTabbarHeight: 66,
  adminSidebarWidth: 238,
  adminTopbarHeight: 72,
} as const;

/** The revision of the social design that the values below belong to. */
export const socialDesignVersion = 'ZTV-SOCIAL-REFRESH-20261014-V1';

export const socialTypography = {
  pageTitle: { fontSize: 20, lineHeight: 28, fontWeight: '600' },
  navigationTitle: { fontSize: 17, lineHeight: 24, fontWeight: '600' },
  sectionTitle: { fontSize: 17, lineHeight: 24, fontWeight: '600' },
  author: { fontSize: 14, lineHeight: 20, fontWeight: '600' },
  body: { fontSize: 16, lineHeight: 25, fontWeight: '400' },
  feedBody: { fontSize: 15, lineHeight: 23, fontWeight: '400' },
  meta: { fontSize: 13, lineHeight: 19, fontWeight: '400' },
  label: { fontSize: 13, lineHeight: 19, fontWeight: '500' },
  button: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
  tab: { fontSize: 11, lineHeight: 16, fontWeight: '500' },
  counter: { fontSize: 12, lineHeight: 18, fontWeight: '400' },
} as const;

export const socialPalette = {
  light: {
    background: '#FFFFFF',
    surface: '#FFFFFF',
    raised: '#F5F6F7',
    text: '#172127',
    secondaryText: '#626F78',
    separator: '#E4E8EB',
    accent: '#80611C',
    accentSurface: '#F8F0DB',
    primary: '#172127',
    onPrimary: '#FFFFFF',
    danger: '#B42318',
    success: '#256C48',
    link: '#245AC6',
  },
  dark: {
    background: '#0F1214',
    surface: '#14191D',
    raised: '#20272C',
    text: '#F1F4F6',
    secondaryText: '#A0ABB3',
    separator: '#303940',
    accent: '#DDC080',
    accentSurface: '#2B261A',
    primary: '#F1F4F6',
    onPrimary: '#172127',
    danger: '#FFB4AB',
    success: '#8AD1AB',
    link: '#9CBFFF',
  },
} as const;

/** The thirteen colour roles that every widget and screen draws with. */
export type SocialPalette = Record<keyof typeof socialPalette.light, string>;

export const socialTokens = {
  spacing: { xs: 4, sm: 8, md: 12, gutter: 16, lg: 20, xl: 24, xxl: 32 },
  radius: { control: 10, card: 12, media: 12, sheet: 20, pill: 999 },
  icon: { inline: 16, action: 20, navigation: 22 },
  avatar: { feed: 40, compact: 32, profile: 64 },
  touchTarget: { ios: 44, android: 48, harmonyos: 48 },
  motion: { pressMs: 100, stateMs: 160, navigationMs: 240, sheetMs: 240 },
  contentMaxWidth: 680,
} as const;

export function resolveSocialColors(scheme?: string | null): SocialPalette {
  return scheme === 'dark' ? socialPalette.dark : socialPalette.light;
}

export function resolveSocialMotion(reduceMotion: boolean): Record<keyof typeof socialTokens.motion, number> {
  return reduceMotion ? { pressMs: 0, stateMs: 0, navigationMs: 0, sheetMs: 0 } : socialTokens.motion;
}

export function socialTouchTarget(platform: string): number {
  return platform === 'ios' ? socialTokens.touchTarget.ios : socialTokens.touchTarget.android;
}
