/*
 * Takes a member's invoice requests, shows invoices and hands out links to their documents. A
 * request is checked against the order, stored, and then announced through invoiceRequested.
 * Loading the module subscribes two listeners: one queues the verdict on a platform invoice, the
 * other keeps invoices in step with refunds. Downloads go through readableInvoice, so the right to
 * read is settled before any link is made.
 */
import { clampedPageOf, found, textOf } from '../answers';
import { ofdLink, pdfLink, providerAddress } from '../documents/invoiceFiles';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';
import type { Invoice } from '../world/invoiceRecords';
import { invoiceRequested } from '../world/invoices';
import { adjustmentView, invoiceView } from '../world/merchantBooks';
import { refundChanged } from '../world/refunds';
import { ordersOf } from '../world/orders';

const NOT_READY = { available: false, downloadUrl: null, expiresAt: null };

const stored = ({ url, expiresAt }: { url: string; expiresAt: string }) => ({
  available: true,
  downloadUrl: url,
  expiresAt,
});

/**
 * The provider's address is added only to an invoice that has a document and was issued through
 * the service provider. Otherwise false is spread, which adds nothing.
 */
function buyerView(world: World, invoice: Invoice) {
  const isWithProvider = invoice.hasDocument && invoice.issuanceMethod === 'wechat_service_provider';
  return {
    ...invoiceView(invoice),
    ...(isWithProvider && { invoiceFileReference: providerAddress(world, invoice) }),
  };
}

const invoicesOf = (world: World, { id }: Account) =>
  world.invoices.all
    .filter(({ applicantUserId }) => applicantUserId === id)
    .map((one) => buyerView(world, one));

function orderOf(world: World, account: Account, id: string) {
  return found(
    ordersOf(world, account).find((order) => order.id === id),
    'ORDER_NOT_FOUND',
    '订单不存在',
  );
}

/** An invoice's documents are for who asked for it, and for who keeps its community's books. */
function readableInvoice(world: World, account: Account, id: string): Invoice {
  const invoice = found(world.invoices.byId(id), 'INVOICE_NOT_FOUND', '发票不存在');
  const community = world.communities.byId(invoice.communityId ?? '');
  // Stays falsy without a community or a membership, which leaves only the applicant able to read.
  const keepsBooks =
    community && membershipOf(community, account.id)?.capabilities.includes('finance.manage');
  if (invoice.applicantUserId !== account.id && !keepsBooks)
    throw refuse(403, 'FORBIDDEN', '无权查看这张发票');
  return invoice;
}

invoiceRequested.on((invoice, { later, invoices }) => {
  // A merchant's invoice is not decided here; only the platform's own are queued for a verdict.
  if (invoice.issuerType !== 'platform') return;
  later.add('platform invoice', (verdict) => {
    // The verdict comes later, and a full refund may have cancelled the invoice by then. It must
    // not be issued or rejected after that.
    if (invoice.status !== 'requested') return;
    if (verdict === 'approved') invoices.issue(invoice);
    else invoices.reject(invoice);
  });
});

refundChanged.on(({ status, order, refundedMinor }, { later, invoices }) => {
  // Only a refund that succeeded touches an invoice; other changes of state end here.
  const invoice = status === 'succeeded' ? invoices.ofOrder(order.id) : null;
  if (!invoice) return;
  // Without a number the invoice can still be changed in place. One of 10000 with 3000 refunded
  // goes down to 7000, and refunding those 7000 as well brings it to 0 and cancels it.
  if (!invoice.invoiceNo) {
    const amountMinor = invoice.amountMinor - refundedMinor;
    const ended = amountMinor === 0 && ({ status: 'cancelled', lifecycleStatus: 'REJECTED' } as const);
    return invoices.change(invoice, { amountMinor, netAmountMinor: amountMinor, ...ended });
  }
  // An invoice with a number keeps its amount, and the refund is recorded as an adjustment beside
  // it. Only the platform's adjustments are queued here for issuing.
  const adjustment = invoices.adjust(invoice, refundedMinor);
  if (invoice.issuerType === 'platform')
    later.add('red invoice', () => invoices.issueAdjustment(invoice, adjustment));
});

