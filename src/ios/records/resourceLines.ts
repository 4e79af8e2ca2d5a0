/*
 * Words a checked plan, term or quota as lines of text for the cards. The values come from the
 * validators in `resourceReplies`, so nothing is checked again here except the byte texts, which
 * `resourceBytes` reads itself.
 */
import { shortBeijingDateTime } from '../../core/dateTime';
import { moneyValue } from '../../core/finance/financialValues';
import { percentText } from '../../core/money';
import {
  type ResourceAllocation,
  resourceBytes,
  type ResourcePlan,
  type ResourceWorkspace,
} from './resourceReplies';

const UNLIMITED = '不限';

/**
 * A limit of 1 with 3 used gives 0, not -2.
 */
const left = (limit: number | null, used: number) => (limit === null ? UNLIMITED : Math.max(0, limit - used));

/**
 * Without a term the first line says so; the second is the same either way. A revoked term keeps
 * its dates and gets a suffix.
 */
export const termLines = (term: ResourceWorkspace['annualTerm']) => [
  term
    ? `有效期：${shortBeijingDateTime(term.startsAt)} 至 ${shortBeijingDateTime(term.expiresAt)}（北京时间）${term.revokedAt ? ' · 权益已回收' : ''}；不自动扣费`
    : '当前暂无已确认的年度方案有效期。',
  '付费方案的有效期为一年，付款后以实际生效结果和显示的有效期为准。到期后恢复免费版基础额度，已有内容与成员会保留；超出额度时暂停新增。',
];

/**
 * Null differs by field: no member limit means unlimited, no bandwidth means not stated.
 */
export const planLines = (plan: ResourcePlan) => [
  plan.description,
  `方案标价：${moneyValue(plan.priceMinor)} / 年（参考标价，购买时以本次钻石报价为准） · 服务费率 ${percentText(plan.platformFeeBps)}`,
  `成员 ${plan.memberLimit ?? UNLIMITED} · 管理员 ${plan.adminSeats}`,
  `存储 ${resourceBytes(plan.storageBytes)} · CDN ${resourceBytes(plan.cdnTrafficBytes)} / 月`,
  `峰值带宽 ${plan.peakBandwidthMbps === null ? '未提供' : `${plan.peakBandwidthMbps} Mbps`}`,
];

export const allocationLines = (has: ResourceAllocation) => [
  `成员 ${has.memberCount} / ${has.memberLimit ?? UNLIMITED}`,
  `版本包含成员 ${has.baseMemberLimit ?? UNLIMITED} · 剩余成员名额 ${left(has.memberLimit, has.memberCount)}`,
  `管理员 ${has.adminCount} / ${has.adminSeats}`,
  `版本包含管理员 ${has.baseAdminSeats} · 剩余管理员席位 ${left(has.adminSeats, has.adminCount)}`,
  `存储总额度 ${resourceBytes(has.storageQuotaBytes)}（版本包含 ${resourceBytes(has.baseStorageQuotaBytes)}）`,
  `CDN 月总额度 ${resourceBytes(has.cdnTrafficQuotaBytes)}（版本包含 ${resourceBytes(has.baseCdnTrafficQuotaBytes)}）`,
  `配置状态：${has.status === 'active' ? '有效' : '已暂停'}；总额度不是剩余用量。`,
];
