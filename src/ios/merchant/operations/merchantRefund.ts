import { amountValue, dateValue } from '../../../core/finance/financialValues';
import { userFacingNotice } from '../../../core/messages/userFacing';
import { cashMoneyValue } from '../../finance/cashUnits';
import type { FinancialLineItem } from '../../finance/financialLineItem';
import { refundStatusLabel, verifyRefund } from '../../finance/financialRecords';

/** A refund as the community's owner sees it, in the queue and in its review. */
export function merchantRefund(value: unknown): FinancialLineItem {
  const refund = verifyRefund(value);
  const { approvedMinor, lastChannelError } = refund;
  const money = (minor: number) => cashMoneyValue(minor, refund);
  const approved = approvedMinor === null ? '尚未批准' : money(amountValue(approvedMinor));
  return {
    id: refund.id,
    title: `退款单 ${refund.refundNo}`,
    lines: [
      refundStatusLabel(refund.status),
      `申请：${money(refund.requestedMinor)}；批准金额：${approved}`,
      `已退款：${money(refund.refundedMinor)}；申请时间：${dateValue(refund.createdAt)}`,
      refund.reason,
      ...(lastChannelError ? [userFacingNotice(lastChannelError, '退款渠道结果尚待核对，请勿重复退款')] : []),
    ],
  };
}
