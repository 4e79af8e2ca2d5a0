/**
 * The build carries the iOS presentation though Android never shows it, and a file is only in the bundle when
 * something imports it. So each that no route leads to has a line here, in alphabetical order. Nobody calls them.
 */
export const iosParts = [
  () => import('../../communities/creation/CreateCommunityScreen'),
  () => import('../../ios/markdown/applyMarkdownFormat'),
  () => import('../../ios/markdown/IOSMarkdownPreview'),
  () => import('../../ios/plaza/compactBadges'),
  () => import('../../ios/plaza/iosPlazaPriceLabel'),
  () => import('../../ios/plaza/SocialPlazaFeed'),
  () => import('../../ios/social/IOSPostRelatedResources'),
  () => import('../../ios/social/report/SocialReportSheet'),
  () => import('../../ios/social/report/socialReportSubmission'),
  () => import('../../ios/social/sharing/publicContentSharing'),
  () => import('../../ios/social/SocialPostDetail'),
  () => import('../../management/console/ManagementAndroid'),
  () => import('../../ui/ios/IOSAppearanceBackdrop'),
  () => import('../../ui/ios/IOSDesignProvider'),
  () => import('../../ui/ios/visualStyles'),
  () => import('../../wallet/preview/DiamondsScreen'),
  () => import('./iosScreenTable'),
  () => import('./navigator/IOSNativeNavigator'),
];
