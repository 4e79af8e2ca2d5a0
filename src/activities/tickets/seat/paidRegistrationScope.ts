/*
 * Ties one account, activity and community to the records and server reads of a paid registration,
 * so that the operations built on it share one key, one lock and one check. A seat can be on
 * record in two places: the journal, which `settle` resolves by reading the registration it names,
 * and the optional recovery, whose lookups go through `resultOf`. Both paths end in `classify`,
 * which holds the server's registration against the accepted ticket and decides whether there is
 * something to pay. Operations belong inside `locked`, since they read the records before they
 * write.
 */
import { isStorageId, nativeEntityId } from '../../../core/ids';
import { oneAtATime } from '../../../core/journal/exclusive';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type ClientContext, scopedRequest, uncached } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { createActivityRegistrationRecovery } from '../../registration/createActivityRegistrationRecovery';
import { paidActivityJournalKey } from '../../registration/olderRecords';
import type { RegistrationRequestLookup } from '../../registration/requestLookup';
import type { RegistrationRecoveryPorts } from '../../retention/androidRegistrationRecoveryPorts';
import { type ActivityOnSale, readActivityOnSale } from './activityOnSale';
import {
  type ActivityRegistration,
  readActiveRegistrations,
  readPaidActivityRegistration,
  unconfirmedRegistration,
} from './activityRegistration';
import {
  type AcceptedTicket,
  type PaidRegistrationResult,
  paymentChoiceFor,
  registrationState,
  withoutRegistration,
} from './paidRegistrationResult';

export interface PaidRegistrationOptions extends ClientContext {
  accountId: string;
  activityId: string;
  communityId: string;
  distribution: string;
  storage: TextStorage;
  canRegister: () => boolean;
  onSessionExpired: () => void;
  now?: () => number;
  /** Without it a registration is sent without a key, and a lost reply leaves it pending for good. */
  originalRequestRecovery?: RegistrationRecoveryPorts & { priceReconfirmation?: boolean };
}

/**
 * The ids from the options are part of the shape, so a journal of another account, activity or
 * community fails to read instead of being used.
 */
const journalOf = ({ accountId, activityId, communityId }: PaidRegistrationOptions) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    activityId: is.equal(activityId),
    communityId: is.equal(communityId),
    ticketId: is.readBy(nativeEntityId),
    expectedAmountMinor: is.integer(1),
    registrationId: is.nullable(is.readBy(nativeEntityId)),
  });

/** Holds a registration that was made elsewhere or without a key. While it's there, it decides everything. */
export type PaidActivityJournal = Checked<typeof journalOf>;

export type PaidRegistrationScope = ReturnType<typeof createPaidRegistrationScope>;

