import { refuseUnless } from './originalRefusal';
import type { OriginalRequests } from './originalRequests';
import type { RegistrationOriginalReading } from './originalStore';
import { isLastAttemptRejected, type PriceJournal, revisionBody } from './priceRevisionJournal';
import type { RegistrationRequestLookup } from './requestLookup';

/** A new price that the member is asked to agree to. It serves once, and only where it was prepared. */
export interface PriceRevision {
  readonly requestKey: string;
  readonly ticketId: string;
  readonly originalAmountMinor: number;
  readonly amountMinor: number;
}

/** Lets a member whose request was refused for its price accept the new one, under the same request key. */
export function createPriceRevisions<Registration>(
  { readInFull, lookUp, send }: OriginalRequests<Registration>,
  prices: PriceJournal,
  canSubmit: () => boolean,
) {
  const prepared = new WeakMap<
    PriceRevision,
    { originalRaw: string | null; journalRaw: string; body: string }
  >();

  /** Answers the journal's text, with the revision as its newest. */
  async function writeDown(
    reading: RegistrationOriginalReading,
    journalRaw: string,
    next: { amountMinor: number; body: string },
  ): Promise<string> {
    const price = await prices.readUnchanged(reading, journalRaw);
    refuseUnless(price);
    const { revisions } = price.journal;
    if (revisions.at(-1)?.body === next.body) return journalRaw;
    refuseUnless(isLastAttemptRejected(price.journal));
    return (await prices.save(reading, price, { revisions: [...revisions, next] })).raw;
  }

  return {
    async has(): Promise<boolean> {
      const reading = await readInFull();
      const price = reading && (await prices.read(reading));
      return price !== null && (price.journal.revisions.length > 0 || isLastAttemptRejected(price.journal));
    },

    async prepare(amountMinor: number): Promise<PriceRevision | null> {
      const reading = await readInFull();
      if (!reading || !prices.isEligible(reading) || !canSubmit()) return null;
      if ((await lookUp(reading)).state !== 'not_found') return null;
      const price = await prices.read(reading);
      if (!price?.raw) return null;

      const { original } = reading;
      const newest = price.journal.revisions.at(-1);
      // An attempt without an answer may still take effect, so only its own price can be sent again.
      if (newest?.amountMinor !== amountMinor && !isLastAttemptRejected(price.journal)) return null;
      if (!newest && amountMinor === original.amountMinor) return null;

      const body = revisionBody(original, amountMinor);
      const { requestKey, ticketId, amountMinor: originalAmountMinor } = original;
      const revision = Object.freeze({ requestKey, ticketId, originalAmountMinor, amountMinor });
      prepared.set(revision, { originalRaw: reading.raw, journalRaw: price.raw, body });
      return revision;
    },

    /** `onConfirm` runs when the revision is written down, and can still keep it from being sent. */
    async confirm(
      revision: PriceRevision,
      onConfirm: () => Promise<unknown>,
    ): Promise<RegistrationRequestLookup<Registration>> {
      const entry = prepared.get(revision);
      prepared.delete(revision);
      refuseUnless(entry && canSubmit());
      const { originalRaw, journalRaw, body } = entry;
      const reading = await readInFull();
      refuseUnless(reading && reading.raw === originalRaw && prices.isEligible(reading));
      const lookup = await lookUp(reading);
      if (lookup.state !== 'not_found') return lookup;

      const revisedOn = await writeDown(reading, journalRaw, { amountMinor: revision.amountMinor, body });
      await onConfirm();
      return send(reading, { body, journalRaw: revisedOn });
    },
  };
}
