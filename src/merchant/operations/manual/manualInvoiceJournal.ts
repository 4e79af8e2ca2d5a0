import { isOneOf } from '../../../core/json';
import { is } from '../../../core/shape';
import {
  createManualInvoiceRequest,
  isSameCanonical,
  type ManualDigest,
  manualInvoiceError,
  type ManualInvoiceRequest,
  type ManualInvoiceScope,
  manualRecord,
  type ManualStage,
  manualUuid,
  protocolError,
} from './manualInvoiceRequest';
import {
  type ManualInvoiceOutcome,
  type ManualInvoiceReceipt,
  UNSETTLED,
  validateManualInvoiceResponse,
} from './manualInvoiceResponse';

export interface ManualInvoiceEntry {
  request: ManualInvoiceRequest;
  /** A "prepared" request has never been sent. */
  status: 'prepared' | ManualInvoiceOutcome['status'];
  operationId: string | null;
  receipt: ManualInvoiceReceipt | null;
}

/** Every request that one member has built for one invoice, the oldest first. None is ever removed. */
export interface ManualInvoiceJournal {
  version: 1;
  scope: ManualInvoiceScope;
  operations: ManualInvoiceEntry[];
}

const MAX_ENTRIES = 100;

export const lastEntry = (journal: ManualInvoiceJournal | null, stage: ManualStage) =>
  journal?.operations.filter(({ request }) => request.identity.stage === stage).at(-1) ?? null;

/** Only a rejection makes room for another request of a stage. */
export const isStanding = (entry: ManualInvoiceEntry | null): boolean =>
  entry !== null && entry.status !== 'rejected';

export const hasSameKey = ({ identity: a }: ManualInvoiceRequest, { identity: b }: ManualInvoiceRequest) =>
  a.stage === b.stage && a.requestKey === b.requestKey;

/** Builds a request again from its own parts, which proves its form, its owner and its fingerprint. */
export async function provenRequest(value: unknown, scope: ManualInvoiceScope, hash: ManualDigest) {
  const { identity, payload } = manualRecord(value);
  const { stage, requestKey } = manualRecord(identity);
  const request = await createManualInvoiceRequest(scope, stage, payload, requestKey, hash);
  return isSameCanonical(request, value) ? request : manualInvoiceError();
}

async function readEntry(
  value: unknown,
  scope: ManualInvoiceScope,
  hash: ManualDigest,
): Promise<ManualInvoiceEntry> {
  const stored = manualRecord(value);
  const request = await provenRequest(stored.request, scope, hash);
  const knownId = stored.operationId === null ? null : manualUuid(stored.operationId);
  if (stored.receipt === null) {
    const { status } = stored;
    if (status !== 'prepared' && !isOneOf(UNSETTLED, status)) throw protocolError();
    return { request, status, operationId: knownId, receipt: null };
  }
  const answer = { status: stored.status, receipt: stored.receipt, result: null };
  const { status, operationId, receipt } = validateManualInvoiceResponse(request, answer, knownId);
  return { request, status, operationId, receipt };
}

/** Refuses a journal that differs in anything from what would be written for its requests and receipts. */
export async function readManualInvoiceJournal(
  value: unknown,
  scope: ManualInvoiceScope,
  hash: ManualDigest,
) {
  const stored = is
    .list(is.readBy(manualRecord), 0, MAX_ENTRIES)
    .require(manualRecord(value).operations, protocolError);
  const journal: ManualInvoiceJournal = { version: 1, scope, operations: [] };
  for (const one of stored) {
    const entry = await readEntry(one, scope, hash);
    if (journal.operations.some(({ request }) => hasSameKey(request, entry.request))) throw protocolError();
    journal.operations.push(entry);
  }
  return isSameCanonical(journal, value) ? journal : manualInvoiceError();
}
