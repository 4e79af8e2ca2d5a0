import { createTypedRecord } from '../../core/journal/journalRecord';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import {
  isSameSettings,
  joinFee,
  membershipPeriod,
  normalizeCommunitySettingsDraft,
} from './communitySettingsDraft';
import { type CommunitySettingsSnapshot, type SettingsOwner, settingsVersion } from './settingsSnapshot';

const damaged = () => new NonpaymentInputError('上次保存记录无法确认，请保留记录并联系管理员');

function pendingSaveOf({ actorId, communityId, token }: SettingsOwner) {
  const common = {
    accountId: is.equal(actorId),
    communityId: is.equal(communityId),
    fee: joinFee,
    days: membershipPeriod,
    desired: is.readBy((desired) => normalizeCommunitySettingsDraft(desired, token)),
  };
  const versioned = { expectedVersion: settingsVersion, responseVersion: is.nullable(settingsVersion) };
  const whole = is
    .either(
      is.exact({ version: is.equal(2), ...common, ...versioned }),
      is.exact({ version: is.equal(1), ...common }),
    )
    .where(({ fee, days, desired }) => desired.joinFeeMinor === fee && desired.membershipDays === days);
  return is.readBy((stored) => whole.require(withAdmission(stored), damaged));
}

/** Earlier versions kept the price and the period only beside the other settings. */
function withAdmission(stored: unknown): unknown {
  const record = recordOf(stored);
  const desired = recordOf(record.desired);
  if ('joinFeeMinor' in desired || 'membershipDays' in desired) return stored;
  return { ...record, desired: { ...desired, joinFeeMinor: record.fee, membershipDays: record.days } };
}

export type CommunitySettingsPendingSave = Checked<typeof pendingSaveOf>;

export const pendingSaveKey = ({ actorId, communityId }: SettingsOwner) =>
  `community-settings.v1.${actorId}.${communityId}`;

export const pendingSaveRecord = (owner: SettingsOwner, storage: TextStorage, check: () => void) =>
  createTypedRecord({
    storage,
    key: pendingSaveKey(owner),
    shape: pendingSaveOf(owner),
    check,
    damaged,
    unsaved: null,
  });

/** Whether the server shows what was being saved, in the version that its reply named, if one came. */
export function showsSave(snapshot: CommunitySettingsSnapshot, save: CommunitySettingsPendingSave): boolean {
  if (!isSameSettings(snapshot, save.desired)) return false;
  if (save.version === 1) return true;
  return (
    snapshot.settingsVersion !== undefined && [null, snapshot.settingsVersion].includes(save.responseVersion)
  );
}
