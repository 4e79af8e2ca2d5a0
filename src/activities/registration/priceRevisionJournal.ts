import { areDistinct } from '../../core/areDistinct';
import { isSafeInteger, parseJsonRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { isRegistrationBody } from './originalRecord';
import { originalRefusal, orRefuse, PRICE_CHANGED, refuseUnless } from './originalRefusal';
import type { OriginalStore, RegistrationOriginalReading } from './originalStore';

export const activityRegistrationPriceRevisionSuffix = '.price-revisions.v1';

const MOST_REVISIONS = 16;
const MOST_ATTEMPTS = 64;

/** The original's body with another expected price, and nothing else changed. */
export function revisionBody(original: RegistrationOriginalReading['original'], amountMinor: number): string {
  const body = parseJsonRecord(original.body);
  refuseUnless(isSafeInteger(amountMinor, 1) && body?.expectedPriceMinor === original.amountMinor);
  const revised = JSON.stringify({ ...body, expectedPriceMinor: amountMinor });
  refuseUnless(isRegistrationBody(revised, original.ticketId, amountMinor));
  return revised;
}

const journalOf = ({ raw, original }: RegistrationOriginalReading) =>
  is
    .exact({
      version: is.equal(1),
      originalRaw: is.equal(raw),
      revisions: is.list(
        is
          .exact({ amountMinor: is.integer(1), body: is.string })
          .where(({ amountMinor, body }) => body === revisionBody(original, amountMinor)),
        0,
        MOST_REVISIONS,
      ),
      attempts: is.list(is.string, 1, MOST_ATTEMPTS),
      rejections: is.list(
        is.exact({
          attempt: is.integer(0),
          body: is.string,
          status: is.equal(409),
          code: is.equal(PRICE_CHANGED),
        }),
        0,
        MOST_ATTEMPTS,
      ),
    })
    .where(({ revisions, attempts }) =>
      attempts.every((sent) => sent === original.body || revisions.some(({ body }) => body === sent)),
    )
    .where(({ attempts, rejections }) => rejections.every(({ attempt, body }) => attempts[attempt] === body))
    .where(({ rejections }) => areDistinct(rejections.map(({ attempt }) => attempt)));

/** Every body that was sent since the first was refused for its price, and the prices agreed to since. */
export type PriceRevisionJournal = Checked<typeof journalOf>;

export interface PriceReading {
  /** The journal as it's stored; null until the first rejection. */
  raw: string | null;
  journal: PriceRevisionJournal;
}

export const isLastAttemptRejected = ({ attempts, rejections }: PriceRevisionJournal): boolean =>
  rejections.some(({ attempt }) => attempt === attempts.length - 1);

export type PriceJournal = ReturnType<typeof createPriceJournal>;

/** The journal beside a paid original. Switched off, it reads as null and nothing is written. */
export function createPriceJournal(originals: OriginalStore, isSwitchedOn: boolean) {
  const { persistence, checked } = originals;
  const key = originals.key + activityRegistrationPriceRevisionSuffix;

  const isEligible = ({ raw, original, retained }: RegistrationOriginalReading): boolean =>
    isSwitchedOn && raw !== null && original.amountMinor > 0 && !original.readOnly && !retained?.original;

  async function read(reading: RegistrationOriginalReading): Promise<PriceReading | null> {
    if (!isEligible(reading)) return null;
    const raw = await checked(() => persistence.read(key));
    if (raw !== null) return { raw, journal: journalOf(reading).require(JSON.parse(raw), originalRefusal) };
    return {
      raw,
      journal: { version: 1, originalRaw: reading.raw, revisions: [], attempts: [], rejections: [] },
    };
  }

  /** The journal, which must still be the text that was seen before. */
  async function readUnchanged(reading: RegistrationOriginalReading, seen: string | null) {
    const price = await read(reading);
    refuseUnless((price?.raw ?? null) === seen);
    return price;
  }

  /** A change that breaks a rule of the journal, such as one entry too many, is refused unwritten. */
  const save = (
    reading: RegistrationOriginalReading,
    before: PriceReading,
    change: Partial<PriceRevisionJournal>,
  ): Promise<PriceReading & { raw: string }> =>
    orRefuse(async () => {
      const journal = journalOf(reading).require({ ...before.journal, ...change }, originalRefusal);
      const raw = JSON.stringify(journal);
      await originals.requireUnchanged(reading);
      await readUnchanged(reading, before.raw);
      refuseUnless(await persistence.commitIfUnchangedDurably(key, before.raw, raw));
      await readUnchanged(reading, raw);
      await originals.requireUnchanged(reading);
      return { raw, journal };
    });

  /**
   * Writes down that a body is about to be sent. Only a confirmed revision brings the journal's text along; the
   * original itself is never sent again once there is one.
   */
  async function markAttempt(reading: RegistrationOriginalReading, body: string, revisedOn?: string) {
    const found = await (revisedOn === undefined ? read(reading) : readUnchanged(reading, revisedOn));
    refuseUnless(revisedOn !== undefined || !found?.journal.revisions.length);
    const marked = found?.raw
      ? await save(reading, found, { attempts: [...found.journal.attempts, body] })
      : found;
    const requireUnchanged = () => readUnchanged(reading, marked?.raw ?? null);

    return {
      requireUnchanged,
      /** The first rejection begins the journal. */
      async retainRejection(): Promise<void> {
        const price = await requireUnchanged();
        if (!price) return;
        const attempts = price.raw === null ? [body] : price.journal.attempts;
        const rejection = { attempt: attempts.length - 1, body, status: 409, code: PRICE_CHANGED } as const;
        await save(reading, price, { attempts, rejections: [...price.journal.rejections, rejection] });
      },
    };
  }

  return { isEligible, read, readUnchanged, save, markAttempt };
}
