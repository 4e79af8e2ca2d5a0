/*
 * Builds the member list of a community from two sources and applies managers' changes to it.
 * Present members who have an account come from `community.members`, with a new entry made on each
 * call of `rosterOf`. Everybody else on the list sits in `world.rosters`, which is filled on first
 * use and also keeps account holders who have left or been blacklisted. `changeMember` edits role,
 * label and permissions first and then lets `changeStatus` move an entry between the two when
 * somebody goes or comes back.
 */
import { digestOf, idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { chance, pick } from './chance';
import { type Community, type Membership, membershipOf, type Role } from './communities';
import { DAY_MS, timeText } from './time';

/** Somebody whom a community's managers find in their list, also after they have gone. */
export interface RosterEntry {
  membership: Membership;
  nickname: string;
  phone: string;
  number: number;
  joinedAt: string;
  expiresAt: string | null;
  status: 'active' | 'expired' | 'left' | 'blacklisted';
}

export interface MemberPatch {
  role?: Exclude<Role, 'owner'>;
  status?: 'active' | 'left' | 'blacklisted';
  customRoleLabel?: string;
  permissions?: Record<string, unknown>;
}

/** What each personal permission lets a member do. */
export const PERMISSIONS = {
  contentPublish: 'content.publish',
  contentManage: 'content.manage',
  activityPublish: 'activity.create',
  activityManage: 'activity.manage',
  coursePublish: 'course.create',
  courseManage: 'course.manage',
  noticePublish: 'notice.publish',
  plazaPublish: 'plaza.submit',
  memberManage: 'members.manage',
  financeManage: 'finance.manage',
  growthManage: 'growth.manage',
  dataExport: 'data.export',
};

const SURNAMES = '王李张刘杨黄赵吴徐孙马朱胡郭罗高梁宋唐韩'.split('');
const NAMES = '雨桐 子轩 思远 晓峰 佳宁 海燕 文博 若溪 建华 一凡 秀英 星河 静怡 浩然 春梅 嘉树 可欣'.split(
  ' ',
);

/** One of those whom the world has no account for. A few of them are promoters or authors, or have lapsed. */
function otherMember({ id, createdAt }: Community, place: number, now: number): RosterEntry {
  const name = `member ${place} of ${id}`;
  const founded = Date.parse(createdAt);
  // The range ends two days before `now`, so that a lapsed member, whose term ended one day before
  // it, had joined by then. With 102 days since the founding and a chance of 0.5, joining falls 50
  // days after it.
  const joined = founded + Math.floor(chance(`joined ${name}`) * (now - founded - 2 * DAY_MS));
  // Places 3, 44 and 85 are creators, and 5, 34 and 63 promoters; those at 6, 29 and 52 have
  // lapsed.
  const role = place % 41 === 3 ? 'creator' : place % 29 === 5 ? 'promoter' : 'member';
  const isLapsed = place % 23 === 6;
  return {
    membership: { accountId: idOf(name), role, capabilities: role === 'creator' ? ['content.publish'] : [] },
    nickname: pick(`surname ${name}`, SURNAMES) + pick(`name ${name}`, NAMES),
    phone: String(13_900_000_000 + place * 1013),
    number: 200_001 + place,
    joinedAt: timeText(joined),
    expiresAt: isLapsed ? timeText(now - DAY_MS) : null,
    status: isLapsed ? 'expired' : 'active',
  };
}

/** Everybody on the list who isn't among `community.members`. They are made when somebody first looks. */
function othersOf(world: World, community: Community): RosterEntry[] {
  // An existing list wins even when `otherMembers` has changed since, so edits made to its entries
  // last.
  const others =
    world.rosters.get(community.id) ??
    Array.from({ length: community.otherMembers }, (_, place) =>
      otherMember(community, place, world.startedAt),
    );
  world.rosters.set(community.id, others);
  return others;
}

export function rosterOf(world: World, community: Community): RosterEntry[] {
  const present = community.members.flatMap((membership): RosterEntry[] => {
    const account = world.accounts.byId(membership.accountId);
    if (!account) return [];
    const { nickname, phone, publicId } = account;
    // The later of the two, as nobody can join before the community exists. Comparing the texts
    // works only while both have the same format.
    const joinedAt = account.joinedAt > community.createdAt ? account.joinedAt : community.createdAt;
    const number = Number(publicId.slice(3));
    return [{ membership, nickname, phone, number, joinedAt, expiresAt: null, status: 'active' }];
  });
  // Whoever was removed may have joined again.
  const others = othersOf(world, community).filter(
    (one) => !membershipOf(community, one.membership.accountId),
  );
  return [...present, ...others];
}

/**
 * Reads the map directly, so a list that nobody has looked at isn't made, and the answer is false.
 */
export const isBlacklisted = (world: World, { id }: Community, accountId: string): boolean =>
  !!world.rosters
    .get(id)
    ?.some((one) => one.membership.accountId === accountId && one.status === 'blacklisted');

export function memberView({ id }: Community, entry: RosterEntry) {
  const { membership, nickname, phone, number, joinedAt, expiresAt, status } = entry;
  const granted = Object.entries(PERMISSIONS).filter(([, right]) => membership.capabilities.includes(right));
  return {
    communityId: id,
    userId: membership.accountId,
    nickname,
    userNumericId: number,
    phoneMasked: `${phone.slice(0, 3)}****${phone.slice(-4)}`,
    role: membership.role,
    customRoleLabel: membership.customRoleLabel ?? null,
    permissions: Object.fromEntries(granted.map(([permission]) => [permission, true])),
    joinedAt,
    expiresAt,
    status,
  };
}

/**
 * Changes with what `memberView` shows; a capability missing from `PERMISSIONS` doesn't affect it.
 */
export const memberVersionOf = (community: Community, entry: RosterEntry) =>
  digestOf(memberView(community, entry));

const isGone = ({ status }: RosterEntry) => status === 'left' || status === 'blacklisted';

export function changeMember(
  world: World,
  community: Community,
  entry: RosterEntry,
  patch: MemberPatch,
): void {
  const { membership } = entry;
  const { role = membership.role, status, customRoleLabel, permissions } = patch;
  if (permissions) {
    const granted = Object.entries(PERMISSIONS).filter(([permission]) => permissions[permission] === true);
    // Replaces the whole list: `{ contentPublish: true, dataExport: false }` leaves just
    // `content.publish`.
    membership.capabilities = granted.map(([, right]) => right);
  }
  // Has to come before the new role is stored and after the permissions: whoever stops being an
  // admin ends with none, even if the same patch grants some.
  if (membership.role === 'admin' && role !== 'admin') membership.capabilities = [];
  membership.role = role;
  if (customRoleLabel !== undefined) membership.customRoleLabel = customRoleLabel || null;
  if (status) changeStatus(world, community, entry, status);
}

function changeStatus(world: World, community: Community, entry: RosterEntry, status: RosterEntry['status']) {
  const { membership } = entry;
  const wasGone = isGone(entry);
  // A lapsed member who is restored becomes `expired` again. `left` doesn't lift a blacklisting,
  // but `active` does.
  if (status === 'active') entry.status = entry.expiresAt === null ? 'active' : 'expired';
  else if (entry.status !== 'blacklisted') entry.status = status;
  // From `left` to `blacklisted` nobody comes or goes, so the lists stay as they are.
  if (isGone(entry) === wasGone) return;

  const adminRights = [PERMISSIONS.noticePublish, PERMISSIONS.plazaPublish];
  membership.capabilities = membership.capabilities.filter((right) => !adminRights.includes(right));
  if (!world.accounts.byId(membership.accountId)) {
    // People without an account stay in `world.rosters` either way; just the count moves, say from
    // 40 to 39 when one leaves.
    community.otherMembers += wasGone ? 1 : -1;
    return;
  }
  const others = othersOf(world, community).filter(
    (one) => one.membership.accountId !== membership.accountId,
  );
  world.rosters.set(community.id, wasGone ? others : [entry, ...others]);
  // `indexOf` compares objects, so a leaving entry must carry the community's own membership
  // object, as the present ones from `rosterOf` do.
  if (wasGone) community.members.push(membership);
  else community.members.splice(community.members.indexOf(membership), 1);
}

declare module '../world' {
  interface World {
    rosters: Map<string, RosterEntry[]>;
  }
}

addToWorld('rosters', () => new Map());
