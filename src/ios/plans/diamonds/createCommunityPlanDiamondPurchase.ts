/*
 * Carries a diamond purchase from quote to receipt and settles purchases whose outcome is unknown.
 * Each operation runs alone under the journal's lock with a server connection of its own, checks
 * its flag and then account, plan and wallet as needed, and validates a reply before using it. The
 * order in a purchase matters: the record with its operation key is stored before the request goes
 * out, so a lost reply can still be asked for by that key. Recovery only asks, whereas resolving
 * may close the key.
 */
import { API_URL } from '../../../core/api';
import { isUuidText } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { isProductionApi } from '../../../core/release/runtimeConfig';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { serverNow } from '../../../core/serverClock';
import { securePaymentStorage, type TextStorage } from '../../../core/session/sessionStorage';
import { isUsableScope } from '../planConnection';
import { same } from '../planValues';
import { demand, refusal } from './PlanDiamondError';
import type { PlanDiamondFlags } from './planDiamondFlags';
import { planDiamondJournal } from './planDiamondJournal';
import {
  type PlanDiamondServer,
  planDiamondServer,
  type PlanDiamondServerOptions,
} from './planDiamondServer';
import {
  isPending,
  type PlanDiamondQuote,
  type PlanDiamondRecord,
  validatePlanDiamondQuote,
  validatePlanDiamondReceipt,
  validatePlanDiamondResolution,
} from './planDiamondValidators';

export interface PlanDiamondOptions extends PlanDiamondServerOptions {
  /** Asked afresh at every gate. */
  policy: () => PlanDiamondFlags;
  storage?: TextStorage;
  uuid?: () => string;
}

export interface PlanDiamondOutcome {
  record: PlanDiamondRecord | null;
  /** The plan was read again, and the year that was bought is in force. */
  applied: boolean;
}

