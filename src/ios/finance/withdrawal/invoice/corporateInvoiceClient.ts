/*
 * Talks to the server about the invoice of one corporate withdrawal: it obtains an upload grant,
 * submits the invoice and asks whether a document has arrived. Before a grant or a submission the
 * withdrawal is queried again and must still wait for its invoice, and every reply is checked
 * against the ids that the request was about. The file's bytes aren't sent from here; the caller
 * uses the returned grant for that and passes its document id back for the proof or the
 * submission. A reply that can't be matched throws a sentence that calls the result unconfirmed,
 * because the server may have acted on the request.
 */
import { isAhead } from '../../../../core/dateTime';
import { fault } from '../../../../core/ensure';
import {
  financialRequest,
  type FinancialSession,
  readFinancial,
  verifyAccess,
} from '../../../../core/finance/financialRequest';
import { isUuidText } from '../../../../core/ids';
import { isTextRecord, recordOf } from '../../../../core/json';
import { refusal } from '../../../../core/messages/inputErrors';
import { textOf } from '../../../../core/text';
import { isCredentialHeader } from '../../../../merchant/storageGrant';
import type { PickedDocument } from '../../../../platform/ports';
import { inspectCourseFile, type InspectedCourseFile } from '../../../uploads/inspectCourseFile';
import { privateAddress } from '../../../uploads/privateAddress';
import { checkedWithdrawal, queryWithdrawal, type Withdrawal, withdrawalPrefix } from '../withdrawalClient';
import type { PendingWithdrawal } from '../withdrawalDraftStore';
import { invoiceBytes } from './invoiceDraftStore';
import { type CorporateInvoiceFields, invoiceInput } from './invoiceFields';

export type CorporateInvoicePdf = InspectedCourseFile;
type IsCurrent = () => boolean;

const pathOf = (withdrawalId: string) => `${withdrawalPrefix('corporate')}/${withdrawalId}`;
/**
 * Used when a file is picked and again before a grant is requested, so both steps share one limit.
 */
const requireSize = (byteSize: number) => invoiceBytes.require(byteSize, refusal('企业发票PDF不能超过20MB'));

export async function inspectInvoiceFile(asset: PickedDocument): Promise<CorporateInvoicePdf> {
  // Just the ending of the name is tested here, in either case; the file itself goes to
  // `inspectCourseFile` next.
  if (!/\.pdf$/i.test(asset.name)) throw new Error('请选择企业发票原始PDF文件');
  const pdf = await inspectCourseFile(asset, 'file');
  requireSize(pdf.byteSize);
  return pdf;
}

async function post(
  scope: FinancialSession,
  path: string,
  body: object,
  signal: AbortSignal,
  isCurrent?: IsCurrent,
) {
  await verifyAccess(scope, signal, 'account', isCurrent);
  // No automatic retry: if a reply is lost, the first POST may have taken effect, and a repeat
  // could create a second grant or submission.
  const options = { method: 'POST', body: JSON.stringify(body), signal, retryCount: 0 };
  return financialRequest(scope, path, options, isCurrent);
}

/** A grant that leads to this withdrawal's own document, and sends no credential there. */
export function readInvoiceGrant(reply: unknown, accountId: string, withdrawalId: string) {
  const { documentId, upload } = recordOf(reply);
  const { method, expiresAt, headers, uploadUrl: given } = recordOf(upload);
  const uploadUrl = textOf(given);
  const address = privateAddress(uploadUrl);
  // The path must end in this account, this withdrawal and the document id from the same reply, so
  // a grant for another record can't receive the PDF. An expired grant is refused as well.
  if (
    !isUuidText(documentId) ||
    method !== 'PUT' ||
    !isAhead(expiresAt) ||
    !address?.isTrusted ||
    !address.path.endsWith(
      `/kyc/${accountId}/corporate-withdrawals/${withdrawalId}/invoice/${documentId}.pdf`,
    )
  ) {
    throw unconfirmedGrant();
  }
  // The headers are sent along with the file to the storage address, so one that
  // `isCredentialHeader` recognises voids the whole grant.
  if (!isTextRecord(headers) || Object.keys(headers).some(isCredentialHeader)) {
    throw new Error('票据上传授权未确认，请保留原记录');
  }
  return { documentId, upload: { method, uploadUrl, headers, expiresAt } };
}

