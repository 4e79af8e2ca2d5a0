/*
 * Turns promotion items into cards: promoters, the viewer's own binding, commission orders and
 * purchased creation codes. A reader checks the item's fields against one shape, which also ties
 * it to the viewer, and then builds the title and lines from the checked result. Promoters are
 * matched by community, the other three by account. Ids that aren't shown are still checked, so a
 * malformed one refuses the item.
 */
import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import {
  filled,
  type GrowthRecordReader,
  id,
  incomplete,
  label,
  money,
  time,
  timeIfAny,
} from './growthRecord';

/**
 * The viewer's community must match, while `userId` may be that of another person. `status` and
 * `createdAt` are already display text once the shape has passed.
 */
export const readPromoter: GrowthRecordReader = (item, { communityId }) => {
  const promoter = is
    .record({
      id,
      communityId: is.equal(communityId),
      userId: id,
      nickname: isFilledText,
      status: label({ active: '已授权', disabled: '已停用' }),
      inviteCode: isFilledText,
      createdAt: time,
    })
    .require(item, incomplete);
  return {
    id: promoter.id,
    title: promoter.nickname,
    lines: [promoter.status, `推广码：${promoter.inviteCode}`, `授权时间：${promoter.createdAt}`],
  };
};

export const readBinding: GrowthRecordReader = (item, { accountId }) => {
  const binding = is
    .record({
      id,
      userId: is.equal(accountId),
      communityId: id,
      promoterUserId: id,
      source: label({
        invite_code: '通过推广码绑定',
        invite_link: '通过推广链接绑定',
        admin_correction: '管理员已调整绑定',
      }),
      correctionReason: is.nullable(is.string),
      boundAt: time,
    })
    .require(item, incomplete);
  // `correctionReason` may be null or empty. `filled` then leaves it out, so the card has two
  // lines instead of three.
  return {
    id: binding.id,
    title: '我的推广绑定',
    lines: filled([binding.source, binding.correctionReason, `绑定时间：${binding.boundAt}`]),
  };
};

/**
 * The viewer must be the promoter of the order, not its buyer. The order has no field called `id`,
 * so `orderId` serves as the record's id, on which the page's duplicate check relies.
 */
export const readPromotionOrder: GrowthRecordReader = (item, { accountId }) => {
  const order = is
    .record({
      orderId: id,
      promoterUserId: is.equal(accountId),
      communityId: id,
      buyerUserId: id,
      subjectTitle: isFilledText,
      orderNo: isFilledText,
      status: label({
        pending_fulfillment: '待完成交付',
        pending_settlement: '待结算',
        settled: '已结算',
        reversed: '已冲回',
      }),
      commissionMinor: money,
      distributableMinor: money,
      createdAt: time,
    })
    .require(item, incomplete);
  return {
    id: order.orderId,
    title: order.subjectTitle,
    lines: [
      `订单号：${order.orderNo}`,
      order.status,
      `推广佣金：${order.commissionMinor}`,
      `可分配净额：${order.distributableMinor}`,
      order.createdAt,
    ],
  };
};

export const readCreationCode: GrowthRecordReader = (item, { accountId }) => {
  const code = is
    .record({
      id,
      purchaserUserId: is.equal(accountId),
      purchaseCommunityId: id,
      purchaseOrderId: id,
      createdCommunityId: is.nullable(id),
      activatedByUserId: is.nullable(id),
      code: isFilledText,
      status: label({
        purchased_unactivated: '已购待激活',
        activated: '已激活',
        frozen: '已冻结',
        voided: '已作废',
      }),
      incentiveMinor: money,
      settlementEligibleAt: timeIfAny,
      activatedAt: timeIfAny,
      createdAt: time,
    })
    .require(item, incomplete);
  // The two optional times read "尚未发生" while they are null, so a code that isn't activated yet
  // still has five lines.
  return {
    id: code.id,
    title: code.code,
    lines: [
      code.status,
      `激励金额：${code.incentiveMinor}`,
      `结算资格时间：${code.settlementEligibleAt}`,
      `激活时间：${code.activatedAt}`,
      `购买时间：${code.createdAt}`,
    ],
  };
};
