/*
 * Carries out the operations on one paid registration, each inside the scope's lock. Restoring,
 * taking over and retrying read the journal first and let it decide; only without one do they turn
 * to the recovery lookup, and only then may they go on to write or send. The inner functions take
 * no lock themselves, so they are to be reached through the returned methods.
 */
import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { hasEnded } from '../../registration/registrationStatus';
import { requireOnSale } from './activityOnSale';
import { unconfirmedRegistration } from './activityRegistration';
import {
  type AcceptedTicket,
  type PaidRegistrationResult,
  withoutRegistration,
} from './paidRegistrationResult';
import { createPaidRegistrationScope, type PaidRegistrationOptions } from './paidRegistrationScope';
import { createPriceReconfirmation, type PriceRevisionOffer } from './priceReconfirmation';
import { reserveSeat, type TicketWish } from './reserveSeat';

export type PaidRegistrationClient = ReturnType<typeof createPaidActivityRegistrationClient>;

/** Reserves a seat on a paid ticket. Whatever is already recorded is settled first, so it never registers twice. */
export function createPaidActivityRegistrationClient(options: PaidRegistrationOptions) {
  const scope = createPaidRegistrationScope(options);
  const { recovery, journal } = scope;
  // Off unless the ports say exactly true.
  const prices = createPriceReconfirmation(
    scope,
    options.originalRequestRecovery?.priceReconfirmation === true,
  );

  // With neither a journal nor recovery ports there is no record to consult, so the answer is
  // `idle` without a request.
  async function restore(): Promise<PaidRegistrationResult> {
    const written = await journal.read();
    if (written) return scope.settle(written);
    return recovery ? scope.resultOf(await recovery.lookup()) : withoutRegistration('idle');
  }

  async function resumeKnown(
    registrationId: string,
    accepted: AcceptedTicket,
  ): Promise<PaidRegistrationResult> {
    nativeEntityId(registrationId);
    nativeEntityId(accepted.ticketId);
    if (!isSafeInteger(accepted.expectedAmountMinor, 1)) throw unconfirmedRegistration();
    const written = await journal.read();
    if (written) return scope.settle(written);
    // The phone's own request outranks the id that was handed in, which isn't even read then.
    if (recovery && (await recovery.hasOriginal())) return scope.resultOf(await recovery.lookup());

    const registration = await scope.readRegistration(registrationId);
    // The journal is written only if the server's copy agrees on all three. Accepting 1 for a
    // registration of 4500 is refused here and leaves no journal behind.
    const isAsKnown =
      registration.activityId === scope.activityId &&
      registration.ticketTypeId === accepted.ticketId &&
      registration.amountMinor === accepted.expectedAmountMinor;
    if (!isAsKnown) throw unconfirmedRegistration();
    return scope.classify(registration, await scope.writeJournal(accepted, registrationId));
  }

  async function retryOriginal(): Promise<PaidRegistrationResult> {
    const written = await journal.read();
    if (written) return scope.settle(written);
    if (!recovery || !scope.isOpen()) throw unconfirmedRegistration();
    const lookup = await recovery.lookup();
    // Only a request that the server doesn't know may go again. In any other state the lookup
    // itself is the answer.
    if (lookup.state !== 'not_found') return scope.resultOf(lookup);
    if (lookup.amountMinor === 0) throw unconfirmedRegistration();

    const accepted = { ticketId: lookup.ticketId, expectedAmountMinor: lookup.amountMinor };
    // The price must be equal, not merely low enough: a request made at 4500 is refused while the
    // ticket costs 5000, and may go once it costs 4500 again.
    requireOnSale(await scope.readActivity(), accepted, scope.now(), {
      changed: '原票种或票价已变化，原请求已保留，不会重新报名',
      full: '原票种名额尚未确认或已满，原请求已保留',
    });
    return scope.resultOf(await recovery.retryOriginal());
  }

  async function clearClosed(): Promise<PaidRegistrationResult> {
    const written = await journal.read();
    // `settle` reads the registration anew, so its end is judged by the server's present answer.
    // No journal and a journal without a registration id both lead to the refusal below, and the
    // journal stays.
    const registration = written && (await scope.settle(written)).registration;
    if (!registration) throw unconfirmedRegistration();
    if (!hasEnded(registration)) throw new NonpaymentInputError('原报名尚未结束，请先核对状态');
    await journal.remove();
    return withoutRegistration('idle');
  }

  return {
    // Without recovery ports there is no `canBegin` to ask, and the open scope alone decides.
    canRegister: (): boolean => scope.isOpen() && (recovery?.canBegin() ?? true),
    restore: () => scope.locked(restore),
    /** Takes over a registration that was made elsewhere, so that it can be paid here. */
    resumeKnown: (registrationId: string, ticketId: string, expectedAmountMinor: number) =>
      scope.locked(() => resumeKnown(registrationId, { ticketId, expectedAmountMinor })),
    begin: (wish: TicketWish) => scope.locked(() => reserveSeat(scope, wish)),
    /** Sends the stored request again, once the server has said that it doesn't know it. */
    retryOriginalRegistration: () => scope.locked(retryOriginal),
    /** Forgets a registration that was taken over and has ended. */
    clearClosed: () => scope.locked(clearClosed),
    preparePriceRevision: () => scope.locked(() => prices.prepare()),
    confirmPriceRevision: (offer: PriceRevisionOffer, assertCurrent: () => void) =>
      scope.locked(() => prices.confirm(offer, assertCurrent)),
  };
}
