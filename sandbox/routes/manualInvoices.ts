/*
 * Lets a merchant issue an invoice by hand in stages: an optional review, a grant to upload the
 * PDF, and the issue itself. Each POST goes through stageRoute, which finds or creates a receipt
 * under the request's identity, so a repeated request gets its first outcome instead of being
 * applied twice. settle makes a new receipt, with obstacleTo deciding on rejection and apply
 * making the change. The issue needs the operation id from document-init, because the object key
 * of the PDF is built from it.
 */
import { createHash, randomUUID } from 'node:crypto';

import { refuse, routes, type SandboxRequest } from '../route';
import { addToWorld, type World } from '../world';
import type { Account } from '../world/accounts';
import type { Invoice } from '../world/invoiceRecords';
import { fileReferenceOf, objectKeyOf, waitsForMerchant } from '../world/merchantBooks';
import { merchantProfileIdOf } from '../world/merchants';
import { merchantInvoiceOf } from './merchantInvoices';

type Stage = 'manual-review' | 'document-init' | 'issue';
type StageRequest = SandboxRequest<'id' | 'invoiceId', Account>;
type Receipt = ReturnType<typeof settle>;

declare module '../world' {
  interface World {
    /** The receipts of the stages of invoices that are issued by hand, by the text of their identity. */
    manualReceipts: Map<string, Receipt>;
  }
}

addToWorld('manualReceipts', () => new Map());

const PROTOCOL = 'manual-invoice-v1';

/**
 * The JSON text of this object is the key in manualReceipts, so the order of its fields matters,
 * and both the stages and the lookup build it here. The same request key used for another stage,
 * invoice or account names a different receipt.
 */
const identityOf = ({ account, params }: StageRequest, stage: string, requestKey: unknown) => ({
  actorUserId: account.id,
  communityId: params.id,
  invoiceId: params.invoiceId,
  stage,
  requestKey,
});
type Identity = ReturnType<typeof identityOf>;

/**
 * The operation id is that of the document-init stage. A new init under a new key therefore gets a
 * path of its own, while a repeat of the old one keeps its path.
 */
const objectKeyFor = ({ communityId, invoiceId }: Identity, operationId: unknown) =>
  `tax-invoices/${communityId}/invoice/${invoiceId}/${String(operationId)}.pdf`;

/** A list of names for `JSON.stringify` won't do: the PDF library replaces it by one that ignores their order. */
const inOrder = (record: object) =>
  Object.fromEntries(Object.entries(record).sort(([a], [b]) => (a < b ? -1 : 1)));

/** Worked out without the app's code, so that a fault in either shows. */
function fingerprintOf(identity: Identity, { invoiceFileReference: _, ...payload }: Record<string, unknown>) {
  // The file reference is left out of the payload since answerWith makes it anew with another
  // expiry. A retry that carries a renewed reference still has the same fingerprint.
  const merchantProfileId = merchantProfileIdOf(identity.communityId);
  // These four keys already stand in alphabetical order, so only the records inside need sorting.
  // { b: 1, a: 2 } is hashed as { a: 2, b: 1 }, whichever order the client sent; objects nested
  // deeper keep theirs.
  const whole = {
    identity: inOrder(identity),
    merchantProfileId,
    payload: inOrder(payload),
    protocolVersion: PROTOCOL,
  };
  return createHash('sha256').update(JSON.stringify(whole)).digest('hex');
}

/** The code of the rejection, if there is a reason for one. */
function obstacleTo(stage: string, invoice: Invoice, body: Record<string, unknown>): string | null {
  // The client must have seen the invoice as it is now. If it sends version 3 after the invoice
  // has moved to 4, nothing is applied.
  if (body.expectedGeneration !== invoice.generation || body.expectedVersion !== invoice.version) {
    return 'INVOICE_VERSION_CHANGED';
  }
  // The review can be left out, but not repeated.
  const methods: unknown[] = stage === 'manual-review' ? [null] : [null, 'manual'];
  if (!waitsForMerchant(invoice) || !methods.includes(invoice.issuanceMethod)) return 'INVOICE_NOT_ELIGIBLE';
  // The amount counts at the issue alone, and is compared strictly: the text "1200" doesn't match
  // the number 1200.
  return stage === 'issue' && body.amountMinor !== invoice.amountMinor ? 'INVOICE_AMOUNT_MISMATCH' : null;
}

