import { freeEntryId } from '../../core/ids';
import { exclusiveFreeEntry, readFreeEntryWhenIdle } from '../../core/journal/exclusive';
import { androidProductionBusinessEnabled } from '../../core/release/flags';
import { type ClientContext, scopedRequest, uncached } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import type { RegistrationRecoveryPersistence } from '../retention/createAndroidRegistrationRecoveryPersistence';
import type { RegistrationScope } from '../retention/registrationScope';
import { createOlderRecords } from './olderRecords';
import { readRecoveryScope } from './originalRecord';
import { refuseUnless } from './originalRefusal';
import { createOriginalRequests } from './originalRequests';
import { createOriginalStore } from './originalStore';
import { createPriceJournal } from './priceRevisionJournal';
import { createPriceRevisions, type PriceRevision } from './priceRevisions';
import { emptyLookup, type RecoveredRegistration, type RegistrationRequestLookup } from './requestLookup';

export interface ActivityRegistrationRecoveryOptions<Registration> extends ClientContext {
  scope: RegistrationScope;
  enabled?: boolean;
  persistence: RegistrationRecoveryPersistence;
  secureRequestKey?: () => string;
  /** Where the records of the older ways to register lie. It's only read. */
  legacyStorage: TextStorage;
  /** Whether a registration may be sent now. */
  canSubmit: () => boolean;
  readRegistration: (registrationId: string) => Promise<Registration>;
  /** Needs a persistence that can replace a text, which the phone's can't. */
  priceReconfirmation?: boolean;
}

export type ActivityRegistrationRecovery<Registration extends RecoveredRegistration> = ReturnType<
  typeof createActivityRegistrationRecovery<Registration>
>;

/**
 * One account's registration for one activity. It's stored before it's sent, and from then on this phone only asks
 * the server about that very request, or sends it again as it is.
 */
export function createActivityRegistrationRecovery<Registration extends RecoveredRegistration>(
  options: ActivityRegistrationRecoveryOptions<Registration>,
) {
  type Lookup = RegistrationRequestLookup<Registration>;
  const {
    enabled = androidProductionBusinessEnabled,
    token,
    isCurrent,
    canSubmit,
    secureRequestKey,
  } = options;
  const scope = readRecoveryScope(options.scope);
  const olderRecords = createOlderRecords(scope, options.legacyStorage, isCurrent);
  const originals = createOriginalStore(scope, options.persistence, () => enabled && !!token && isCurrent());
  const { check } = originals;

  const prices = createPriceJournal(originals, options.priceReconfirmation === true);
  const request = scopedRequest(
    { ...options, check },
    { ...uncached, retryCount: 0, suppressSessionExpiry: true },
  );
  const requests = createOriginalRequests({ ...options, originals, olderRecords, prices, request });
  const { readInFull, lookUp, send } = requests;
  const revisions = createPriceRevisions(requests, prices, canSubmit);

  const lock = `registration-request:${originals.key}`;
  const locked = <T>(operation: () => Promise<T>) => exclusiveFreeEntry(lock, operation);

  async function lookup(): Promise<Lookup> {
    const intent = await originals.checked(olderRecords.readIntent);
    if (!intent) {
      const reading = await readInFull();
      return reading ? lookUp(reading) : emptyLookup();
    }
    // Cancelling a free registration leaves such a record beside its original.
    refuseUnless(intent.phase === 'cancelled' && intent.communityId === scope.communityId);
    const reading = await originals.read();
    refuseUnless(reading?.original.amountMinor === 0 && reading.original.ticketId === intent.ticketId);
    return lookUp(reading, intent);
  }

  async function begin(ticket: string, amountMinor: number, body: string): Promise<Lookup> {
    const earlier = await readInFull();
    if (earlier) return lookUp(earlier);
    refuseUnless(canSubmit() && secureRequestKey);
    const ticketId = freeEntryId(ticket);
    const requestKey = secureRequestKey();
    const text = await originals.write({ version: 1, scope, requestKey, ticketId, amountMinor, body });
    const reading = await readInFull();
    refuseUnless(reading?.raw === text);
    return send(reading);
  }

  async function retryOriginal(): Promise<Lookup> {
    const reading = await readInFull();
    refuseUnless(reading);
    const found = await lookUp(reading);
    return found.mayRetryOriginalRequest ? send(reading) : found;
  }

  return {
    scope,
    /** Reads no storage: a record that is already there shows only in `begin`. */
    canBegin: (): boolean => !!secureRequestKey && originals.isUsable() && canSubmit(),
    hasOriginal: () => locked(async () => (await readInFull()) !== null),
    /** Waits for an operation that is running, where all the others are refused. */
    lookup: () => readFreeEntryWhenIdle(lock, isCurrent, lookup),
    begin: (ticketId: string, amountMinor: number, body: string) =>
      locked(() => begin(ticketId, amountMinor, body)),
    retryOriginal: () => locked(retryOriginal),
    hasPriceRevision: () => locked(revisions.has),
    preparePriceRevision: (amountMinor: number) => locked(() => revisions.prepare(amountMinor)),
    confirmPriceRevision: (revision: PriceRevision, onConfirm: () => Promise<unknown>) =>
      locked(() => revisions.confirm(revision, onConfirm)),
  };
}
