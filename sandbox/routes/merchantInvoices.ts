/*
 * Lets a community's merchant handle invoices and the red-letter adjustments that refunds cause,
 * and lets it request invoices for the platform's service fees. A succeeded refund opens an
 * adjustment through the `refundChanged` listener. The merchant then either rejects it or asks for
 * an upload, stores the file and issues it. Community ids go through `booksOf` with the account
 * before any books are read.
 */
import { randomUUID } from 'node:crypto';

import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { found, listOrPageOf, textOf } from '../answers';
import { idOf } from '../ids';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { invoiceRequested } from '../world/invoices';
import {
  adjustmentsOfCommunity,
  adjustmentView,
  feesOf,
  fileReferenceOf,
  invoicesOfCommunity,
  merchantInvoiceView,
  objectKeyOf,
  waitsForMerchant,
} from '../world/merchantBooks';
import { refundChanged } from '../world/refunds';
import { booksOf } from './finance';

type About<Param extends string> = SandboxRequest<'id' | Param, Account>;

/**
 * Searches only this community's invoices, so the id of another community's invoice is answered as
 * not found.
 */
export function merchantInvoiceOf({ params, account }: About<'invoiceId'>, world: World) {
  const invoices = invoicesOfCommunity(world, booksOf(world, params.id, account));
  return found(
    invoices.find(({ id }) => id === params.invoiceId),
    'INVOICE_NOT_FOUND',
    '发票不存在',
  );
}

/**
 * Only a pending adjustment passes, so each can be issued or rejected once. The folder names both
 * community and adjustment; uploads are placed in it, and issuing accepts no file from elsewhere.
 * The `!` relies on an adjustment's invoice staying in the world.
 */
function openAdjustment({ params, account }: About<'adjustmentId'>, world: World) {
  const all = adjustmentsOfCommunity(world, booksOf(world, params.id, account));
  const adjustment = found(
    all.find(({ id }) => id === params.adjustmentId),
    'ADJUSTMENT_NOT_FOUND',
    '红字调整不存在',
  );
  if (adjustment.status !== 'pending') throw refuse(409, 'ADJUSTMENT_CLOSED', '红字调整已处理');
  const folder = `tax-invoices/${params.id}/adjustment/${adjustment.id}/`;
  return { adjustment, folder, invoice: world.invoices.byId(adjustment.invoiceId)! };
}

function requireReason({ reason }: Record<string, unknown>): void {
  if (!textOf(reason)) throw refuse(422, 'VALIDATION_ERROR', '请填写原因');
}

// Money that goes back after a merchant has issued its invoice calls for a red-letter adjustment.
refundChanged.on(({ status, order, refundedMinor }, { invoices }) => {
  // A refund that hasn't succeeded and an order without an invoice both end at the next line, as
  // does an invoice from another type of issuer.
  const invoice = status === 'succeeded' ? invoices.ofOrder(order.id) : null;
  if (invoice?.issuerType !== 'community_merchant') return;
  // Only an issued invoice needs correcting. The partly adjusted status is let in because one
  // order may be refunded in several parts, each with its own adjustment.
  if (invoice.status === 'issued' || invoice.status === 'partially_red_adjusted') {
    invoices.adjust(invoice, refundedMinor);
  }
});