function apply(
  world: World,
  invoice: Invoice,
  identity: Identity,
  body: Record<string, unknown>,
  operationId: string,
) {
  if (identity.stage === 'document-init') {
    // The version stays, or no grant could ever be renewed.
    return { documentOperationId: operationId, sha256: String(body.sha256), byteSize: Number(body.byteSize) };
  }
  if (identity.stage === 'manual-review') {
    world.invoices.change(invoice, { status: 'reviewing', issuanceMethod: 'manual' });
  } else {
    // Rebuilt from the identity rather than taken from the reference, so a file uploaded for
    // another invoice or another operation doesn't match.
    const objectKey = objectKeyFor(identity, body.documentOperationId);
    if (objectKeyOf(body.invoiceFileReference) !== objectKey)
      throw refuse(422, 'INVOICE_FILE_INVALID', '票据文件不符');
    // Throwing here leaves no receipt behind, unlike a rejection. The same key can thus be sent
    // again once the file has arrived.
    if (world.storage.arrived(objectKey)?.sha256 !== body.invoiceFileHash) {
      throw refuse(425, 'OBJECT_SCAN_PENDING', '文件仍在核验');
    }
    world.invoices.issue(invoice, { issuanceMethod: 'manual', invoiceNo: String(body.invoiceNo), objectKey });
  }
  // Read after the change, so that the receipt tells the state the stage left behind.
  const { id: invoiceId, generation, version, invoiceNo } = invoice;
  return { invoiceId, generation, version, invoiceNo };
}

/**
 * A rejection is kept as a receipt too: the same key and body get the same rejection again, even
 * if the obstacle is gone by then. A new attempt needs a new key, as mayStartNewIntent says.
 */
function settle(world: World, invoice: Invoice, identity: Identity, body: Record<string, unknown>) {
  const operationId = randomUUID();
  const code = obstacleTo(identity.stage, invoice, body);
  return {
    protocolVersion: PROTOCOL,
    operationId,
    identity,
    requestFingerprint: fingerprintOf(identity, body),
    merchantProfileId: merchantProfileIdOf(identity.communityId),
    expectedGeneration: body.expectedGeneration,
    expectedVersion: body.expectedVersion,
    status: code ? 'rejected' : 'completed',
    completedAt: world.timestamp(),
    result: code ? null : apply(world, invoice, identity, body, operationId),
    rejection: code ? { code, provesNotApplied: true, mayStartNewIntent: true } : null,
  };
}

/** The receipt is always the same. Only the grant beside it is new each time. */
function answerWith(world: World, receipt: Receipt) {
  const { status, result, identity, operationId, merchantProfileId } = receipt;
  // Only the result of document-init has a sha256, so this tells that stage from the others. A
  // rejection of any stage has a null result and also leaves here, without a grant.
  if (result?.sha256 === undefined) {
    return { status, receipt, result: result && { ...result, id: identity.invoiceId, merchantProfileId } };
  }
  const { sha256, byteSize } = result;
  // For a document-init receipt, its own operation id is the documentOperationId that the issue
  // sends back, so both arrive at the same path.
  const objectKey = objectKeyFor(identity, operationId);
  const file = { mimeType: 'application/pdf', byteSize, sha256 };
  const upload = world.storage.grant({ objectKey, ...file });
  const reference = fileReferenceOf(objectKey, {
    version: 1,
    communityId: identity.communityId,
    uploaderUserId: identity.actorUserId,
    targetType: 'invoice',
    targetId: identity.invoiceId,
    ...file,
    expiresAt: Date.parse(upload.expiresAt),
  });
  return { status, receipt, result: { documentOperationId: operationId, reference, upload } };
}

const stageRoute = (stage: Stage) => (request: StageRequest, world: World) => {
  const invoice = merchantInvoiceOf(request, world);
  const key = request.headers['idempotency-key'];
  if (!key) throw refuse(400, 'IDEMPOTENCY_KEY_REQUIRED', '缺少幂等键');
  const identity = identityOf(request, stage, key);
  // A stored receipt is taken first, and settle doesn't run at all for a repeated request.
  const receipt =
    world.manualReceipts.get(JSON.stringify(identity)) ?? settle(world, invoice, identity, request.body);
  // A receipt made just now comes from this same body and passes. A stored one fails when, say,
  // the key returns with another invoiceNo; the earlier receipt then stays as it was.
  if (receipt.requestFingerprint !== fingerprintOf(identity, request.body)) {
    throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '幂等键已用于其他内容');
  }
  world.manualReceipts.set(JSON.stringify(identity), receipt);
  return answerWith(world, receipt);
};

/** The three stages in which a merchant issues an invoice by hand. */
export const manualInvoiceRoutes = routes({
  'POST /invoices/communities/{id}/invoices/{invoiceId}/manual-review': stageRoute('manual-review'),
  'POST /invoices/communities/{id}/invoices/{invoiceId}/document/init': stageRoute('document-init'),
  'POST /invoices/communities/{id}/invoices/{invoiceId}/issue': stageRoute('issue'),

  'GET /invoices/communities/{id}/invoices/{invoiceId}/manual-operations/{stage}/{key}'(request, world) {
    // Called for the refusals it may throw; the invoice itself isn't used.
    merchantInvoiceOf(request, world);
    const identity = identityOf(request, request.params.stage, request.params.key);
    const receipt = world.manualReceipts.get(JSON.stringify(identity));
    if (receipt) return answerWith(world, receipt);
    // Having no receipt doesn't prove that the request won't still arrive, so unlike a rejection
    // this doesn't permit a new intent.
    return {
      status: 'not_found',
      identity,
      operationId: null,
      provesNotApplied: false,
      mayStartNewIntent: false,
    };
  },
});
