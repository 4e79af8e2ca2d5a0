/*
 * Turns server replies into a checked invoice of one account and one order, or into null when the
 * order has none. Both readers, for a single order and for the member's whole list, end in
 * readConsumerInvoice, so an invoice meets the same shape whichever way it came. matchesDraft then
 * compares such an invoice with what the member asked for.
 */
import { nativeEntityId } from '../../../core/ids';
import { isRecord } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import {
  consumerInvoiceBody,
  type ConsumerInvoiceDraft,
  invoiceKind,
  titleType,
} from './consumerInvoiceDraft';

export const CONSUMER_INVOICE_STATUS = {
  requested: '申请已记录',
  reviewing: '处理中',
  issued: '已开具',
  rejected: '被驳回',
  cancelled: '已取消',
  red_adjustment_pending: '红冲处理中',
  partially_red_adjusted: '已部分红冲',
  red_adjusted: '已红冲',
};

interface Owner {
  accountId: string;
  orderId: string;
}

/**
 * The shape is built for each owner because the account and order ids are part of it: an otherwise
 * sound invoice of another order fails like a malformed one.
 */
const invoiceOf = ({ accountId, orderId }: Owner) =>
  is.record({
    applicantUserId: is.equal(accountId),
    orderId: is.equal(orderId),
    invoiceType: is.equal('consumer_sale'),
    invoiceKind,
    titleType,
    purchaserName: is.string,
    issuerName: is.string,
    invoiceRequestNo: is.text(1, Infinity),
    status: is.keyOf(CONSUMER_INVOICE_STATUS),
    netAmountMinor: is.integer(0),
    id: is.readBy(nativeEntityId),
  });
export type ConsumerInvoice = Checked<typeof invoiceOf>;

export const readConsumerInvoice = (reply: unknown, owner: Owner): ConsumerInvoice =>
  invoiceOf(owner).require(reply, refusal('发票回执与当前订单不匹配，请核对原申请'));

/** The answer to the question for one order's invoice. */
export function readOrderInvoice(reply: unknown, owner: Owner): ConsumerInvoice | null {
  // A reply without the invoice key is an error, not an answer of "none"; only an explicit null
  // means that. Otherwise a malformed reply could pass for an order still free to be invoiced.
  if (!isRecord(reply) || !Object.hasOwn(reply, 'invoice')) {
    throw new NonpaymentInputError('原订单发票结果无法核对，原申请已保留');
  }
  return reply.invoice === null ? null : readConsumerInvoice(reply.invoice, owner);
}

/** The order's invoice among all of the member's. */
export function findOrderInvoice(reply: unknown, owner: Owner): ConsumerInvoice | null {
  if (!Array.isArray(reply)) throw new NonpaymentInputError('发票列表暂时无法核对');
  const own = reply.filter(isRecord).filter(({ applicantUserId }) => applicantUserId === owner.accountId);
  // One entry that isn't a record or belongs to another account spoils the whole list, rather than
  // being skipped.
  if (own.length !== reply.length) throw new NonpaymentInputError('发票列表与当前账号不匹配');
  // Ids are lowercased first, so two spellings of one id that differ only in case count as a
  // repeat.
  const ids = new Set(own.map(({ id }) => nativeEntityId(id).toLowerCase()));
  const found = own.filter(
    ({ orderId, invoiceType }) => orderId === owner.orderId && invoiceType === 'consumer_sale',
  );
  if (ids.size !== own.length || found.length > 1)
    throw new NonpaymentInputError('订单发票记录重复，请联系平台客服');
  return found.length === 0 ? null : readConsumerInvoice(found[0], owner);
}

/**
 * Compares the kind, title type and name only. The draft goes through consumerInvoiceBody first,
 * so a typed '林小满 ' matches '林小满' and a missing kind equals 'ordinary'; an invalid draft throws
 * instead of giving false.
 */
export function matchesDraft(invoice: ConsumerInvoice, draft: ConsumerInvoiceDraft): boolean {
  const body = consumerInvoiceBody(draft);
  return (
    (invoice.invoiceKind ?? 'ordinary') === (body.invoiceKind ?? 'ordinary') &&
    invoice.titleType === body.titleType &&
    invoice.purchaserName === body.purchaserName
  );
}
