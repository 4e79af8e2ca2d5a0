import { queued } from '../../../core/journal/exclusive';
import { createJournalRecord } from '../../../core/journal/journalRecord';
import { securePostDraftStorage, type TextStorage } from '../../../core/session/sessionStorage';
import {
  hasSameKey,
  isStanding,
  lastEntry,
  type ManualInvoiceEntry,
  type ManualInvoiceJournal,
  provenRequest,
  readManualInvoiceJournal,
} from './manualInvoiceJournal';
import {
  isSameCanonical,
  MANUAL_STAGES,
  manualCanonical,
  type ManualDigest,
  manualFileHash,
  manualInvoiceError,
  manualInvoiceHash,
  type ManualInvoiceRequest,
  normalizeManualScope,
  protocolError,
} from './manualInvoiceRequest';
import { validateManualInvoiceResponse } from './manualInvoiceResponse';

type Step<T> = (journal: ManualInvoiceJournal, save: () => Promise<void>) => Promise<T>;

const always = () => true;
const placeOf = ({ identity }: ManualInvoiceRequest) => MANUAL_STAGES.indexOf(identity.stage);

function entryOf({ operations }: ManualInvoiceJournal, request: ManualInvoiceRequest): ManualInvoiceEntry {
  const entry = operations.find((one) => hasSameKey(one.request, request));
  return entry && isSameCanonical(entry.request, request) ? entry : manualInvoiceError();
}

/** The journal of one invoice. It keeps each request whole, so that a repeat is the very same request. */
export function createManualInvoiceRecovery(
  scopeInput: unknown,
  storage: TextStorage = securePostDraftStorage,
  hash: ManualDigest = manualInvoiceHash,
) {
  const scope = normalizeManualScope(scopeInput);
  const scopeText = manualCanonical(scope);
  const lock = { space: 'manual invoice journal', key: scopeText };

  async function open(current: () => boolean) {
    const key = `ztv_manual_invoice_v1_${manualFileHash(await hash(scopeText))}`;
    const check = () => {
      if (!current()) throw new Error('本次票据操作已停止，原请求记录保留');
    };
    const record = createJournalRecord({ storage, key, check, unsaved: protocolError });
    const text = await record.read();
    const journal = text === null ? null : await readManualInvoiceJournal(JSON.parse(text), scope, hash);
    check();
    return { record, journal };
  }

  const change = <T>(current: () => boolean, step: Step<T>) =>
    queued(lock, async () => {
      const { record, journal: stored } = await open(current);
      const journal = stored ?? { version: 1, scope, operations: [] };
      return step(journal, async () => {
        await record.write(JSON.stringify(await readManualInvoiceJournal(journal, scope, hash)));
      });
    });

  return {
    scope,

    async read(): Promise<ManualInvoiceJournal | null> {
      await queued(lock, async () => {});
      return (await open(always)).journal;
    },

    prepare: (given: ManualInvoiceRequest, current = always) =>
      change(current, async (journal, save) => {
        const request = await provenRequest(given, scope, hash);
        const { operations } = journal;
        if (operations.some((one) => hasSameKey(one.request, request))) return entryOf(journal, request);
        const skipsAhead = operations.some((one) => !one.receipt && placeOf(one.request) < placeOf(request));
        if (skipsAhead || isStanding(lastEntry(journal, request.identity.stage))) throw protocolError();
        const entry: ManualInvoiceEntry = { request, status: 'prepared', operationId: null, receipt: null };
        operations.push(entry);
        await save();
        return entry;
      }),

    markPending: (request: ManualInvoiceRequest, current = always) =>
      change(current, async (journal, save) => {
        const entry = entryOf(journal, request);
        if (!entry.receipt) entry.status = 'pending';
        await save();
        return entry;
      }),

    /** A stored receipt is final: every later answer must carry the same. */
    resolve: (request: ManualInvoiceRequest, answer: unknown, current = always) =>
      change(current, async (journal, save) => {
        const entry = entryOf(journal, request);
        const outcome = validateManualInvoiceResponse(request, answer, entry.operationId);
        const { status, operationId, receipt } = outcome;
        if (entry.receipt) return isSameCanonical(receipt, entry.receipt) ? outcome : manualInvoiceError();
        Object.assign(entry, { status, operationId, receipt });
        await save();
        return outcome;
      }),
  };
}

export type ManualInvoiceRecovery = ReturnType<typeof createManualInvoiceRecovery>;
