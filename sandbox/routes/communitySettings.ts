import { is } from '../../src/core/shape';
import { createEvent } from '../events';
import { refuse, routes } from '../route';
import { type Community, communityView, membershipOf, settingsOf, settingsVersionOf } from '../world/communities';
import { managedCommunity } from './communities';

export const communitySettingsChanged = createEvent<{ community: Community; actorId: string }>();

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
    const { expectedSettingsVersion, clearAvatar, clearCover, clearMembershipDays, ...changes } = body;
    if (expectedSettingsVersion === undefined) {
      throw refuse(428, 'COMMUNITY_SETTINGS_PRECONDITION_REQUIRED', '请先读取社群设置');
    }
    if (expectedSettingsVersion !== settingsVersionOf(community)) {
      throw refuse(409, 'COMMUNITY_SETTINGS_CONFLICT', '社群设置已被修改');
    }
    const wanted = {
      ...settingsOf(community),
      ...changes,
      ...(clearAvatar === true && { avatarUrl: null }),
      ...(clearCover === true && { coverUrl: null }),
      ...(clearMembershipDays === true && { membershipDays: null }),
    };
    Object.assign(community, settings.require(wanted, () => refuse(400, 'VALIDATION_ERROR', '社群设置无效')));
    communitySettingsChanged.emit({ community, actorId: account.id }, world);
    return communityView(world, community);
  },
});
