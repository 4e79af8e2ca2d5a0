/*
 * Decides which rows the management console offers for a community. A fixed table describes the
 * entries, and `consoleEntries` filters it by two independent tests: whether the feature is open,
 * and whether this manager may use it. The table's order is the order of the menu.
 */
import type { AccessContext, CommunityAccess } from '../../navigation/access';
import type { AppScreen } from '../../navigation/routes';
import { canReadCommunityReport } from '../reports/reportAccess';

export interface ConsoleEntry {
  /**
   * The console also uses the title as its React key, so titles must stay unique; screens may
   * repeat.
   */
  title: string;
  screen: AppScreen;
  /** Any one of them shows the entry. */
  capabilities: readonly string[];
  /** The route takes no community. */
  unscoped?: boolean;
  /**
   * When set, the capabilities aren't consulted and the audit report's own access check decides.
   */
  ownerOnly?: boolean;
  requiresCommerce?: boolean;
}

/**
 * An entry that isn't `ownerOnly` needs at least one capability, since an empty list permits
 * nobody.
 */
const ENTRIES: readonly ConsoleEntry[] = [
  { title: '兑换码管理', screen: 'manageRedemptions', capabilities: ['growth.manage', 'data.export'] },
  { title: '入群申请', screen: 'joinApplications', capabilities: ['members.manage'] },
  {
    title: '经营数据中心',
    screen: 'communityAnalytics',
    capabilities: ['finance.manage', 'growth.manage', 'data.export'],
  },
  { title: '成员操作记录', screen: 'memberEvents', capabilities: ['members.manage'] },
  { title: '经营审计', screen: 'communityAudit', capabilities: [], ownerOnly: true },
  { title: '社群设置', screen: 'communitySettings', capabilities: ['community.settings.manage'] },
  { title: '成员与权限', screen: 'communitySettings', capabilities: ['members.manage'] },
  { title: '内容举报审核', screen: 'moderation', capabilities: ['content.manage'] },
  { title: '活动经营管理', screen: 'manageActivities', capabilities: ['activity.manage'] },
  { title: '课程经营管理', screen: 'manageCourses', capabilities: ['course.manage'] },
  { title: '退款审核', screen: 'refunds', capabilities: ['finance.manage'], requiresCommerce: true },
  { title: '社群财务与发票', screen: 'finance', capabilities: ['finance.manage'], requiresCommerce: true },
  {
    title: '版本权益与增值服务',
    screen: 'resources',
    capabilities: ['finance.manage'],
    requiresCommerce: true,
  },
  {
    title: '自主收款商户',
    screen: 'merchant',
    capabilities: ['merchant.open'],
    unscoped: true,
    requiresCommerce: true,
  },
  { title: '推广与增长', screen: 'growth', capabilities: ['growth.manage'], requiresCommerce: true },
  { title: '贡献激励', screen: 'contributions', capabilities: ['growth.manage'], requiresCommerce: true },
  {
    title: '创建码管理',
    screen: 'creationCodes',
    capabilities: ['community.settings.manage'],
    requiresCommerce: true,
  },
];

/** These screens say themselves what is closed, so their entries show without commerce too. */
const OPEN_WITHOUT_COMMERCE: readonly AppScreen[] = [
  'resources',
  'growth',
  'contributions',
  'creationCodes',
  'manageRedemptions',
  'merchant',
  'finance',
  'refunds',
];

/**
 * Take a community whose sole capability is `growth.manage`, with commerce off. It gets 兑换码管理,
 * 经营数据中心, 推广与增长 and 贡献激励: the last two require commerce, but their screens are on the open list.
 * 经营审计 joins them if the audit check passes.
 */
export function consoleEntries(
  access: AccessContext,
  community: CommunityAccess,
  commerceFeaturesEnabled: boolean,
): ConsoleEntry[] {
  const isOffered = ({ screen, requiresCommerce }: ConsoleEntry) =>
    commerceFeaturesEnabled || !requiresCommerce || OPEN_WITHOUT_COMMERCE.includes(screen);
  // A community without a `capabilities` list matches nothing, so missing data hides an entry
  // instead of showing it.
  const isPermitted = ({ ownerOnly, capabilities }: ConsoleEntry) =>
    ownerOnly
      ? canReadCommunityReport(access, access.userId, community.communityId, 'audit')
      : capabilities.some((capability) => community.capabilities?.includes(capability));
  return ENTRIES.filter((entry) => isOffered(entry) && isPermitted(entry));
}
