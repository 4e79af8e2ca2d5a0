/*
 * Turns replies about member events, audits and analytics into text for display. Log items are
 * reduced to a fixed set of fields, so raw snapshots don't reach the list; analytics become one
 * flat list of lines. Both paths read unknown data leniently, field by field, and leave the
 * question of whose records came to the record verifiers.
 */
import { type JsonRecord, recordOf, recordsIn } from '../../core/json';
import { textOf } from '../../core/text';
import { auditActionLabel, auditRiskLabel, auditSnapshot, auditTargetTypeLabel } from './auditLabels';
import { reportBytes, reportCount, reportRmb, UNAVAILABLE } from './recordFormats';

export type LogMode = 'members' | 'audit';
export type LogRecord = ReturnType<typeof logRecordOf>;

function detailsOf(item: JsonRecord): string {
  // Having the key is enough, even with an empty nickname: such an item shows no reason or
  // snapshots.
  if ('memberNickname' in item) return textOf(item.memberNickname);
  const before = auditSnapshot(item.before, item.action);
  const after = auditSnapshot(item.after, item.action);
  // Empty parts are dropped before joining. A reason `帮忙` with just a before snapshot gives `帮忙`,
  // then `修改前：` and its lines, with no empty after block.
  return [textOf(item.reason), before && `修改前：\n${before}`, after && `修改后：\n${after}`]
    .filter(Boolean)
    .join('\n');
}

const logRecordOf = (item: JsonRecord, mode: LogMode) => ({
  id: textOf(item.id),
  actor: textOf(item.actorNickname),
  action: auditActionLabel(item.action),
  time: textOf(item.createdAt),
  target: mode === 'audit' ? auditTargetTypeLabel(item.targetType) : '',
  risk: mode === 'audit' ? auditRiskLabel(item.action) : '',
  details: detailsOf(item),
});

/**
 * The other page fields are kept, while `items` is replaced by display records. A reply without an
 * item list throws, so it can't pass for an empty log.
 */
export function readLogPage(reply: unknown, mode: LogMode) {
  const page = recordOf(reply);
  if (!Array.isArray(page.items)) throw new Error('日志数据格式不正确');
  return { ...page, items: recordsIn(page.items).map((item) => logRecordOf(item, mode)) };
}

export function analyticsLines(analytics: JsonRecord): string[] {
  // A missing section reads as an empty record, so its figures become `UNAVAILABLE` instead of
  // throwing.
  const overview = recordOf(analytics.overview);
  const rmb = recordOf(analytics.rmb);
  const diamonds = recordOf(analytics.diamonds);
  const promotion = recordOf(analytics.promotion);
  const resources = recordOf(analytics.resources);
  const figures = {
    有效成员: reportCount(overview.activeMembers),
    新增成员: reportCount(overview.newMembers),
    退出成员: reportCount(overview.exitedMembers),
    已发布内容: reportCount(overview.publishedPosts),
    课程: reportCount(overview.courses),
    活动: reportCount(overview.activities),
    付款订单: reportCount(rmb.paidOrderCount),
    打赏笔数: reportCount(diamonds.tipCount),
    钻石数量: reportCount(diamonds.diamondAmount),
    有效推广员: reportCount(promotion.activePromoters),
    归因订单: reportCount(promotion.attributedOrderCount),
    生效资源权益: reportCount(resources.activeEntitlementCount),
    实付总额: reportRmb(rmb.grossMinor),
    已退款额: reportRmb(rmb.refundedMinor),
    净额: reportRmb(rmb.netMinor),
    推广佣金: reportRmb(promotion.commissionMinor),
    打赏成交金额: reportRmb(diamonds.rmbGrossMinor),
    统计时段: `最近 ${reportCount(analytics.periodDays)} 天`,
    存储额度: reportBytes(resources.storageQuotaBytes),
    流量额度: reportBytes(resources.cdnTrafficQuotaBytes),
    加速等级: textOf(resources.accelerationTier) || UNAVAILABLE,
  };
  return [
    ...Object.entries(figures).map(([label, value]) => `${label}：${value}`),
    ...recordsIn(analytics.courses).map(
      ({ title, learnerCount }) => `${textOf(title)} · ${reportCount(learnerCount)} 位学员`,
    ),
    ...recordsIn(analytics.activities).map(
      ({ title, registrationCount, attendedCount }) =>
        `${textOf(title)} · ${reportCount(registrationCount)} 人报名 · ${reportCount(attendedCount)} 人参加`,
    ),
    ...recordsIn(analytics.trend).map((day) =>
      [
        textOf(day.date),
        `新增 ${reportCount(day.joinedMembers)}`,
        `退出 ${reportCount(day.exitedMembers)}`,
        `成交 ${reportRmb(day.rmbGrossMinor)}`,
        `钻石 ${reportCount(day.diamondAmount)}`,
      ].join(' · '),
    ),
    `统计更新时间： ${textOf(analytics.generatedAt)}，不代表可提现余额。`,
  ];
}
