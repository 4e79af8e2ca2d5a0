import { ensure } from '../../../core/ensure';
import {
  countValue,
  dateValue,
  nullableDate,
  record,
  stateValue,
  textValue,
} from '../../../core/finance/financialValues';
import type { JsonRecord } from '../../../core/json';
import { userFacingNotice } from '../../../core/messages/userFacing';
import { cashMoneyValue, hasCashUnits } from '../../finance/cashUnits';
import type { FinancialLineItem } from '../../finance/financialLineItem';
import {
  COUNTERS,
  merchantStates,
  ORDER_STATES,
  PROVIDER_STATES,
  RISK_STATES,
  SETTLEMENT_STATES,
  SPLIT_STATES,
  TOTALS,
} from './merchantLabels';

export interface MerchantDashboard {
  title: string;
  notices: string[];
  metrics: string[];
  tasks: string[];
  generatedAt: string;
  orderCount: number;
  orders: FinancialLineItem[];
  settlements: FinancialLineItem[];
}

const reasonLine = (reason: unknown, fallback: string) =>
  reason === null ? [] : [userFacingNotice(textValue(reason), fallback)];

function merchantNotices({ status, riskStatus, riskReason }: JsonRecord): string[] {
  return [
    stateValue(status, merchantStates),
    stateValue(riskStatus, RISK_STATES),
    ...reasonLine(riskReason, '当前存在收款限制，请联系支持核对'),
    ...(status === 'active' ? [] : ['当前商户不处于已启用状态，不应发起收款或结算']),
    ...(riskStatus === 'clear' ? [] : ['当前存在风险限制或状态尚未确认，请先核对办理条件']),
  ];
}

function orderItem(value: unknown): FinancialLineItem {
  const order = record(value);
  const money = (name: string) => cashMoneyValue(order[name], order);
  const provider =
    order.providerStatus === null ? '尚无确认记录' : stateValue(order.providerStatus, PROVIDER_STATES);
  return {
    id: textValue(order.orderId),
    title: textValue(order.subjectTitle),
    lines: [
      `订单号：${textValue(order.orderNo)}`,
      `订单：${stateValue(order.orderStatus, ORDER_STATES)}；支付机构：${provider}`,
      `实付：${money('paidMinor')}；退款：${money('refundedMinor')}`,
      `通道费：${money('channelFeeMinor')}；平台服务费：${money('platformFeeMinor')}`,
      `推广激励：${money('promotionMinor')}；贡献激励：${money('contributionMinor')}；准备金：${money('reserveMinor')}`,
      `经营净额：${money('beneficiaryNetMinor')}；${stateValue(order.splitStatus, SPLIT_STATES)}`,
      `结算参考时间：${nullableDate(order.settlementEligibleAt, '尚未确定')}`,
      `结算记录时间：${nullableDate(order.settledAt, '尚无已结算时间')}`,
      `创建时间：${dateValue(order.createdAt)}`,
    ],
  };
}

function settlementItem(value: unknown): FinancialLineItem {
  const settlement = record(value);
  const money = (name: string) => cashMoneyValue(settlement[name], settlement);
  return {
    id: textValue(settlement.id),
    title: `结算单 ${textValue(settlement.settlementNo)}`,
    lines: [
      stateValue(settlement.status, SETTLEMENT_STATES),
      `期间：${dateValue(settlement.periodStart)} 至 ${dateValue(settlement.periodEnd)}`,
      `原金额：${money('grossMinor')}；退款：${money('refundMinor')}`,
      `通道费：${money('channelFeeMinor')}；平台服务费：${money('platformFeeMinor')}；净额：${money('netMinor')}`,
      `完成时间：${nullableDate(settlement.settledAt, '尚未确认完成')}`,
      ...reasonLine(settlement.failureReason, '结算结果尚待核对，请勿重复操作'),
    ],
  };
}

/** The totals are in the reply's units, and each order and settlement is in its own. */
export function merchantDashboard(value: unknown, communityId: string): MerchantDashboard {
  const reply = record(value);
  const totals = record(reply.totals);
  const { orders, settlements } = reply;
  ensure(
    reply.communityId === communityId && Array.isArray(orders) && Array.isArray(settlements),
    '财务记录与当前社群不一致，请重新进入',
  );
  const orderCount = countValue(reply.orderCount);
  ensure(orderCount >= orders.length, '订单数量尚未确认，请重新读取');
  const merchant = reply.merchant === null ? null : record(reply.merchant);
  const notices = merchant ? merchantNotices(merchant) : ['当前社群尚无商户主体，不能据此判定已开通收款'];
  if (!hasCashUnits(reply)) notices.push('金额单位待确认，暂不显示人民币金额；各笔记录独立核对。');
  return {
    title: merchant ? textValue(merchant.legalName) : '尚无商户主体',
    notices,
    metrics: Object.entries(TOTALS).map(
      ([name, label]) => `${label}：${cashMoneyValue(totals[name], reply)}`,
    ),
    tasks: Object.entries(COUNTERS).map(([name, label]) => `${label}：${countValue(totals[name])}`),
    generatedAt: dateValue(reply.generatedAt),
    orderCount,
    orders: orders.map(orderItem),
    settlements: settlements.map(settlementItem),
  };
}
