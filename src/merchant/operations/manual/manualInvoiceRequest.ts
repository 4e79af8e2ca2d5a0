/*
 * Defines what a manual invoice request looks like and builds one from unchecked input. Scope,
 * identity and payload are first normalized, then their canonical text is hashed, and the hash is
 * attached as the fingerprint. Equal requests therefore get equal fingerprints, which is what lets
 * the journal and the response validator recognize a request by building or comparing it again.
 * Malformed input ends in the shared protocolError, and the paths and the object key are derived
 * from the finished request.
 */
import { fault } from '../../../core/ensure';
import { isUuidText } from '../../../core/ids';
import { canonicalJson, textDigest } from '../../../core/journal/fingerprints';
import { isKeyOf, isRecord, type JsonRecord } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isBareHttps, parseUrl } from '../../../core/url';

/**
 * 20 MiB, which is 20,971,520 bytes.
 */
export const MAX_PDF_BYTES = 20 * 1024 * 1024;

/** In the order in which an invoice goes through them. */
export const MANUAL_STAGES = ['manual-review', 'document-init', 'issue'] as const;
export type ManualStage = (typeof MANUAL_STAGES)[number];

/** A plain error on purpose: each screen says what it means for its own step. */
export const protocolError = fault('原手工开票记录无法核实，请保留原记录并重新查询');

/**
 * Returning `never` lets it stand as a branch of a conditional expression without widening the
 * type.
 */
export function manualInvoiceError(): never {
  throw protocolError();
}

export const manualRecord = (value: unknown): JsonRecord => (isRecord(value) ? value : manualInvoiceError());

/**
 * Lower-casing makes two spellings of one UUID compare equal and hash alike.
 */
export const manualUuid = (value: unknown): string =>
  isUuidText(value) ? value.toLowerCase() : manualInvoiceError();

/**
 * Takes 64 hex digits in either case and gives them in lower case. The output of the hash function
 * itself passes through here too.
 */
export const manualFileHash = (value: unknown): string =>
  is
    .matching(/^[a-f0-9]{64}$/i)
    .require(value, protocolError)
    .toLowerCase();

export const manualCanonical = (value: unknown): string => canonicalJson(value, protocolError);
/**
 * Compares the same canonical text that the fingerprint is made from.
 */
export const isSameCanonical = (a: unknown, b: unknown): boolean => manualCanonical(a) === manualCanonical(b);

export type ManualDigest = (text: string) => string | Promise<string>;
export const manualInvoiceHash: ManualDigest = async (text) => textDigest(text);

/** A text without control characters, trimmed before it's measured. */
export const protocolText = (min: number, max: number) =>
  is.readBy((value) => {
    // Checked before trimming, so a tab or line break is refused even at the ends, where trim
    // would have hidden it.
    const text = is.matching(/^[ -~\u0080-\uffff]*$/).require(value, protocolError);
    return is.text(min, max).require(text.trim(), protocolError);
  });

function apiScopeOf(value: unknown): string {
  const url = typeof value === 'string' && isBareHttps(value) ? parseUrl(value) : null;
  return url?.search === '' ? url.href.replace(/\/$/, '') : manualInvoiceError();
}

const uuid = is.readBy(manualUuid);
const digest = is.readBy(manualFileHash);

const scopeShape = is.record({
  apiScope: is.readBy(apiScopeOf),
  actorUserId: uuid,
  communityId: uuid,
  merchantProfileId: uuid,
  invoiceId: uuid,
});

const identityShape = is.record({
  actorUserId: uuid,
  communityId: uuid,
  invoiceId: uuid,
  stage: is.oneOf(MANUAL_STAGES),
  requestKey: uuid,
});

/**
 * The state of the invoice that a request was built for. A receipt has to repeat both numbers.
 */
const expected = { expectedGeneration: is.integer(1), expectedVersion: is.integer(1) };

/**
 * Other code tells the stages apart by their fields: 'sha256' marks document-init and 'invoiceNo'
 * marks issue. Adding either name to another stage would send it down the wrong branch. An
 * invoiceCode may be empty, whereas an invoiceNo needs at least one character.
 */
const PAYLOADS = {
  'manual-review': is.record({ ...expected, reason: protocolText(2, 500) }),
  'document-init': is.record({
    ...expected,
    fileName: protocolText(1, 180),
    mimeType: is.equal('application/pdf'),
    byteSize: is.integer(1, MAX_PDF_BYTES),
    sha256: digest,
  }),
  issue: is.record({
    ...expected,
    documentOperationId: uuid,
    amountMinor: is.integer(1),
    issuedOn: is.matching(/^\d{4}-\d{2}-\d{2}$/),
    invoiceCode: protocolText(0, 64),
    invoiceNo: protocolText(1, 64),
    invoiceFileHash: digest,
  }),
};

export type ManualInvoiceScope = Checked<typeof scopeShape>;
export type ManualInvoiceIdentity = Checked<typeof identityShape>;
export type ManualInvoicePayload = Checked<(typeof PAYLOADS)[ManualStage]>;

export interface ManualInvoiceRequest {
  protocolVersion: 'manual-invoice-v1';
  identity: ManualInvoiceIdentity;
  merchantProfileId: string;
  payload: ManualInvoicePayload;
  /** It's never sent: the server works it out too, and its receipt must carry the same. */
  requestFingerprint: string;
}

export const normalizeManualScope = (input: unknown) => scopeShape.require(input, protocolError);
export const normalizeManualIdentity = (input: unknown) => identityShape.require(input, protocolError);
export const normalizeManualPayload = (stage: unknown, input: unknown): ManualInvoicePayload =>
  isKeyOf(PAYLOADS, stage) ? PAYLOADS[stage].require(input, protocolError) : manualInvoiceError();

export async function createManualInvoiceRequest(
  scopeInput: unknown,
  stage: unknown,
  payloadInput: unknown,
  requestKey: unknown,
  hash: ManualDigest = manualInvoiceHash,
): Promise<ManualInvoiceRequest> {
  // Normalizing comes before hashing, or the fingerprint would depend on letter case and stray
  // spaces.
  const scope = normalizeManualScope(scopeInput);
  // Exactly these fields are hashed. Adding or renaming one changes the fingerprints, and requests
  // already stored in a journal would no longer match their rebuilt form.
  const request = {
    protocolVersion: 'manual-invoice-v1',
    identity: normalizeManualIdentity({ ...scope, stage, requestKey }),
    merchantProfileId: scope.merchantProfileId,
    payload: normalizeManualPayload(stage, payloadInput),
  } as const;
  // The hash covers the request without the fingerprint, which couldn't contain itself.
  return { ...request, requestFingerprint: manualFileHash(await hash(manualCanonical(request))) };
}

/** Where a request is sent, or where the server is asked what became of it. */
export function manualInvoicePath({ identity }: ManualInvoiceRequest, lookup = false): string {
  const { communityId, invoiceId, stage, requestKey } = identity;
  const invoice = `/invoices/communities/${communityId}/invoices/${invoiceId}`;
  // The key is part of the lookup path, so the question concerns this one request and not the
  // stage in general.
  if (lookup) return `${invoice}/manual-operations/${stage}/${requestKey}`;
  return `${invoice}/${stage === 'document-init' ? 'document/init' : stage}`;
}

/** The object that an invoice's PDF is uploaded to. */
export const manualObjectKey = ({ identity }: ManualInvoiceRequest, operationId: string | null) =>
  `tax-invoices/${identity.communityId}/invoice/${identity.invoiceId}/${operationId}.pdf`;
