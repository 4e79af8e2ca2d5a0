/*
 * Decides which parts of the management console a user may open. The entries carry the rules, and
 * the groups arrange their ids under headings. androidManagementAllowed first asks
 * androidManagementCommunity whether the console as a whole is open for this user and community,
 * then applies the rule of the single entry. These checks work on the access context they are
 * given and fetch nothing.
 */
import type { AccessContext, CurrentCommunity } from './access';

interface EntryRules {
  id: string;
  label: string;
  /** Capabilities of which the current community must grant at least one. */
  anyOf: readonly string[];
  /**
   * Comes on top of the capabilities: an owner who lacks the listed capability is refused too.
   */
  ownerOnly?: boolean;
}

/** The functions of the management console. */
export const androidManagementEntries = [
  { id: 'community', label: '社群资料', anyOf: ['community.settings.manage'] },
  { id: 'content', label: '内容管理', anyOf: ['content.manage'] },
  { id: 'activities', label: '活动经营', anyOf: ['activity.manage'] },
  { id: 'courses', label: '课程经营', anyOf: ['course.manage'] },
  { id: 'members', label: '社群成员', anyOf: ['members.manage'] },
  { id: 'permissions', label: '权限管理', anyOf: ['members.manage'] },
  { id: 'finance', label: '财务与结算', anyOf: ['finance.manage'] },
  { id: 'invoices', label: '发票管理', anyOf: ['finance.manage'] },
  { id: 'refunds', label: '退款审核', anyOf: ['finance.manage'] },
  { id: 'analytics', label: '经营数据中心', anyOf: ['finance.manage', 'growth.manage', 'data.export'] },
  { id: 'resources', label: '云资源与扩容', anyOf: ['finance.manage'] },
  { id: 'growth', label: '推广与激励', anyOf: ['growth.manage'] },
  { id: 'redemptions', label: '兑换码管理', anyOf: ['growth.manage'] },
  { id: 'merchant', label: '收款开通', anyOf: ['merchant.open'] },
  { id: 'creation-codes', label: '创建码管理', anyOf: ['community.settings.manage'], ownerOnly: true },
  { id: 'settings', label: '经营审计', anyOf: ['community.settings.manage'], ownerOnly: true },
] as const satisfies readonly EntryRules[];

/**
 * The ids stay literal types because the list is declared as const, so a misspelt id in a group
 * doesn't compile.
 */
export type ManagementEntryId = (typeof androidManagementEntries)[number]['id'];
export type ManagementEntry = EntryRules & { id: ManagementEntryId };

export interface ManagementGroup {
  title: string;
  entries: readonly ManagementEntryId[];
}

/**
 * The order here is the order of display lists built from it. The types don't notice an entry that
 * is left out of every group, so a new entry needs a place here as well.
 */
export const androidManagementGroups: readonly ManagementGroup[] = [
  { title: '社群基础管理', entries: ['community', 'members', 'permissions', 'resources'] },
  { title: '社群经营管理', entries: ['content', 'activities', 'courses'] },
  {
    title: '财务订单管理',
    entries: ['merchant', 'finance', 'invoices', 'growth', 'redemptions', 'creation-codes', 'refunds'],
  },
  { title: '社群经营审计', entries: ['analytics', 'settings'] },
];

/**
 * Takes any string, since the id may come from a parsed target; an unknown one gives undefined.
 * The return type also makes the optional ownerOnly readable on entries that don't set it.
 */
export function managementEntry(id: string): ManagementEntry | undefined {
  return androidManagementEntries.find((entry) => entry.id === id);
}

/** The current community, if it is the one asked for and this user may manage it at all. */
export function androidManagementCommunity(
  access: AccessContext | null | undefined,
  userId: string | null | undefined,
  communityId: string | null | undefined,
): CurrentCommunity | null {
  const community = access?.currentCommunity;
  // Both marks must be exactly true, on the context and on its community, so an absent mark
  // refuses. An empty user id or context version refuses as well, even where both user ids are
  // empty and thus equal.
  const manageable =
    access &&
    community &&
    userId &&
    access.userId === userId &&
    access.contextVersion &&
    access.managementAvailable === true &&
    community.communityId === communityId &&
    community.status === 'active' &&
    community.managementAvailable === true;
  return manageable ? community : null;
}

export function androidManagementAllowed(
  access: AccessContext | null | undefined,
  userId: string | null | undefined,
  target: { communityId: string; entry?: string },
): boolean {
  const community = androidManagementCommunity(access, userId, target.communityId);
  if (!community) return false;
  // Without an entry the question is about the console itself, which is open even to a member
  // whose capabilities match none of its entries.
  if (target.entry === undefined) return true;
  const entry = managementEntry(target.entry);
  if (!entry || (entry.ownerOnly && community.membershipRole !== 'owner')) return false;
  // One match is enough: 'data.export' alone opens analytics. A community without a capability
  // list gives undefined here, which counts as no match.
  return entry.anyOf.some((capability) => community.capabilities?.includes(capability));
}
