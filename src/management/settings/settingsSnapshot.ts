import { isDigest } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import {
  type CommunitySettingsDraft,
  joinFee,
  membershipPeriod,
  normalizeCommunitySettingsDraft,
  SETTINGS_FIELDS,
} from './communitySettingsDraft';

export const settingsVersion = is.either(isDigest);

export interface CommunitySettingsSnapshot extends CommunitySettingsDraft {
  id: string;
  ownerUserId: string;
  /** A server that sends none can't keep one save from overwriting another. */
  settingsVersion?: string;
}

export interface SettingsOwner {
  actorId: string;
  communityId: string;
  token: string;
}

export function parseSnapshot(
  reply: unknown,
  { actorId, communityId, token }: SettingsOwner,
): CommunitySettingsSnapshot {
  const known = is
    .record({
      id: is.equal(communityId),
      ownerUserId: is.equal(actorId),
      joinFeeMinor: joinFee,
      membershipDays: membershipPeriod,
    })
    .require(reply, () => new NonpaymentInputError('只有当前社群主可以修改资料，或原设置尚未确认'));
  const version = is
    .record({ settingsVersion: is.optional(settingsVersion) })
    .require(reply, () => new NonpaymentInputError('社群设置版本无效，请重新加载后再试'));
  const fields = Object.entries(recordOf(reply)).filter(([name]) =>
    SETTINGS_FIELDS.some((field) => field === name),
  );
  const sent = Object.fromEntries(fields);
  const settings = normalizeCommunitySettingsDraft(sent, token);
  if (version.settingsVersion && !isSameJson(sent, settings)) {
    throw new NonpaymentInputError('社群设置返回内容不一致，请重新核对');
  }
  return { ...settings, id: known.id, ownerUserId: known.ownerUserId, ...version };
}
