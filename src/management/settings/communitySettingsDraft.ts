import { areDistinct } from '../../core/areDistinct';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import { isSameJson } from '../../core/journal/fingerprints';
import { hasExactKeys, isKeyOf, isRecord, type JsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { parseUrl } from '../../core/url';

export const JOIN_MODES = { direct: '直接加入', approval: '申请审核后加入' };
export const POSTING_POLICIES = {
  all_members: '所有成员可发布',
  privileged_members: '获授权成员可发布',
  admins_only: '仅社群主和管理员可发布',
};

export interface CommunitySettingsDraft {
  name: string;
  description: string;
  avatarUrl: string | null;
  coverUrl: string | null;
  joinAgreement: string;
  joinMode: keyof typeof JOIN_MODES;
  contentColumns: string[];
  postingPolicy: keyof typeof POSTING_POLICIES;
  joinFeeMinor: number;
  /** Null for a membership without end. */
  membershipDays: number | null;
}

export type SettingsField = keyof CommunitySettingsDraft;

/** The order of the comparison, of a patch and of the stored record. */
export const SETTINGS_FIELDS: readonly SettingsField[] = [
  'name',
  'description',
  'avatarUrl',
  'coverUrl',
  'joinAgreement',
  'joinMode',
  'contentColumns',
  'postingPolicy',
  'joinFeeMinor',
  'membershipDays',
];

export const MAX_FEE_MINOR = 100_000_000;
export const MAX_DAYS = 3650;
export const joinFee = is.integer(0, MAX_FEE_MINOR);
export const membershipPeriod = is.nullable(is.integer(1, MAX_DAYS));

function refuse(sentence: string): never {
  throw new NonpaymentInputError(sentence);
}

function trimmed(value: unknown, min: number, max: number): string {
  const text = typeof value === 'string' ? value.trim() : value;
  return is.text(min, max).require(text, refusal('请检查名称、介绍或协议的填写长度'));
}

export function communitySettingsImageUrl(value: unknown, token: string): string | null {
  if (value === null || value === '') return null;
  const address = is.text(0, 2000).require(value, refusal('请填写有效的平台图片地址')).trim();
  try {
    validatedLessonDownloadUrl(address, token);
  } catch {
    refuse('请填写安全的HTTPS平台图片地址');
  }
  return parseUrl(address)?.search ? refuse('图片地址不能包含临时签名或登录信息') : address;
}

export function normalizeCommunitySettingsDraft(value: unknown, token: string): CommunitySettingsDraft {
  if (!isRecord(value) || !hasExactKeys(value, SETTINGS_FIELDS)) refuse('社群设置包含未知字段，请重新加载');
  const { joinMode, postingPolicy } = value;
  if (!isKeyOf(JOIN_MODES, joinMode) || !isKeyOf(POSTING_POLICIES, postingPolicy)) {
    refuse('请重新选择加入方式和发布范围');
  }
  const joinFeeMinor = joinFee.require(
    value.joinFeeMinor,
    refusal('入群价格须为0至1000000元，最多保留两位小数'),
  );
  const membershipDays = membershipPeriod.require(
    value.membershipDays,
    refusal('有效期须为1至3650的整数天数，或选择长期有效'),
  );
  if (joinMode === 'approval' && joinFeeMinor > 0) refuse('付费社群必须使用直接加入，审核加入仅支持免费社群');
  const contentColumns = is
    .list(
      is.readBy((column) => trimmed(column, 2, 20)),
      1,
      8,
    )
    .where(areDistinct, refusal('栏目名称不能重复'))
    .require(value.contentColumns, refusal('请保留1至8个内容栏目'));
  return {
    name: trimmed(value.name, 2, 100),
    description: trimmed(value.description, 0, 2000),
    avatarUrl: communitySettingsImageUrl(value.avatarUrl, token),
    coverUrl: communitySettingsImageUrl(value.coverUrl, token),
    joinAgreement: trimmed(value.joinAgreement, 0, 10_000),
    joinMode,
    contentColumns,
    postingPolicy,
    joinFeeMinor,
    membershipDays,
  };
}

/** A copy of the settings alone, out of a record that holds more. */
export function communitySettingsDraft(snapshot: CommunitySettingsDraft): CommunitySettingsDraft {
  const { name, description, avatarUrl, coverUrl, joinAgreement, joinMode } = snapshot;
  const { postingPolicy, joinFeeMinor, membershipDays } = snapshot;
  const contentColumns = [...snapshot.contentColumns];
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

export const isSameSettings = (a: CommunitySettingsDraft, b: CommunitySettingsDraft): boolean =>
  SETTINGS_FIELDS.every((field) => isSameJson(a[field], b[field]));

const CLEARED_BY = {
  avatarUrl: 'clearAvatar',
  coverUrl: 'clearCover',
  membershipDays: 'clearMembershipDays',
};

export type CommunitySettingsPatch = JsonRecord;

/** An empty patch means that there is nothing to send. */
export function communitySettingsPatch(base: CommunitySettingsDraft, draft: unknown, token: string) {
  const desired = normalizeCommunitySettingsDraft(draft, token);
  const patch: CommunitySettingsPatch = {};
  for (const field of SETTINGS_FIELDS) {
    if (isSameJson(desired[field], base[field])) continue;
    if (desired[field] === null && isKeyOf(CLEARED_BY, field)) patch[CLEARED_BY[field]] = true;
    else patch[field] = desired[field];
  }
  return { desired, patch };
}