const unconfirmedGrant = fault('票据上传授权未确认，请保留原记录，不要重复上传');

export async function initializeInvoiceUpload(
  scope: FinancialSession,
  pending: PendingWithdrawal,
  byteSize: number,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent?: IsCurrent,
) {
  if (!enabled) throw new Error('本版尚未开放票据上传，可先保留本机资料');
  requireSize(byteSize);
  // The state comes from a fresh query, as the page's copy may be older than a change on the
  // server.
  const { id, state } = await queryWithdrawal(scope, 'corporate', pending, signal, isCurrent);
  if (state !== 'awaiting_invoice') throw new Error('原申请当前不允许上传新票据，请重新查询');
  const reply = await post(scope, `${pathOf(id)}/invoice/upload`, { byteSize }, signal, isCurrent);
  // A grant that arrives after the user has stopped isn't returned, though the server may already
  // have made it; hence the sentence about an unconfirmed result.
  if (signal.aborted) throw unconfirmedGrant();
  return readInvoiceGrant(reply, scope.accountId, id);
}

export async function submitCorporateInvoice(
  scope: FinancialSession,
  pending: PendingWithdrawal,
  fields: CorporateInvoiceFields,
  documentId: string,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent?: IsCurrent,
): Promise<Withdrawal> {
  if (!enabled) throw new Error('本版尚未开放票据提交');
  if (!isUuidText(documentId)) throw new Error('原票据编号未确认，请先核对原记录');
  const before = await queryWithdrawal(scope, 'corporate', pending, signal, isCurrent);
  if (before.state !== 'awaiting_invoice') throw new Error('原申请当前不允许提交票据，请重新查询');
  // The amount and buyer are compared with the withdrawal just queried, not with the one that
  // first filled the form.
  const body = { documentId, invoice: invoiceInput(fields, before) };
  const reply = await post(scope, `${pathOf(before.id)}/invoice`, body, signal, isCurrent);
  const after = checkedWithdrawal(reply, 'corporate', scope, pending);
  // Success needs both this document's id and the new state. Anything else throws as unconfirmed,
  // so the caller doesn't take it for a submission that failed.
  if (after.invoiceDocumentId !== documentId || after.state !== 'pending_review') {
    throw new Error('票据提交结果尚未确认，请查询原申请，不要重复提交');
  }
  return after;
}

/** The address is never opened. That the server signs one proves that it holds the document. */
export function readDocumentProof(reply: unknown): true {
  const { downloadUrl, expiresAt } = recordOf(reply);
  if (typeof downloadUrl !== 'string' || !isAhead(expiresAt)) {
    throw new Error('原材料尚未通过核验，请保留记录后重试');
  }
  if (!privateAddress(downloadUrl)?.isTrusted) throw new Error('原材料核验尚未确认，请保留记录后重试');
  return true;
}

export async function verifyInvoiceDocument(
  scope: FinancialSession,
  { withdrawalId }: PendingWithdrawal,
  documentId: string,
  signal: AbortSignal,
  isCurrent?: IsCurrent,
): Promise<true> {
  // Both ids become parts of the path, so each must be a UUID before a request is built.
  if (!isUuidText(withdrawalId) || !isUuidText(documentId))
    throw new Error('原材料编号尚未确认，不能核对材料');
  const path = `${pathOf(withdrawalId)}/documents/${documentId}`;
  return readFinancial(scope, 'account', path, signal, readDocumentProof, isCurrent);
}
