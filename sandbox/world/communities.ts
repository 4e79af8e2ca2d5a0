import { digestOf, idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Accounts } from './accounts';
import { badgesOf } from './badges';
import { type CommunityText, type Piece, readCommunityText } from './readText';
import { DAY_MS, pastTime, timeInBeijing, timeText } from './time';

export type Role = 'owner' | 'admin' | 'member' | 'creator' | 'promoter';
export type RankingKind = 'active' | 'influence' | 'bestseller';

export interface Membership {
  accountId: string;
  role: Role;
  /** What the member may do here, 'activity.manage' and the like. */
  capabilities: string[];
  /** What the managers call this member. */
  customRoleLabel?: string | null;
}

export interface Community {
  id: string;
  /** The number that members tell each other. */
  numericId: number;
  name: string;
  description: string;
  status: 'pending_review' | 'active' | 'suspended';
  planName: string;
  createdAt: string;
  contentColumns: string[];
  joinMode: 'direct' | 'approval';
  joinFeeMinor: number;
  joinAgreement: string;
  avatarUrl: string | null;
  coverUrl: string | null;
  postingPolicy: 'all_members' | 'privileged_members' | 'admins_only';
  /** Null for a membership without end. */
  membershipDays: number | null;
  officialRecommended: boolean;
  /** The points of the last 30 days, by which the rankings go. */
  points: Record<RankingKind, number>;
  members: Membership[];
  /** Those of the beginning. The world's past is theirs: it's written when somebody first asks for it. */
  firstMembers: readonly Membership[];
  /** Members whom the world has no account for; they only count. */
  otherMembers: number;
}

export const ALL_CAPABILITIES = [
  'activity.create',
  'activity.manage',
  'course.create',
  'course.manage',
  'community.settings.manage',
  'content.publish',
  'content.manage',
  'notice.publish',
  'plaza.submit',
  'members.manage',
  'finance.manage',
  'merchant.open',
  'merchant.manage',
  'growth.manage',
  'data.export',
];

const CAPABILITIES: Record<Role, readonly string[]> = {
  owner: ALL_CAPABILITIES,
  admin: ['content.publish', 'content.manage', 'activity.create', 'activity.manage', 'members.manage'],
  member: [],
  creator: [],
  promoter: [],
};

/** Each community has a file of this name in `texts/`. */
const KEYS = [
  'reading',
  'hiking',
  'garden',
  'kitchen',
  'film',
  'solo',
  'code',
  'science',
  'repair',
  'running',
  'coffee',
  'oldtown',
  'choir',
  'birds',
  'bookswap',
] as const;
type Key = (typeof KEYS)[number];

function createCommunities(accounts: Accounts, now: number) {
  const texts = new Map<string, CommunityText>();
  const named = {} as Record<Key, Community>;
  for (const [i, key] of KEYS.entries()) {
    const text = readCommunityText(key);
    named[key] = createCommunity(key, i, text, accounts.named, now);
    texts.set(named[key].id, text);
  }
  const all = Object.values(named);
  return {
    ...named,
    all,
    /** Those that the world began with. */
    original: [...all],
    byId: (id: string) => all.find((community) => community.id === id) ?? null,
    of: (accountId: string) => all.filter((community) => membershipOf(community, accountId)),
    /** Makes a record of each post, course or activity in the communities' texts. */
    fromTexts: <Made>(kind: 'posts' | 'courses' | 'activities', make: (text: Piece, of: Community) => Made) =>
      all.flatMap((community) => texts.get(community.id)?.[kind].map((text) => make(text, community)) ?? []),
    /** What members tend to write under posts here. */
    repliesIn: ({ id }: Community) => texts.get(id)?.replies ?? [],
    /** The communities with points, the best first. */
    ranked: (kind: RankingKind) =>
      all.filter(({ points }) => points[kind] > 0).sort((a, b) => b.points[kind] - a.points[kind]),
    /** The rankings are counted each midnight. */
    rankingWindowEnd: timeText(timeInBeijing(now, 0, '00:00')),
  };
}

export type Communities = ReturnType<typeof createCommunities>;

export function membershipOf(community: Community, accountId: string): Membership | null {
  return community.members.find((member) => member.accountId === accountId) ?? null;
}

