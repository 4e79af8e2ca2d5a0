/*
 * Reads the three personal history lists, each with its path and its own way to build a row. The
 * parser first checks that a record belongs to the account, then hands it to the row builder of
 * its list.
 */
import { ensure } from '../../../core/ensure';
import { isSafeInteger, type JsonRecord } from '../../../core/json';
import { yuanText } from '../../../core/money';
import { textOf } from '../../../core/text';
import { recordReaders, type RecordRow } from '../../recordPage';

export const personalHistoryPaths = {
  bindings: '/growth/me/bindings/page',
  promotionOrders: '/growth/me/promotion-orders/page',
  redemptions: '/redemptions/mine/page',
};
/**
 * Derived from the paths, so a new path makes the compiler ask for a row builder in ROWS as well.
 */
export type PersonalHistoryList = keyof typeof personalHistoryPaths;

const { text, status, time, projectPage } = recordReaders({
  reply: '历史列表数据格式异常',
  list: '历史列表数据格式异常',
  total: '历史列表数量格式异常',
  paging: '历史列表分页格式异常',
  record: '历史记录数据格式异常',
  field: '历史记录数据格式异常',
  time: '历史记录时间格式异常',
});

const SOURCES = { invite_code: '推广码', invite_link: '推广链接', admin_correction: '管理更正' };
const ORDER_STATUSES = {
  pending_fulfillment: '待履约',
  pending_settlement: '待结算',
  settled: '已结算',
  reversed: '已冲回',
};
const TARGETS = { community: '社群', course: '课程', activity: '活动' };
const OUTCOMES = { entitlement_granted: '权益已发放', discount_applied: '优惠已应用' };

/**
 * There is no lower bound, so a negative amount is accepted; a fraction or a text is not.
 */
function money(minor: unknown): string {
  ensure(isSafeInteger(minor), '历史记录金额格式异常');
  return yuanText(minor);
}

const ROWS: Record<PersonalHistoryList, (item: JsonRecord) => RecordRow> = {
  // The community name and the promoter's nickname may be missing, and a neutral text then stands
  // in for them.
  bindings: (item) => ({
    id: text(item.id),
    title: textOf(item.communityName) || '推广绑定记录',
    lines: [
      textOf(item.promoterNickname) ? `推广员：${text(item.promoterNickname)}` : '推广员信息未提供',
      `来源：${status(SOURCES, item.source)}`,
      `绑定时间：${time(item.boundAt)}`,
    ],
  }),
  promotionOrders: (item) => ({
    id: text(item.orderId),
    title: text(item.subjectTitle),
    lines: [
      `订单号：${text(item.orderNo)}`,
      `状态：${status(ORDER_STATUSES, item.status)}`,
      `记录佣金：${money(item.commissionMinor)}（人民币元）`,
      `创建时间：${time(item.createdAt)}`,
    ],
  }),
  redemptions: (item) => ({
    id: text(item.id),
    title: text(item.targetTitle),
    lines: [
      `类型：${status(TARGETS, item.targetType)}`,
      `结果：${status(OUTCOMES, item.outcome)}`,
      `兑换时间：${time(item.redeemedAt)}`,
    ],
  }),
};

export const parsePersonalHistoryPage = (list: PersonalHistoryList, accountId: string, reply: unknown) =>
  projectPage(reply, (item) => {
    // Orders name their owner in promoterUserId, the other two lists in userId. A mismatch throws
    // before any of the record's content is turned into a row.
    const owner = list === 'promotionOrders' ? item.promoterUserId : item.userId;
    ensure(owner === accountId, '记录所属账号不匹配，请重新登录后重试');
    return ROWS[list](item);
  });