/** A member's own invoices and their documents. */
export const invoiceRoutes = routes({
  'GET /invoices/me': ({ account }, world) => invoicesOf(world, account),

  'GET /invoices/me/page': (request, world) => clampedPageOf(request, invoicesOf(world, request.account)),

  'GET /invoices/me/adjustments': ({ account }, { invoices }) =>
    invoices.adjustments
      .filter(({ invoiceId }) => invoices.byId(invoiceId)?.applicantUserId === account.id)
      .map(adjustmentView),

  'GET /invoices/orders/{id}': ({ account, params }, world) => ({
    invoice: world.invoices.ofOrder(orderOf(world, account, params.id).id),
  }),

  'POST /invoices/orders/{id}': ({ account, params, body }, world) => {
    // Looked up among the account's own orders, so nobody can ask for an invoice on another
    // member's order.
    const order = orderOf(world, account, params.id);
    const purchaserName = textOf(body.purchaserName);
    if (!purchaserName) throw refuse(422, 'VALIDATION_ERROR', '请填写发票抬头');
    // A partly refunded order still qualifies, for what is left of it.
    const isPaid = order.medium === 'rmb' && ['paid', 'partially_refunded'].includes(order.status);
    if (!isPaid) throw refuse(409, 'INVOICE_NOT_ELIGIBLE', '订单不能开票');
    // One order has one invoice; asking again is refused and doesn't return the first.
    if (world.invoices.ofOrder(order.id)) throw refuse(409, 'INVOICE_EXISTS', '订单已申请发票');
    const isMerchant = order.payee.type === 'merchant';
    // The amount is what remains after refunds, not the order's price. Any kind or title type that
    // isn't recognised falls back to ordinary and individual. Only a merchant's invoice carries
    // the community, which is what lets its bookkeepers read it.
    const invoice = world.invoices.add({
      applicantUserId: account.id,
      orderId: order.id,
      communityId: isMerchant ? order.communityId : null,
      issuerType: isMerchant ? 'community_merchant' : 'platform',
      issuerName: order.payee.displayName,
      itemName: order.subjectTitle,
      amountMinor: world.refunds.remainingOf(order),
      invoiceKind: body.invoiceKind === 'special' ? 'special' : 'ordinary',
      titleType: body.titleType === 'organization' ? 'organization' : 'individual',
      purchaserName,
      purchaserTaxNo: textOf(body.purchaserTaxNo) ?? undefined,
    });
    // Emitted after the invoice is stored, so listeners can already find it.
    invoiceRequested.emit(invoice, world);
    return invoiceView(invoice);
  },

  'GET /invoices/documents/invoices/{id}/download': ({ account, params }, world) => {
    const invoice = readableInvoice(world, account, params.id);
    return invoice.hasDocument ? stored(pdfLink(world, invoice)) : NOT_READY;
  },

  'GET /invoices/documents/invoice-adjustments/{id}/download': ({ account, params }, world) => {
    const known = world.invoices.adjustments.find(({ id }) => id === params.id);
    const adjustment = found(known, 'ADJUSTMENT_NOT_FOUND', '冲减记录不存在');
    // An adjustment has no readers of its own: whoever may read its invoice may read it.
    const invoice = readableInvoice(world, account, adjustment.invoiceId);
    return adjustment.status === 'issued' ? stored(pdfLink(world, invoice, adjustment)) : NOT_READY;
  },

  'GET /invoice-management/invoices/{id}/download': ({ account, params }, world) => {
    const invoice = readableInvoice(world, account, params.id);
    // Counted before the number is checked, so a request answered with null links counts too.
    invoice.providerDownloads += 1;
    if (!invoice.invoiceNo) return { pdfUrl: null, ofdUrl: null, expiresAt: world.timestamp() };
    const { url, expiresAt } = pdfLink(world, invoice);
    return { pdfUrl: url, ofdUrl: ofdLink(world, invoice).url, expiresAt };
  },
});
