/*
 * Lets the owner change a community's settings if they are still the ones the owner has read. The
 * request's changes are laid over the present settings, the whole is checked, and only then is it
 * written to the community and to the audit log. A missing or stale version is answered with a
 * nested error, other refusals are thrown.
 */
import { is } from '../../src/core/shape';
import { refuse, reply, routes } from '../route';
import { recordAudit } from '../world/audit';
import { communityView, membershipOf, settingsOf, settingsVersionOf } from '../world/communities';
import { managedCommunity } from './communities';

/** The app knows these two refusals only by a code that is nested. */
const notSaved = (status: number, code: string, message: string) =>
  reply(status, { error: { code, message } });

/**
 * A lone question mark may end the address, but nothing may follow it: 'picture.png?' passes and
 * 'picture.png?w=1' doesn't. Fragments and spaces are refused.
 */
const picture = is.nullable(is.matching(/^https:\/\/[^?#\s]+\??$/));
const settings = is
  .exact({
    name: is.text(2, 100),
    description: is.text(0, 2000),
    avatarUrl: picture,
    coverUrl: picture,
    joinAgreement: is.text(0, 10_000),
    joinMode: is.oneOf(['direct', 'approval']),
    contentColumns: is.list(is.text(2, 20), 1, 8),
    postingPolicy: is.oneOf(['all_members', 'privileged_members', 'admins_only']),
    joinFeeMinor: is.integer(0, 100_000_000),
    membershipDays: is.nullable(is.integer(1, 3650)),
  })
  .where(({ joinMode, joinFeeMinor }) => joinMode === 'direct' || joinFeeMinor === 0);

/** The owner's changes, which count only on the version that they were made on. */
export const communitySettingsRoutes = routes({
  'PATCH /communities/{id}/settings'({ account, params, body }, world) {
    const community = managedCommunity(world, params.id, account, 'community.settings.manage');
    if (membershipOf(community, account.id)?.role !== 'owner') {
      throw refuse(403, 'PERMISSION_DENIED', '只有社群主可以修改资料');
    }
    // The version and the clear flags steer the update and aren't settings, so they are split off
    // before the rest is merged.
    const { expectedSettingsVersion, clearAvatar, clearCover, clearMembershipDays, ...changes } = body;
    if (expectedSettingsVersion === undefined) {
      return notSaved(428, 'COMMUNITY_SETTINGS_PRECONDITION_REQUIRED', '请先读取社群设置');
    }
    // If someone saved in between, the versions differ and the change is refused instead of
    // overwriting theirs.
    if (expectedSettingsVersion !== settingsVersionOf(community)) {
      return notSaved(409, 'COMMUNITY_SETTINGS_CONFLICT', '社群设置已被修改');
    }
    const before = settingsOf(community);
    // Later lines win, so clearAvatar beats an avatarUrl in the same request. The rules then see
    // the merged settings: switching only joinMode to 'approval' fails if the community still has
    // a fee of 500.
    const wanted = {
      ...before,
      ...changes,
      ...(clearAvatar === true && { avatarUrl: null }),
      ...(clearCover === true && { coverUrl: null }),
      ...(clearMembershipDays === true && { membershipDays: null }),
    };
    // The check throws before Object.assign runs, so refused settings leave the community as it
    // was.
    Object.assign(
      community,
      settings.require(wanted, () => refuse(400, 'VALIDATION_ERROR', '社群设置无效')),
    );
    // The old settings had to be read before the assignment; the new ones are read from the
    // community after it.
    recordAudit(world, {
      communityId: community.id,
      action: 'community.settings.updated',
      actorId: account.id,
      before,
      after: settingsOf(community),
    });
    return communityView(world, community);
  },
});
