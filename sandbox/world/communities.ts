import { idOf } from '../ids';
import type { createAccounts } from './accounts';

export type Role = 'owner' | 'admin' | 'member';

export interface Membership {
  accountId: string;
  role: Role;
  /** What the member may do here, 'activity.manage' and the like. */
  capabilities: string[];
}

export interface Community {
  id: string;
  name: string;
  status: 'active' | 'suspended';
  members: Membership[];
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
  'members.manage',
  'finance.manage',
  'merchant.open',
  'merchant.manage',
  'growth.manage',
  'data.export',
];

export function createCommunities({ lin, chen, zhou }: ReturnType<typeof createAccounts>) {
  const owner = (accountId: string): Membership => ({
    accountId,
    role: 'owner',
    capabilities: [...ALL_CAPABILITIES],
  });
  const member = (accountId: string): Membership => ({ accountId, role: 'member', capabilities: [] });

  const reading: Community = {
    id: idOf('community reading'),
    name: '城南读书会',
    status: 'active',
    members: [owner(lin.id), member(chen.id), member(zhou.id)],
  };
  const hiking: Community = {
    id: idOf('community hiking'),
    name: '山野徒步社',
    status: 'active',
    members: [owner(chen.id), member(lin.id)],
  };
  const all = [reading, hiking];
  return {
    all,
    reading,
    hiking,
    byId: (id: string) => all.find((community) => community.id === id) ?? null,
    of: (accountId: string) => all.filter((community) => membershipOf(community, accountId)),
  };
}

export function membershipOf(community: Community, accountId: string): Membership | null {
  return community.members.find((member) => member.accountId === accountId) ?? null;
}