/** What the operations on one account's paid registration for one activity share: its records and its reads. */
export function createPaidRegistrationScope(options: PaidRegistrationOptions) {
  // Deadlines are judged by the server's clock unless a caller passes its own `now`.
  const { accountId, activityId, communityId, token, storage, isCurrent, now = serverNow } = options;
  // Creation itself throws, before the account id becomes part of the journal's key.
  if (!isStorageId(accountId) || !token) throw new NonpaymentInputError('请先登录');
  nativeEntityId(activityId);
  nativeEntityId(communityId);

  // Shared by the requests, the journal and the lock, so each of them stops with the same sentence
  // once the account or page has changed.
  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请回到原账号核对报名');
  }

  const isDomestic = options.distribution === 'domestic';
  // A function, because the caller's gate and the page can change between two steps; the
  // distribution can't.
  const isOpen = () => isDomestic && options.canRegister() && isCurrent();
  // No automatic retries: a registration sent without a key could otherwise arrive twice. `check`
  // follows the spread so that this scope's own version is used.
  const send = scopedRequest({ ...options, check }, { ...uncached, retryCount: 0 });
  const key = paidActivityJournalKey(accountId, activityId);
  const journal = createTypedRecord({
    storage,
    key,
    check,
    shape: journalOf(options),
    // A `NonpaymentInputError` keeps its own sentence. Otherwise the one from `check` about a
    // changed account would be reported as an unconfirmed registration.
    damaged: (cause) => (cause instanceof NonpaymentInputError ? cause : unconfirmedRegistration()),
    unsaved: unconfirmedRegistration,
  });

  async function readRegistration(id: string): Promise<ActivityRegistration> {
    const registration = readPaidActivityRegistration(await send(`/activity-registrations/${id}`));
    if (registration.id !== id) throw unconfirmedRegistration();
    return registration;
  }

  const ports = options.originalRequestRecovery;
  // Undefined without ports, so callers must be ready for that. With them, recovery submits under
  // the same `isOpen` and reads registrations through the same checked function as the journal
  // path.
  const recovery =
    ports &&
    createActivityRegistrationRecovery({
      ...options,
      ...ports,
      scope: {
        apiBaseUrl: ports.apiBaseUrl,
        environment: ports.environment,
        accountId,
        communityId,
        activityId,
      },
      legacyStorage: storage,
      canSubmit: isOpen,
      readRegistration,
    });

  function classify(registration: ActivityRegistration, accepted: AcceptedTicket): PaidRegistrationResult {
    if (registration.activityId !== activityId) throw unconfirmedRegistration();
    const state = registrationState(registration, accepted, now());
    // Outside the domestic distribution a result can be `awaiting_payment` and still have no
    // choice, so the state alone doesn't mean that payment can start.
    const isPayable = state === 'awaiting_payment' && isDomestic;
    return { state, registration, choice: isPayable ? paymentChoiceFor(registration, communityId) : null };
  }

  return {
    activityId,
    now,
    check,
    isOpen,
    send,
    recovery,
    journal,
    readRegistration,
    classify,

    locked: oneAtATime(
      { storage, space: 'paid registration', key },
      check,
      refusal('正在核对原报名，请勿重复操作'),
    ),

    // A null id records a registration whose outcome isn't known yet.
    writeJournal: ({ ticketId, expectedAmountMinor }: AcceptedTicket, registrationId: string | null) =>
      journal.write({
        version: 1,
        accountId,
        activityId,
        communityId,
        ticketId,
        expectedAmountMinor,
        registrationId,
      }),

    async settle(written: PaidActivityJournal): Promise<PaidRegistrationResult> {
      // There is no id to ask the server about, so the answer is `pending` each time until the
      // journal changes.
      if (written.registrationId === null) return withoutRegistration('pending');
      return classify(await readRegistration(written.registrationId), written);
    },

    resultOf(originalRequest: RegistrationRequestLookup<ActivityRegistration>): PaidRegistrationResult {
      const { state, registration, ticketId, amountMinor } = originalRequest;
      // `empty` becomes `idle`, while the other unfinished states, such as `not_found`, become
      // `pending`. The lookup goes along, because the page reads from it whether a retry may be
      // offered.
      if (state !== 'completed') {
        return { ...withoutRegistration(state === 'empty' ? 'idle' : 'pending'), originalRequest };
      }
      if (amountMinor === 0) throw unconfirmedRegistration();
      // Judged by the ticket and amount of the original request, not by today's price: a request
      // for 4500 whose registration says 5000 comes out as `price_changed`.
      return { ...classify(registration, { ticketId, expectedAmountMinor: amountMinor }), originalRequest };
    },

    async readActivity(): Promise<ActivityOnSale> {
      const activity = readActivityOnSale(await send(`/activities/${activityId}`));
      // A reply about another activity or community is refused here, before its tickets and prices
      // can be used.
      if (activity.id !== activityId || activity.communityId !== communityId) throw unconfirmedRegistration();
      return activity;
    },

    readActive: async () => readActiveRegistrations(await send('/me/activities'), activityId),
  };
}