/** A merchant's invoices and their red-letter adjustments, as far as they are handled by hand in one step. */
export const merchantInvoiceRoutes = routes({
  'GET /invoices/communities/{id}': (request, world) => {
    const invoices = invoicesOfCommunity(world, booksOf(world, request.params.id, request.account));
    return listOrPageOf(request, invoices.map(merchantInvoiceView));
  },

  'GET /invoices/communities/{id}/requests/{invoiceId}': (request, world) =>
    merchantInvoiceView(merchantInvoiceOf(request, world)),

  'GET /invoices/communities/{id}/invoice-adjustments': ({ params, account }, world) =>
    adjustmentsOfCommunity(world, booksOf(world, params.id, account)).map(adjustmentView),

  'POST /invoices/communities/{id}/invoices/{invoiceId}/reject'(request, world) {
    const invoice = merchantInvoiceOf(request, world);
    if (!waitsForMerchant(invoice)) throw refuse(409, 'INVOICE_CLOSED', '开票申请已处理');
    requireReason(request.body);
    world.invoices.reject(invoice);
    return merchantInvoiceView(invoice);
  },

  'POST /invoices/communities/{id}/invoice-adjustments/{adjustmentId}/document/init'(request, world) {
    // The random name gives each upload a place of its own, so a second try doesn't overwrite the
    // first.
    const objectKey = `${openAdjustment(request, world).folder}${randomUUID()}.pdf`;
    const file = { byteSize: Number(request.body.byteSize), sha256: String(request.body.sha256) };
    const upload = world.storage.grant({ objectKey, mimeType: 'application/pdf', ...file });
    return { reference: fileReferenceOf(objectKey), upload };
  },

  'POST /invoices/communities/{id}/invoice-adjustments/{adjustmentId}/issue'(request, world) {
    const { adjustment, invoice, folder } = openAdjustment(request, world);
    const objectKey = objectKeyOf(request.body.redInvoiceFileReference);
    // The prefix is checked before the storage is asked, so a file uploaded for another adjustment
    // counts as absent. The hash sent must then equal that of the stored file.
    const file = objectKey.startsWith(folder) ? world.storage.arrived(objectKey) : null;
    if (!file || file.sha256 !== request.body.redInvoiceFileHash) {
      throw refuse(422, 'INVOICE_FILE_INVALID', '票据文件未上传或已变化');
    }
    adjustment.objectKey = objectKey;
    world.invoices.issueAdjustment(invoice, adjustment);
    return adjustmentView(adjustment);
  },

  'POST /invoices/communities/{id}/invoice-adjustments/{adjustmentId}/reject'(request, world) {
    const { adjustment, invoice } = openAdjustment(request, world);
    requireReason(request.body);
    adjustment.status = 'rejected';
    // The invoice returns to what earlier adjustments made of it: with 300 already adjusted it's
    // `partially_red_adjusted`, with 0 it's plainly `issued`.
    const status = invoice.redAdjustedMinor > 0 ? 'partially_red_adjusted' : 'issued';
    world.invoices.change(invoice, { status, lifecycleStatus: 'DELIVERED' });
    return adjustmentView(adjustment);
  },

  'POST /invoices/platform-fees/{feeId}'({ params, account, body }, world) {
    // The path names only the fee, so it's sought among all merchants first. Its community is then
    // put to `booksOf` with the account; nothing about the fee may be answered before that.
    const fees = world.merchants.all.flatMap(({ communityId }) => feesOf(world, communityId));
    const fee = found(
      fees.find(({ id }) => id === params.feeId),
      'FEE_NOT_FOUND',
      '服务费不存在',
    );
    const communityId = booksOf(world, fee.communityId, account);
    const purchaserName = world.merchants.of(communityId)!.legalName;
    if (body.purchaserName !== purchaserName) throw refuse(422, 'VALIDATION_ERROR', '购买方须与经营主体一致');
    // Deriving the id from the fee ties one invoice to one fee: a second request arrives at the
    // same id, finds the invoice and is refused.
    const id = idOf(`invoice for ${fee.id}`);
    if (world.invoices.byId(id)) throw refuse(409, 'INVOICE_EXISTS', '这笔服务费已申请发票');
    // The amount comes from the recorded fee, not from the request.
    const invoice = world.invoices.add({
      id,
      applicantUserId: account.id,
      communityId,
      invoiceType: 'platform_service_fee',
      issuerName: LEGAL_OPERATOR_NAME,
      itemName: '平台技术服务费',
      titleType: 'organization',
      purchaserName,
      purchaserTaxNo: String(body.purchaserTaxNo),
      amountMinor: fee.netFeeMinor,
    });
    // Emitted after the invoice has been added, so listeners can already find it in the world.
    invoiceRequested.emit(invoice, world);
    return merchantInvoiceView(invoice);
  },
});
