/*
 * Checks a server answer against the request it belongs to and reduces it to an outcome. An
 * unsettled answer has to echo the identity and claim nothing, and it yields no receipt. A final
 * answer goes through its receipt first, and the live result is then held to what that receipt
 * says. A mismatch throws protocolError, so a caller that gets an outcome can tie it to its own
 * request.
 */
import { isDateTime } from '../../../core/dateTime';
import { isOneOf, isRecord } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isCredentialHeader } from '../../storageGrant';
import {
  isSameCanonical,
  type ManualInvoiceRequest,
  manualObjectKey,
  manualRecord,
  manualUuid,
  normalizeManualIdentity,
  protocolError,
  protocolText,
} from './manualInvoiceRequest';

/** None of these proves anything: the same request stays the only one of its stage. */
export const UNSETTLED = ['pending', 'unknown', 'not_found'] as const;

const nothing = is.equal(null);
/** A UUID in lower case; any will do while none is known. */
const uuidLike = (known: string | null) =>
  is.readBy(manualUuid).where((id) => known === null || id === known);
/**
 * The echo is normalized before the comparison, so ids in upper case still match.
 */
const identityOf = ({ identity }: ManualInvoiceRequest) =>
  is.readBy(normalizeManualIdentity).where((echo) => isSameCanonical(echo, identity));

/**
 * Both flags must be true, because a rejection makes room for a new request of the stage. One that
 * leaves open whether the request was applied is refused.
 */
const rejectionShape = is.record({
  code: protocolText(1, 128),
  provesNotApplied: is.equal(true),
  mayStartNewIntent: is.equal(true),
});

/**
 * A file request is answered with the hash and size it announced, the other two stages with the
 * state of the invoice.
 */
function resultOf({ identity, payload }: ManualInvoiceRequest, operationId: string) {
  if ('sha256' in payload) {
    return is.record({
      documentOperationId: uuidLike(operationId),
      sha256: is.equal(payload.sha256),
      byteSize: is.equal(payload.byteSize),
    });
  }
  // The generation must not change, but the version may have grown: with 2 expected, 2 and 3 pass
  // and 1 fails. For an issue the number must be the one sent, while for a review it may be
  // another string or null.
  return is.record({
    invoiceId: uuidLike(identity.invoiceId),
    generation: is.equal(payload.expectedGeneration),
    version: is.integer(payload.expectedVersion),
    invoiceNo: is
      .nullable(is.string)
      .where((number) => !('invoiceNo' in payload) || number === payload.invoiceNo),
  });
}

function readReceipt(
  request: ManualInvoiceRequest,
  value: unknown,
  status: unknown,
  expected: string | null,
) {
  // Read before the rest, because the status decides which ending is valid and the operation id is
  // needed to check a file result. The receipt's status must also equal the outer one.
  const head = is
    .record({
      protocolVersion: is.equal(request.protocolVersion),
      operationId: uuidLike(expected),
      identity: identityOf(request),
      requestFingerprint: is.equal(request.requestFingerprint),
      merchantProfileId: is.equal(request.merchantProfileId),
      expectedGeneration: is.equal(request.payload.expectedGeneration),
      expectedVersion: is.equal(request.payload.expectedVersion),
      status: is.oneOf(['completed', 'rejected']).where((own) => own === status),
      completedAt: isDateTime,
    })
    .require(value, protocolError);
  // Result and rejection exclude each other: a receipt has one of them, and the other must be
  // null.
  const ending =
    head.status === 'rejected'
      ? is.record({ result: nothing, rejection: rejectionShape })
      : is.record({ result: resultOf(request, head.operationId), rejection: nothing });
  return { ...head, ...ending.require(value, protocolError) };
}

/** The server's final word on one request. */
export type ManualInvoiceReceipt = ReturnType<typeof readReceipt>;

/**
 * A line break in a name or value would end the header early, so such headers are refused, as are
 * names that carry credentials.
 */
const isHarmlessHeaders = (headers: unknown): headers is Record<string, string> =>
  isRecord(headers) &&
  Object.entries(headers).every(
    ([name, value]) => typeof value === 'string' && !/[\r\n]/.test(name + value) && !isCredentialHeader(name),
  );

/**
 * Reference and upload may each be null. If there is an upload, its object key must equal the one
 * computed from the request and the operation.
 */
const liveFileOf = (request: ManualInvoiceRequest, operationId: string) =>
  is.record({
    documentOperationId: uuidLike(operationId),
    reference: is.nullable(is.text(0, 2000)),
    upload: is.nullable(
      is.record({
        method: is.equal('PUT'),
        uploadUrl: is.string,
        objectKey: is.equal(manualObjectKey(request, operationId)),
        headers: isHarmlessHeaders,
        expiresAt: isDateTime,
      }),
    ),
  });

type LiveInvoice = { id: string; generation: number; version: number; invoiceNo: string | null };

/** What an answer has beside its receipt, and what may differ from one answer to the next. */
function readLiveResult(
  request: ManualInvoiceRequest,
  { result, operationId }: ManualInvoiceReceipt,
  live: unknown,
) {
  // A rejection has no live part, and a receipt read back from the journal comes with null here.
  if (result === null || live === null) return null;
  if ('sha256' in result) return liveFileOf(request, operationId).require(live, protocolError);
  // The live invoice must agree exactly with the receipt, version included. The seller is checked
  // as well and then left out of what is returned.
  const { merchantProfileId: _seller, ...invoice } = is
    .record({
      id: uuidLike(result.invoiceId),
      merchantProfileId: is.equal(request.merchantProfileId),
      generation: is.equal(result.generation),
      version: is.equal(result.version),
      invoiceNo: is.equal(result.invoiceNo),
    })
    .require(live, protocolError);
  return invoice;
}

/**
 * The receipt is null exactly while the status is unsettled. The id can be null even then, until
 * an answer or the caller supplies one.
 */
export interface ManualInvoiceOutcome {
  status: (typeof UNSETTLED)[number] | ManualInvoiceReceipt['status'];
  operationId: string | null;
  receipt: ManualInvoiceReceipt | null;
  result: Checked<typeof liveFileOf> | LiveInvoice | null;
}

/** `expected` is the operation's id, once an earlier answer has named it. */
export function validateManualInvoiceResponse(
  request: ManualInvoiceRequest,
  response: unknown,
  expected: string | null = null,
): ManualInvoiceOutcome {
  const answer = manualRecord(response);
  // Both flags must be false here, so an answer can't be unsettled and still claim that nothing
  // was applied.
  if (isOneOf(UNSETTLED, answer.status)) {
    const { operationId } = is
      .record({
        identity: identityOf(request),
        provesNotApplied: is.equal(false),
        mayStartNewIntent: is.equal(false),
        operationId: is.nullable(uuidLike(expected)),
      })
      .require(answer, protocolError);
    // An answer without an id doesn't erase the one already known.
    return { status: answer.status, operationId: operationId ?? expected, receipt: null, result: null };
  }
  // A status outside both groups fails here, since the receipt accepts just 'completed' and
  // 'rejected'.
  const receipt = readReceipt(request, answer.receipt, answer.status, expected);
  const { status, operationId } = receipt;
  return { status, operationId, receipt, result: readLiveResult(request, receipt, answer.result) };
}
