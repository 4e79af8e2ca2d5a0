import { isUuidText, nativeEntityId } from '../../core/ids';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { merchantMinor, merchantRecord } from '../records/merchantFields';
import {
  type ManualTicket,
  type MerchantInvoiceRow,
  merchantManualInvoice,
} from '../records/merchantInvoice';
import {
  type MerchantRefund,
  merchantRefund,
  merchantRefundDecision,
  type MerchantRefundDecisionInput,
} from '../records/merchantRefund';
import { entryPath, isStillOpen, readAgain } from './invoiceLists';
import { type OperationsContext, wholeList } from './operationsContext';
import { writeOnce } from './writeOnce';

export interface FeeInvoicePurchaser {
  purchaserName: string;
  purchaserTaxNo: string;
  deliveryEmail: string;
}

const trimmedPurchaser = is.record({
  purchaserName: is.text(1, 200),
  purchaserTaxNo: is.text(6, 100),
  deliveryEmail: is.optional(is.text(1, 200).where((text) => /^\S+@[^\s@]+\.[^\s@]+$/.test(text))),
});

/** `confirmed` is true only when the member has just said yes to this very write. */
export function createMerchantWrites(context: OperationsContext) {
  const { send, base, scope } = context;

  async function decideRefund(
    refund: MerchantRefund,
    input: MerchantRefundDecisionInput,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    if (!confirmed) throw new NonpaymentInputError('请先核对并确认本次退款审核');
    const targetId = nativeEntityId(refund.id);
    async function prepare() {
      const reply = await send(`/refunds/owner-queue?communityId=${scope.communityId}`, { signal });
      const queue = wholeList(reply, '原退款记录无法核对').map(merchantRefund);
      const fresh = queue.find(({ id }) => id === targetId);
      const isSame =
        fresh?.orderId === refund.orderId &&
        fresh.requestedMinor === refund.requestedMinor &&
        fresh.status === refund.status;
      if (!isSame) throw new NonpaymentInputError('原退款记录已变化，请重新查询');
      return { path: `/refunds/${targetId}/owner-decision`, body: merchantRefundDecision(input, fresh) };
    }
    await writeOnce(context, { action: 'refund_decision', targetId, signal, prepare });
  }

  async function issue(
    entry: MerchantInvoiceRow,
    ticket: ManualTicket,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    if (entry.kind === 'invoice')
      throw new NonpaymentInputError('普通发票请使用三阶段原请求办理，不能走旧提交路径');
    if (!confirmed) throw new NonpaymentInputError('请先核对并确认票据开具信息');
    async function prepare() {
      const fresh = await readAgain(context, entry, signal);
      if (
        !isStillOpen(fresh, entry) ||
        fresh.amountMinor !== entry.amountMinor ||
        fresh.netMinor !== entry.netMinor
      ) {
        throw new NonpaymentInputError('原票据状态或金额已变化，请重新查询');
      }
      return { path: `${base}/${entryPath(fresh)}/issue`, body: merchantManualInvoice(ticket, fresh.kind) };
    }
    await writeOnce(context, {
      action: 'invoice_issue',
      targetId: nativeEntityId(entry.id),
      signal,
      prepare,
    });
  }

  async function rejectInvoice(
    entry: MerchantInvoiceRow,
    typed: string,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    const reason = typed.trim();
    if (!confirmed || reason === '' || reason.length > 1000) {
      throw new NonpaymentInputError('请填写原因并确认本次拒绝开票操作');
    }
    async function prepare() {
      const fresh = await readAgain(context, entry, signal);
      if (!isStillOpen(fresh, entry)) throw new NonpaymentInputError('原票据状态已变化，请重新查询');
      return { path: `${base}/${entryPath(fresh)}/reject`, body: { reason } };
    }
    await writeOnce(context, {
      action: 'invoice_reject',
      targetId: nativeEntityId(entry.id),
      signal,
      prepare,
    });
  }

  async function requestServiceFeeInvoice(
    feeId: string,
    typed: FeeInvoicePurchaser,
    confirmed: boolean,
    signal?: AbortSignal,
  ) {
    if (!confirmed) throw new NonpaymentInputError('请先确认平台服务费开票资料');
    const body = trimmedPurchaser.require(
      {
        purchaserName: typed.purchaserName.trim(),
        purchaserTaxNo: typed.purchaserTaxNo.trim(),
        deliveryEmail: typed.deliveryEmail.trim() || undefined,
      },
      refusal('请核对购买方名称、纳税人识别号和邮箱'),
    );
    const targetId = nativeEntityId(feeId);
    async function prepare() {
      const fees = wholeList(await send(`${base}/platform-fees`, { signal }), '原服务费记录无法核对');
      const fee = fees.map(merchantRecord).find(({ id }) => id === targetId);
      if (fee?.currency !== 'CNY' || merchantMinor(fee.netFeeMinor) === 0) {
        throw new NonpaymentInputError('原服务费当前没有可申请开票的金额');
      }
      const invoice = is.record({
        id: isUuidText,
        invoiceType: is.equal('platform_service_fee'),
        merchantProfileId: is.equal(nativeEntityId(fee.merchantProfileId)),
        netAmountMinor: is.equal(fee.netFeeMinor),
      });
      const accepts = (reply: unknown) => invoice.read(reply) !== null;
      return { path: `/invoices/platform-fees/${targetId}`, body, accepts };
    }
    await writeOnce(context, { action: 'platform_fee_invoice', targetId, signal, prepare });
  }

  return { decideRefund, issue, rejectInvoice, requestServiceFeeInvoice };
}
