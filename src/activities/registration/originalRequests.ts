import { isSameJson } from '../../core/journal/fingerprints';
import type { Send } from '../../core/request/scopedRequest';
import type { FreeEntryIntent } from './freeEntryIntentStore';
import type { OlderRecords } from './olderRecords';
import { orRefuse, PRICE_CHANGED, refuseUnless, registrationRequestConflict } from './originalRefusal';
import type { OriginalStore, RegistrationOriginalReading } from './originalStore';
import type { PriceJournal } from './priceRevisionJournal';
import {
  completedLookup,
  readRegistrationRequest,
  type RecoveredRegistration,
  type RegistrationRequestLookup,
  unsettledLookup,
} from './requestLookup';

interface OriginalRequestParts<Registration> {
  originals: OriginalStore;
  olderRecords: OlderRecords;
  prices: PriceJournal;
  request: Send;
  canSubmit: () => boolean;
  readRegistration: (registrationId: string) => Promise<Registration>;
}

export interface OriginalRequests<Registration> {
  /** The original, on a phone that has no older record of the activity. */
  readInFull(): Promise<RegistrationOriginalReading | null>;
  /** Asks the server about that very request. With `cancelled`, the answer must be that cancelled registration. */
  lookUp(
    reading: RegistrationOriginalReading,
    cancelled?: FreeEntryIntent,
  ): Promise<RegistrationRequestLookup<Registration>>;
  /** Sends the stored body once, or its revision for another price, under the stored key. */
  send(
    reading: RegistrationOriginalReading,
    revised?: { body: string; journalRaw: string },
  ): Promise<RegistrationRequestLookup<Registration>>;
}

/** The two requests about a stored original. Their caller holds its lock. */
export function createOriginalRequests<Registration extends RecoveredRegistration>(
  parts: OriginalRequestParts<Registration>,
): OriginalRequests<Registration> {
  const { originals, olderRecords, prices, request, canSubmit, readRegistration } = parts;
  const { check, checked, requireUnchanged } = originals;
  const { retention } = originals.persistence;

  async function lookUp(reading: RegistrationOriginalReading, cancelled?: FreeEntryIntent) {
    const { original, retained } = reading;
    const { requestKey, ticketId } = original;
    const { activityId } = original.scope;
    const price = await prices.read(reading);
    const revisions = price?.journal.revisions ?? [];

    const path = `/activities/${activityId}/registration-requests/${encodeURIComponent(requestKey)}`;
    const answer = await orRefuse(() => request(path));
    await requireUnchanged(reading);
    const reply = readRegistrationRequest(answer, { requestKey, activityId, ticketId });
    if (reply.status !== 'completed' || reply.recordStatus === 'unavailable') {
      refuseUnless(!cancelled);
      const mayRetry = reply.mayRetryOriginalRequest && !original.readOnly && revisions.length === 0;
      return unsettledLookup(reply.status === 'completed' ? 'unavailable' : reply.status, original, mayRetry);
    }

    const { registrationId, registrationStatus, completedAt } = reply;
    refuseUnless((retained?.registrationId ?? registrationId) === registrationId);
    const registration = await checked(() => orRefuse(() => readRegistration(registrationId)));
    refuseUnless(
      registration.id === registrationId &&
        registration.activityId === activityId &&
        registration.ticketTypeId === ticketId &&
        registration.status === registrationStatus &&
        [original, ...revisions].some(({ amountMinor }) => amountMinor === registration.amountMinor),
    );
    await requireUnchanged(reading);

    if (cancelled) {
      refuseUnless(registration.id === cancelled.recordId && registration.status === 'cancelled');
      refuseUnless(isSameJson(await checked(olderRecords.readIntent), cancelled));
    }
    if (retained?.original && retention?.available()) {
      // The registration stands all the same, and the next lookup removes the body.
      await retention.redact(retained.original, registration, completedAt).catch(() => undefined);
      check();
    }
    await prices.readUnchanged(reading, price?.raw ?? null);
    return completedLookup(registration);
  }

  return {
    lookUp,

    async readInFull() {
      await checked(olderRecords.requireNone);
      return originals.read();
    },

    async send(reading, revised) {
      const { original } = reading;
      await checked(olderRecords.requireNone);
      refuseUnless(original.body !== undefined && !original.readOnly);
      await requireUnchanged(reading);
      refuseUnless(canSubmit());

      const body = revised?.body ?? original.body;
      const attempt = await prices.markAttempt(reading, body, revised?.journalRaw);
      await requireUnchanged(reading);
      await attempt.requireUnchanged();
      refuseUnless(canSubmit());

      const path = `/activities/${original.scope.activityId}/register`;
      try {
        await request(path, { method: 'POST', body, idempotencyKey: original.requestKey });
      } catch (failure) {
        check();
        const conflict = registrationRequestConflict(failure);
        if (!conflict) return unsettledLookup('unknown', original);
        if (conflict.registrationCode === PRICE_CHANGED) await attempt.retainRejection();
        throw conflict;
      }
      return lookUp(reading);
    },
  };
}