export const isManager = (membership: Membership | null) =>
  membership?.role === 'owner' || membership?.role === 'admin';

/** The member's own capabilities, but the community's rule on who may post goes before them. */
export function capabilitiesOf(community: Community, accountId: string): string[] {
  const membership = membershipOf(community, accountId);
  if (!membership) return [];
  const { capabilities } = membership;
  if (community.postingPolicy === 'all_members') return [...new Set([...capabilities, 'content.publish'])];
  const isSilenced = community.postingPolicy === 'admins_only' && !isManager(membership);
  return isSilenced ? capabilities.filter((one) => one !== 'content.publish') : capabilities;
}

export const ownedCommunities = ({ communities }: World, accountId: string) =>
  communities.all.filter((community) => membershipOf(community, accountId)?.role === 'owner');

/** Changes whenever the account's memberships, roles or capabilities do, or the status of one of its communities. */
export function contextVersionOf({ communities }: World, accountId: string): string {
  const rights = communities
    .of(accountId)
    .map((one) => [one.id, one.status, membershipOf(one, accountId)?.role, capabilitiesOf(one, accountId)]);
  return idOf(JSON.stringify([accountId, rights]));
}

export const memberCount = ({ members, otherMembers }: Community): number => members.length + otherMembers;

const words = (list = '') => list.split('、').filter(Boolean);

export function createCommunity(
  key: string,
  place: number,
  { name, description, facts }: Pick<CommunityText, 'name' | 'description' | 'facts'>,
  account: (nickname: string) => { id: string },
  now: number,
): Community {
  const membersOf = (role: Role, list: string | undefined) =>
    words(list).map((nickname): Membership => {
      return { accountId: account(nickname).id, role, capabilities: [...CAPABILITIES[role]] };
    });
  const [active = 0, influence = 0, bestseller = 0] = words(facts['热度']).map(Number);
  const joining = facts['加入'] ?? '';
  const members = [
    ...membersOf('owner', facts['群主']),
    ...membersOf('admin', facts['管理员']),
    ...membersOf('member', facts['成员']),
  ];
  return {
    id: idOf(`community ${key}`),
    numericId: 3120 + place * 37,
    name,
    description,
    status: 'active',
    planName: facts['套餐'] ?? '免费版',
    createdAt: pastTime(`community ${key}`, now - 30 * DAY_MS, 700),
    contentColumns: words(facts['栏目'] ?? '动态'),
    joinMode: joining === '审核' ? 'approval' : 'direct',
    joinFeeMinor: joining.endsWith('元') ? Number.parseInt(joining, 10) * 100 : 0,
    joinAgreement: facts['约定'] ?? '',
    avatarUrl: null,
    coverUrl: null,
    postingPolicy: 'privileged_members',
    membershipDays: null,
    officialRecommended: facts['官方推荐'] === '是',
    points: { active, influence, bestseller },
    members,
    firstMembers: [...members],
    otherMembers: Number(facts['另有'] ?? 0),
  };
}

/** What the owner can change. */
export function settingsOf(community: Community) {
  const { name, description, avatarUrl, coverUrl, joinAgreement, joinMode } = community;
  const { contentColumns, postingPolicy, joinFeeMinor, membershipDays } = community;
  return {
    name,
    description,
    avatarUrl,
    coverUrl,
    joinAgreement,
    joinMode,
    contentColumns,
    postingPolicy,
    joinFeeMinor,
    membershipDays,
  };
}

export const settingsVersionOf = (community: Community) => digestOf([community.id, settingsOf(community)]);

/** A community as everyone sees it. */
export function communityView(world: World, community: Community) {
  const { id, numericId, status, planName, createdAt, members } = community;
  const ownerId = members.find(({ role }) => role === 'owner')?.accountId ?? '';
  return {
    id,
    numericId,
    ownerUserId: ownerId,
    status,
    planName,
    createdAt,
    ...settingsOf(community),
    settingsVersion: settingsVersionOf(community),
    memberCount: memberCount(community),
    badges: badgesOf(world, ownerId, id),
  };
}

declare module '../world' {
  interface World {
    communities: Communities;
  }
}

addToWorld('communities', ({ accounts, startedAt }) => createCommunities(accounts, startedAt));
