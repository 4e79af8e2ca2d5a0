import { labelFor } from '../../../core/labels';
import type { WithdrawalSource } from './earningsRecords';

export const WITHDRAWAL_STATES = {
  legacy: {
    pending_review: '待管理员审核',
    approved: '审核通过，尚未到账',
    processing: '出款处理中，尚未确认到账',
    paid: '已确认到账',
    failed: '出款失败',
    rejected: '申请已驳回',
  },
  personal: {
    pending_review: '待管理员审核',
    approved: '审核通过，等待微信转账',
    processing: '转账处理中，尚未确认到账',
    awaiting_confirmation: '等待本人在微信确认收款',
    paid: '微信已确认到账',
    paid_tax_review: '已到账，跨月税务待复核',
    rejected: '申请已拒绝，资金已退回收益账户',
  },
  company: {
    awaiting_invoice: '等待上传企业发票',
    pending_review: '企业发票待审核',
    approved: '审核通过，等待对公转账',
    transfer_pending: '已登记对公转账，等待银行回单核验',
    paid: '银行回单已核验，确认到账',
    rejected: '申请已拒绝，资金已退回收益账户',
  },
} as const;

export const TAX_STATES = {
  not_withheld: '尚未预扣税款',
  withheld_pending_declaration: '已预扣税款，等待申报',
  paid_pending_tax_correction: '已到账，等待税务调整',
} as const;

export const androidWithdrawalStatus = (source: WithdrawalSource, state: unknown): string =>
  labelFor(WITHDRAWAL_STATES[source], state, '提现状态待确认');

export const androidWithdrawalTaxStatus = (taxState: unknown): string =>
  labelFor(TAX_STATES, taxState, '税务状态待确认');
