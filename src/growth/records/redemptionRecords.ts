/*
 * Turns redemption batches, their codes and completed redemptions into cards. A batch carries a
 * link to its codes, and the id in that link comes back as the viewer's `parentId` when the codes
 * are read. Fields are checked and worded by the shared shapes, and the cards are built from the
 * checked result.
 */
import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import {
  count,
  filled,
  type GrowthRecordReader,
  id,
  incomplete,
  label,
  percent,
  time,
  timeIfAny,
} from './growthRecord';

/**
 * The quantities stay numbers, so that they can be compared, while `discountBps` is already text.
 * The total may exceed the sum, because a code can also be reserved or disabled: 10 in total with
 * 6 active and 3 redeemed passes, but a total of 8 is refused.
 */
export const readBatch: GrowthRecordReader = (item, { communityId }) => {
  const batch = is
    .record({
      id,
      communityId: is.equal(communityId),
      targetId: id,
      targetOptionId: is.nullable(id),
      promoterUserId: is.nullable(id),
      discountBps: percent,
      activeQuantity: count,
      redeemedQuantity: count,
      totalQuantity: count,
      targetTitle: isFilledText,
      kind: label({ course: '课程兑换码', activity: '活动兑换码', community: '社群兑换码' }),
      validFrom: time,
      validUntil: time,
      promoterNickname: is.nullable(is.string),
    })
    .where(
      ({ totalQuantity, activeQuantity, redeemedQuantity }) =>
        totalQuantity >= activeQuantity + redeemedQuantity,
    )
    .require(item, incomplete);
  // `promoterNickname` is null for a batch without a promoter, and `filled` then drops its line.
  return {
    id: batch.id,
    title: batch.targetTitle,
    lines: filled([
      batch.kind,
      `抵扣比例：${batch.discountBps}`,
      `总数 ${batch.totalQuantity} · 可用 ${batch.activeQuantity} · 已兑换 ${batch.redeemedQuantity}`,
      `${batch.validFrom} 至 ${batch.validUntil}`,
      batch.promoterNickname,
    ]),
    detail: { kind: 'codes', parentId: batch.id },
  };
};

/**
 * `parentId` has to be the id of the batch whose codes were asked for. A code of another batch is
 * refused, and its whole page with it.
 */
export const readCode: GrowthRecordReader = (item, { parentId }) => {
  const code = is
    .record({
      id,
      batchId: is.equal(parentId),
      redeemedByUserId: is.nullable(id),
      code: isFilledText,
      status: label({ active: '可用', reserved: '订单已占用', redeemed: '已兑换', disabled: '已停用' }),
      redeemedAt: timeIfAny,
    })
    .require(item, incomplete);
  return { id: code.id, title: code.code, lines: [code.status, `兑换时间：${code.redeemedAt}`] };
};

/**
 * `orderId` may be null, but the other ids are required. The code arrives already masked in
 * `codeMasked`, and no masking is done here.
 */
export const readRedemption: GrowthRecordReader = (item) => {
  const redemption = is
    .record({
      id,
      codeId: id,
      batchId: id,
      userId: id,
      targetId: id,
      orderId: is.nullable(id),
      discountBps: percent,
      targetTitle: isFilledText,
      userNickname: isFilledText,
      codeMasked: isFilledText,
      targetType: label({ course: '课程', activity: '活动', community: '社群' }),
      outcome: label({ entitlement_granted: '已获得权益', discount_applied: '优惠已用于订单' }),
      redeemedAt: time,
    })
    .require(item, incomplete);
  return {
    id: redemption.id,
    title: redemption.targetTitle,
    lines: [
      `兑换人：${redemption.userNickname}`,
      `兑换码：${redemption.codeMasked}`,
      redemption.targetType,
      redemption.outcome,
      `抵扣比例：${redemption.discountBps}`,
      redemption.redeemedAt,
    ],
  };
};