/** Buys a community a year of a plan. A purchase is sent once; an unknown outcome is settled by asking for its key. */
export function createCommunityPlanDiamondPurchase(options: PlanDiamondOptions) {
  const { policy, storage = securePaymentStorage, uuid = createAndroidSecureUuid } = options;
  // A copy, so later changes to the caller's object can't move the journal or the server calls to
  // another account or community.
  const scope = { ...options.scope };
  // Throws while the client is being made, so with a non-production API or an unusable scope not
  // even the local record can be read through it.
  demand(isProductionApi(API_URL) && isUsableScope(scope), 'unavailable');
  const journal = planDiamondJournal(storage, scope);
  const requirePolicy = (name: keyof PlanDiamondFlags) => demand(policy()[name], 'unavailable');
  // Checks the quote against this buyer, the plan and the server clock, so it has to be called
  // again whenever time may have passed.
  const inForce = (quote: unknown, planId: string) =>
    validatePlanDiamondQuote(quote, scope, planId, serverNow());

  // Binds the connection to this call's signal and checks it before taking the lock. All
  // operations share one lock, so a quote, a purchase and a recovery for the same buyer can't
  // overlap.
  async function single<T>(signal: AbortSignal, body: (server: PlanDiamondServer) => Promise<T>): Promise<T> {
    const server = planDiamondServer({ ...options, scope }, signal);
    server.active();
    return exclusive(journal.lock, refusal('existing'), () => body(server));
  }

  async function readPresent({ active }: PlanDiamondServer) {
    const record = await journal.read();
    active();
    return record;
  }

  async function settle(server: PlanDiamondServer, asked: PlanDiamondRecord, reply: unknown) {
    const receipt = validatePlanDiamondReceipt(reply, asked, asked.receipt);
    // The receipt is stored before the plan is read, so trouble with that second reading can't
    // lose the proof of payment. It only makes `applied` false.
    const record = await journal.acknowledge(asked, receipt, server.active);
    return { record, applied: await server.applied(receipt) };
  }

  return {
    readLocal: journal.read,

    readWallet: (signal: AbortSignal) =>
      single(signal, async (server) => {
        await server.account();
        return server.wallet();
      }),

    quote: (planId: string, signal: AbortSignal) =>
      single(signal, async (server) => {
        requirePolicy('purchase');
        demand(isUuidText(planId), 'quote');
        const earlier = await readPresent(server);
        // Asked before any request, so an unsettled purchase has to be dealt with before a new
        // price is even shown.
        demand(!isPending(earlier), 'existing');
        await server.requireBuyer(planId);
        // The balance isn't needed here. The call is made for its checks, which refuse restricted
        // accounts and wallets of the wrong kind.
        await server.wallet();
        // The flag may have been switched off during the requests above, so it is asked again just
        // before the quote is requested.
        requirePolicy('purchase');
        const quote = inForce(await server.send(server.quotePath, { planId }), planId);
        await server.matchesWorkspace(quote);
        // The quote of the latest record has been used already. If the server returns the same id
        // again, it can't serve for another purchase.
        demand(!same(earlier?.quote.quoteId, quote.quoteId), 'quote');
        return quote;
      }),

    purchase: (confirmed: PlanDiamondQuote, signal: AbortSignal) =>
      single(signal, async (server) => {
        const requireOpen = () => requirePolicy('purchase');
        const requireFreshQuote = () => inForce(confirmed, confirmed.planId);
        requireOpen();
        const quote = requireFreshQuote();
        await server.requireBuyer(quote.planId);
        await server.matchesWorkspace(quote);
        // An exact balance is enough: 500 available passes for a price of 500, and 499 fails.
        demand((await server.wallet()).availableDiamonds >= quote.diamondAmount, 'balance');
        requireOpen();
        // From here on the purchase exists on the phone. The journal repeats the quote and flag
        // checks itself, as its own reads and writes take time.
        const record = await journal.begin({
          quote,
          uuid,
          active: server.active,
          requireFreshQuote,
          requireOpen,
        });
        // Last checks before diamonds can move. If one fails, nothing has been sent, but the
        // record stays pending and blocks new purchases until it is settled or closed.
        requireOpen();
        requireFreshQuote();
        // Only the quote and the key are sent. The amounts are compared afterwards, when the
        // receipt is checked against the stored quote.
        const request = { quoteId: quote.quoteId, operationKey: record.operationKey };
        return settle(server, record, await server.send(server.purchasesPath, request));
      }),

    recover: (signal: AbortSignal) =>
      single<PlanDiamondOutcome>(signal, async (server) => {
        requirePolicy('recovery');
        const record = await readPresent(server);
        // A closed key can't bring a receipt any more, so the server isn't asked. A record that
        // already has a receipt is asked about again, because its status can move on to a refund.
        if (!record || record.closed) return { record, applied: false };
        await server.account();
        const reply = await server.send(
          `${server.purchasesPath}?operationKey=${encodeURIComponent(record.operationKey)}`,
        );
        // A null reply proves nothing about the purchase, so the record stays as it was and
        // remains pending if it had no receipt.
        return reply === null ? { record, applied: false } : settle(server, record, reply);
      }),

    /** Brings the receipt, or has the server close the key for good. */
    resolve: (shown: PlanDiamondRecord, signal: AbortSignal) =>
      single(signal, async (server) => {
        requirePolicy('resolution');
        const { operationKey } = shown;
        const { quoteId, planId } = shown.quote;
        const record = await readPresent(server);
        // The user agreed to close the record that was on screen. If the journal now holds another
        // one, or this one has been settled meanwhile, nothing is closed.
        demand(record?.operationKey === operationKey && isPending(record), 'stored');
        demand(record.quote.quoteId === quoteId && record.quote.planId === planId, 'stored');
        await server.account();
        requirePolicy('resolution');
        const reply = await server.send(`${server.purchasesPath}/resolve`, {
          quoteId,
          operationKey,
          confirmClose: true,
        });
        const resolution = validatePlanDiamondResolution(reply, record);
        // A receipt wins over closing: if the purchase did go through, it is recorded as in a
        // normal purchase. Otherwise the closure is stored, and a new purchase becomes possible.
        if (resolution.receipt) return settle(server, record, resolution.receipt);
        return { record: await journal.close(resolution, server.active), applied: false };
      }),
  };
}
export type PlanDiamondClient = ReturnType<typeof createCommunityPlanDiamondPurchase>;
