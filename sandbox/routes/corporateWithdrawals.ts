/*
 * Takes a company's withdrawal from application to invoice review. An application puts a
 * withdrawal at the front of world.corporateWithdrawals. While its state is awaiting_invoice, an
 * upload can be granted for a document, the file must then arrive in world.storage, and only after
 * that is an invoice naming it accepted. Acceptance moves the withdrawal to pending_review and
 * hands it to reviewCorporateInvoice. Routes that name a withdrawal search only what
 * ownWithdrawals gives for the requesting account.
 */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';

import { isUuidV4 } from '../../src/core/ids';
import { isSafeInteger, recordOf } from '../../src/core/json';
import { clampedPageOf, found, oncePerKey, originalOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import {
  type CorporateWithdrawal,
  corporateWithdrawalView,
  documentFacts,
  invoiceContextView,
  invoiceTermsOf,
  moveCorporateWithdrawal,
  newCorporateWithdrawal,
  reviewCorporateInvoice,
} from '../world/corporateWithdrawals';
import { acceptApplication, foundWithdrawal, ownWithdrawals, WITHDRAWAL_TERMS } from './earnings';

type Request = SandboxRequest<'id', Account>;

const withdrawalOf = ({ account, params }: Request, world: World) =>
  foundWithdrawal(ownWithdrawals(world.corporateWithdrawals, account).find(({ id }) => id === params.id));

/**
 * Upload, reauthorization and submission all pass through here, so once an invoice has been
 * submitted and the state has moved on, none of them can replace its file.
 */
function awaitingInvoice(request: Request, world: World): CorporateWithdrawal {
  const withdrawal = withdrawalOf(request, world);
  if (withdrawal.state !== 'awaiting_invoice')
    throw refuse(409, 'WITHDRAWAL_STATE_CHANGED', '本单已不在发票提交阶段');
  return withdrawal;
}

/**
 * grantUpload fills this map, so a document id that was never granted is refused here.
 */
const uploadOf = ({ uploads }: CorporateWithdrawal, documentId: string) =>
  found(uploads.get(documentId), 'DOCUMENT_NOT_FOUND', '材料不存在');

/**
 * Asks the storage and not the uploads map, because an entry there exists from the moment of the
 * grant and doesn't show that the file was sent.
 */
const hasArrived = ({ storage }: World, withdrawal: CorporateWithdrawal, documentId: string) =>
  storage.arrived(documentFacts(withdrawal, documentId).objectKey) !== null;

/**
 * May run repeatedly for one document until its file arrives. Each run replaces the recorded size
 * and expiry; after arrival the stored object stays as it is and the answer is 409.
 */
function grantUpload(world: World, withdrawal: CorporateWithdrawal, documentId: string, byteSize: number) {
  if (hasArrived(world, withdrawal, documentId))
    throw refuse(409, 'DOCUMENT_ALREADY_UPLOADED', '原对象已存在');
  const upload = world.storage.grant({ ...documentFacts(withdrawal, documentId), byteSize });
  withdrawal.uploads.set(documentId, { byteSize, uploadExpiresAt: upload.expiresAt });
  return { documentId, upload };
}

/** How companies withdraw: by bank transfer, against an invoice. */
export const corporateWithdrawalRoutes = routes({
  'GET /me/corporate-withdrawals/capabilities': () => ({
    ...WITHDRAWAL_TERMS,
    payoutMethod: 'manual_corporate_bank',
    personalTaxWithholding: false,
    invoiceBeforePayout: true,
  }),

  'GET /me/corporate-withdrawals': ({ account }, world) =>
    ownWithdrawals(world.corporateWithdrawals, account).map(corporateWithdrawalView),

  'GET /me/corporate-withdrawals/page': (request, world) =>
    clampedPageOf(
      request,
      ownWithdrawals(world.corporateWithdrawals, request.account),
      corporateWithdrawalView,
    ),

  'GET /me/corporate-withdrawals/{id}': (request, world) =>
    corporateWithdrawalView(withdrawalOf(request, world)),

  'GET /me/corporate-withdrawals/{id}/invoice-context': (request, world) =>
    invoiceContextView(withdrawalOf(request, world)),

  'POST /me/corporate-withdrawals': (request, world) =>
    corporateWithdrawalView(
      oncePerKey(request, world, () => {
        // Accepting the application and listing the withdrawal share one callback, so a repeat
        // that oncePerKey answers with the earlier result does neither a second time.
        const { withdrawal, payee } = acceptApplication(request, world, 'company');
        const made = newCorporateWithdrawal(withdrawal, payee);
        world.corporateWithdrawals.unshift(made);
        return made;
      }),
    ),

  'POST /me/corporate-withdrawals/query-original': (request, world) =>
    corporateWithdrawalView(
      foundWithdrawal(originalOf<CorporateWithdrawal>(request, world, 'POST /me/corporate-withdrawals')),
    ),

  'POST /me/corporate-withdrawals/{id}/invoice/upload': (request, world) => {
    // The iOS presentation leaves the document's id to the server.
    const { uploadAttemptId = randomUUID(), byteSize } = request.body;
    // The size must lie between 5 bytes and 20 MiB, which is 20,971,520 bytes. The random id
    // replaces only a missing one: a null is kept and has to pass the UUID check.
    if (!isUuidV4(uploadAttemptId) || !isSafeInteger(byteSize, 5, 20 * 1024 * 1024)) {
      throw refuse(400, 'VALIDATION_ERROR', '上传参数无效');
    }
    return grantUpload(world, awaitingInvoice(request, world), uploadAttemptId, byteSize);
  },

  'POST /me/corporate-withdrawals/{id}/invoice/upload/query-original': (request, world) => {
    // Takes a withdrawal in any state, so a client can still ask about its upload after the
    // invoice was submitted.
    const withdrawal = withdrawalOf(request, world);
    const documentId = String(request.body.uploadAttemptId);
    // Submission sets invoiceDocumentId only after the file has arrived, which is why verified can
    // follow this flag. The storage isn't asked here, hence the fixed uploadPresence.
    const linkedToInvoice = withdrawal.invoiceDocumentId === documentId;
    return {
      documentId,
      ...uploadOf(withdrawal, documentId),
      linkedToInvoice,
      verified: linkedToInvoice,
      uploadPresence: 'not_checked',
      withdrawalState: withdrawal.state,
    };
  },

  'POST /me/corporate-withdrawals/{id}/invoice/upload/{documentId}/reauthorize': (request, world) => {
    // The size comes from the earlier grant and not from the request, so a renewed authorization
    // covers the same number of bytes.
    const withdrawal = awaitingInvoice(request, world);
    const { documentId } = request.params;
    return grantUpload(world, withdrawal, documentId, uploadOf(withdrawal, documentId).byteSize);
  },

  'POST /me/corporate-withdrawals/{id}/invoice': (request, world) => {
    const withdrawal = awaitingInvoice(request, world);
    const invoiceDocumentId = String(request.body.documentId);
    if (!hasArrived(world, withdrawal, invoiceDocumentId))
      throw refuse(409, 'DOCUMENT_NOT_UPLOADED', '发票文件尚未上传');
    // Only the number and code are the client's to choose. Everything else in the invoice must
    // equal the withdrawal's terms exactly, so an extra or a missing field is refused just like a
    // wrong value.
    const { number, code, ...terms } = recordOf(request.body.invoice);
    if (
      typeof number !== 'string' ||
      typeof code !== 'string' ||
      !isDeepStrictEqual(terms, invoiceTermsOf(withdrawal))
    ) {
      throw refuse(400, 'VALIDATION_ERROR', '发票信息与本单不一致');
    }
    moveCorporateWithdrawal(withdrawal, {
      state: 'pending_review',
      invoiceDocumentId,
      invoice: { number, code },
    });
    // The view is built after this call, so the answer shows whatever the review has changed by
    // then.
    reviewCorporateInvoice(world, withdrawal);
    return corporateWithdrawalView(withdrawal);
  },

  'GET /me/corporate-withdrawals/{id}/documents/{documentId}': (request, world) => {
    const withdrawal = withdrawalOf(request, world);
    const { objectKey } = documentFacts(withdrawal, request.params.documentId);
    // Comes before the link is made, so that no download address is handed out for an object that
    // hasn't arrived.
    found(world.storage.arrived(objectKey), 'DOCUMENT_NOT_FOUND', '材料不存在');
    const { url, expiresAt } = world.storage.link(objectKey);
    return { downloadUrl: url, expiresAt };
  },
});
