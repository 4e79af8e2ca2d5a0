/*
 * Keeps the log of what people did in communities. New deeds are appended with the world's current
 * time, and approved join applications arrive through an event listener. When the world starts,
 * communities older than a day get an invented past, dated so that it ends before the start. Both
 * kinds take their defaults from the same helper.
 */
import { randomUUID } from 'node:crypto';

import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Community } from './communities';
import { joinApplicationReviewed } from './membership';
import { DAY_MS, HOUR_MS, timeText } from './time';

type Snapshot = Record<string, unknown> | null;

/** What somebody did in a community. Those whose action begins with "community.member" are its member events. */
export interface AuditEntry {
  id: string;
  communityId: string;
  action: string;
  actorId: string;
  targetType: string;
  /** The member whom it concerns. */
  memberId: string | null;
  reason: string | null;
  before: Snapshot;
  after: Snapshot;
  createdAt: string;
}

/**
 * Community, action and actor are required; whatever else is given replaces a default.
 */
type Deed = Pick<AuditEntry, 'communityId' | 'action' | 'actorId'> & Partial<AuditEntry>;

/**
 * The deed is spread last, so it can set its own target type, as the plan's activation does;
 * otherwise the target follows from whether a member is named.
 */
const entryOf = (deed: Deed, id: string, createdAt: string): AuditEntry => ({
  id,
  targetType: deed.memberId ? 'member' : 'community',
  memberId: null,
  reason: null,
  before: null,
  after: null,
  createdAt,
  ...deed,
});

/**
 * Appending keeps the oldest first, which readers of the log rely on.
 */
export function recordAudit(world: World, deed: Deed): void {
  world.audit.push(entryOf(deed, randomUUID(), world.timestamp()));
}

/**
 * The member is both actor and subject, as joining and leaving are logged as their own deeds.
 */
export function recordMembership(
  world: World,
  change: 'joined' | 'left',
  communityId: string,
  memberId: string,
): void {
  const after = { status: change === 'joined' ? 'active' : 'left' };
  recordAudit(world, {
    communityId,
    action: `community.membership.${change}`,
    actorId: memberId,
    memberId,
    after,
  });
}

// Rejected applications leave no trace here, and joins that need no application don't pass this
// way.
joinApplicationReviewed.on(({ communityId, applicantId, status }, world) => {
  if (status === 'approved') recordMembership(world, 'joined', communityId, applicantId);
});

/** How a community came to be what it is, the oldest deed first. */
function pastOf(
  { id: communityId, firstMembers: members, description }: Community,
  now: number,
): AuditEntry[] {
  const owner = members.find(({ role }) => role === 'owner');
  // Without an owner nobody could have done the owner's deeds, so there is no past at all.
  if (!owner) return [];
  const byOwner = { communityId, actorId: owner.accountId };
  // At most 20 members get a joining entry, and only admins among those get a promotion entry.
  const others = members.filter((member) => member !== owner).slice(0, 20);
  const deeds: Deed[] = [
    { ...byOwner, action: 'community.plan.activated', targetType: 'plan' },
    ...others.map(({ accountId }) => ({
      communityId,
      action: 'community.membership.joined',
      actorId: accountId,
      memberId: accountId,
      after: { role: 'member', status: 'active' },
    })),
    ...others
      .filter(({ role }) => role === 'admin')
      .map(({ accountId, capabilities }) => ({
        ...byOwner,
        action: 'community.member.updated',
        memberId: accountId,
        reason: '帮忙照看日常事务',
        before: { role: 'member', permissions: [] },
        after: { role: 'admin', permissions: [...capabilities] },
      })),
    {
      ...byOwner,
      action: 'community.settings.updated',
      before: { description: '刚建好，介绍稍后补上。' },
      after: { description },
    },
  ];
  // Deeds lie 49 hours apart. Of five, the first is 245 hours before now and the last 49, so
  // anything logged after the start comes later.
  const timeOf = (place: number) => timeText(now - (deeds.length - place) * (2 * DAY_MS + HOUR_MS));
  // The id is made from the deed's place, so a deed inserted in the middle shifts the names of
  // those after it.
  return deeds.map((deed, i) => entryOf(deed, idOf(`deed ${i} in ${communityId}`), timeOf(i)));
}

declare module '../world' {
  interface World {
    /** Within a community, the oldest comes first. */
    audit: AuditEntry[];
  }
}

// Communities younger than a day at the start begin with an empty log.
addToWorld('audit', ({ communities, startedAt }) =>
  communities.all
    .filter(({ createdAt }) => Date.parse(createdAt) < startedAt - DAY_MS)
    .flatMap((community) => pastOf(community, startedAt)),
);
