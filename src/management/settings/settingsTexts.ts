import { yuanText } from '../../core/money';
import type { Admission } from './communityAdmissionInput';
import {
  type CommunitySettingsDraft,
  JOIN_MODES,
  POSTING_POLICIES,
  type SettingsField,
} from './communitySettingsDraft';
import type { CommunitySettingsResult } from './createAndroidCommunitySettingsClient';

export const SETTING_LABELS: Record<SettingsField, string> = {
  name: '社群名称',
  description: '社群介绍',
  avatarUrl: '社群图标',
  coverUrl: '社群封面',
  joinAgreement: '加入协议',
  joinMode: '加入方式',
  contentColumns: '内容栏目',
  postingPolicy: '发布范围',
  joinFeeMinor: '入群价格',
  membershipDays: '入群有效期',
};

const UNSUPPORTED = '暂不支持防覆盖保存，请稍后重试或联系管理员。';

export const feeText = ({ joinFeeMinor }: Admission) =>
  joinFeeMinor === 0 ? '免费' : yuanText(joinFeeMinor);
export const periodText = ({ membershipDays }: Admission) =>
  membershipDays === null ? '长期有效' : `${membershipDays}天`;

export function settingText(settings: CommunitySettingsDraft, field: SettingsField): string {
  if (field === 'joinFeeMinor') return feeText(settings);
  if (field === 'membershipDays') return periodText(settings);
  if (field === 'contentColumns') return settings.contentColumns.join('、');
  if (field === 'joinMode') return JOIN_MODES[settings.joinMode];
  if (field === 'postingPolicy') return POSTING_POLICIES[settings.postingPolicy];
  return settings[field] || '未设置';
}

const isSameAdmission = (a: Admission, b: Admission) =>
  a.joinFeeMinor === b.joinFeeMinor && a.membershipDays === b.membershipDays;

export function saveQuestion(before: Admission, after: Admission): string {
  if (isSameAdmission(before, after)) return '只保存资料和规则，入群价格、有效期及收款设置保持不变。';
  return `入群价格：${feeText(before)} → ${feeText(after)}；有效期：${periodText(before)} → ${periodText(after)}。不会更改收款主体。`;
}

export function saveSentence(
  { state }: CommunitySettingsResult,
  before: Admission,
  after: Admission,
): string {
  if (state === 'conflict') return '其他人已修改社群设置，您的草稿已保留，请先比较。';
  if (state === 'unsupported') return UNSUPPORTED;
  if (state === 'pending') return '保存结果尚未确认，请先核对原社群，不要重复提交。';
  return isSameAdmission(before, after)
    ? '社群资料和规则已保存，原收费设置保持不变。'
    : '社群设置已保存并核对，收款主体未变。';
}

export function reloadSentence({ state, confirmation }: CommunitySettingsResult): string {
  if (confirmation === 'current-state-only')
    return '当前设置与填写内容一致，但无法确认上次请求是否成功；未重新提交。';
  if (state === 'unsupported') return UNSUPPORTED;
  return state === 'recovered' ? '已核对上次保存，社群设置已更新。' : '';
}
