import { isIsoDateTime } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { isKeyOf, isSafeInteger } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { isFilledText } from '../../../core/text';
import type { DraftFields } from '../createDraftForm';
import { type GrowthRecordReads, object } from './growthRecordReads';
import type { ManagedPlan } from './managedDraft';
import { redemptionCodesPath } from './redemptionManagementOperation';

export type ManagedOperation = ManagedPlan['kind'];
type Prepare = (reads: GrowthRecordReads, fields: DraftFields) => Promise<ManagedPlan>;

const TARGET_PATHS = { community: 'communities', course: 'courses', activity: 'activities' };
const STATUS_AFTER = { approve: 'verified', reject: 'rejected', revoke: 'revoked' };

function integer(text = '', most: number): number {
  const value = Number(text);
  ensure(isSafeInteger(value, 1, most), '请填写允许范围内的整数');
  return value;
}

function basisPoints(percent: string): number {
  const [, whole, decimals = ''] = /^(\d{1,3})(?:\.(\d{1,2}))?$/.exec(percent) ?? [];
  ensure(whole, '请填写有效优惠比例');
  const bps = Number(whole + decimals.padEnd(2, '0'));
  ensure(isSafeInteger(bps, 1, 10_000), '优惠比例须大于0且不超过100%');
  return bps;
}

function validity({ validFrom, validUntil }: DraftFields) {
  ensure(
    isIsoDateTime(validFrom) &&
      isIsoDateTime(validUntil) &&
      Date.parse(validUntil) > Math.max(Date.parse(validFrom), serverNow()),
    '请核对兑换码有效时间',
  );
  return { validFrom: new Date(validFrom).toISOString(), validUntil: new Date(validUntil).toISOString() };
}

function chosenTicket(tickets: unknown, { targetOptionId }: DraftFields): string {
  const isOffered = Array.isArray(tickets) && tickets.some((ticket) => object(ticket).id === targetOptionId);
  ensure(isOffered && targetOptionId, '请选择当前活动的有效票种');
  return targetOptionId;
}

/** Each checks the inputs against what the server says now. */
export const managedPlans: Record<ManagedOperation, Prepare> = {
  async batch({ send, communityId }, fields) {
    const { kind, discount = '' } = fields;
    ensure(isKeyOf(TARGET_PATHS, kind), '请选择兑换目标类型');
    const targetId = kind === 'community' ? communityId : (fields.targetId ?? '');
    const target = object(await send(`/${TARGET_PATHS[kind]}/${encodeURIComponent(targetId)}`));
    ensure(
      target.id === targetId && (kind === 'community' || target.communityId === communityId),
      '兑换目标不属于当前社群',
    );
    const title = target.title ?? target.name;
    ensure(isFilledText(title), '兑换目标名称尚未确认');
    const quantity = integer(fields.quantity, 500);
    const discountBps = basisPoints(discount);
    const times = validity(fields);
    const targetOptionId = kind === 'activity' ? chosenTicket(target.tickets, fields) : null;
    return {
      kind: 'batch',
      path: redemptionCodesPath(communityId, 'batches'),
      method: 'POST',
      body: { kind, targetId, quantity, discountBps, ...times, ...(targetOptionId && { targetOptionId }) },
      originalId: null,
      expected: {
        communityId,
        kind,
        targetId,
        targetOptionId,
        discountBps,
        totalQuantity: quantity,
        ...times,
      },
      summary: `为“${title}”生成 ${quantity} 个兑换码，优惠 ${discount}%；请再次核对有效期。`,
    };
  },

  async disable({ communityId, batch, activeCodes }, { batchId = '', codeId = '' }) {
    ensure(await batch(batchId), '原兑换批次不属于当前社群');
    const found = (await activeCodes(batchId)).find(({ id }) => id === codeId);
    ensure(found, '只有当前未使用的兑换码可以停用');
    const tail = typeof found.code === 'string' ? `（尾号 ${found.code.slice(-4)}）` : '';
    return {
      kind: 'disable',
      path: redemptionCodesPath(communityId, `codes/${encodeURIComponent(codeId)}/disable`),
      method: 'PATCH',
      body: {},
      originalId: codeId,
      expected: { batchId, status: 'disabled' },
      summary: `停用所选未使用兑换码${tail}。停用后不可继续兑换，请确认。`,
    };
  },

  async review({ communityId, event }, { eventId = '', decision, points, reason: typed = '' }) {
    const found = await event(eventId);
    ensure(
      found?.communityId === communityId &&
        isKeyOf(STATUS_AFTER, decision) &&
        found.status === (decision === 'revoke' ? 'verified' : 'submitted'),
      '原贡献状态已变化，请重新读取后审核',
    );
    const { description, contributorUserId } = found;
    ensure(isFilledText(description), '贡献说明暂不可用，请重新读取');
    const reason = typed.trim();
    ensure(isSafeInteger(reason.length, 3, 1000), '请填写3至1000字审核说明');
    const granted = decision === 'approve' ? integer(points, 1_000_000) : null;
    return {
      kind: 'review',
      path: `/growth/contribution/events/${encodeURIComponent(eventId)}/review`,
      method: 'POST',
      body: { decision, reason, ...(granted && { approvedPoints: granted }) },
      originalId: eventId,
      expected: {
        communityId,
        status: STATUS_AFTER[decision],
        approvedPoints: decision === 'revoke' ? found.approvedPoints : granted,
        decisionReason: reason,
        contributorUserId,
      },
      summary:
        decision === 'revoke'
          ? '撤销这条已通过审核的贡献，可能同时扣回已结算奖励，请慎重确认。'
          : `对“${description}”${granted ? `审核通过，确认积分 ${granted}` : '不予通过'}；审核不等于奖励到账。`,
    };
  },
};
