import { areDistinct } from '../../../core/areDistinct';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { hasRoom } from '../../free/activityPageRecord';
import type { PriceRevision } from '../../registration/priceRevisions';
import { activityRegistrationMessage } from '../../registration/registrationWindows';
import { unconfirmedRegistration } from './activityRegistration';
import type { PaidRegistrationResult } from './paidRegistrationResult';
import type { PaidRegistrationScope } from './paidRegistrationScope';

/** A new price to agree to. It serves for one attempt, and only with the client that made it. */
export interface PriceRevisionOffer {
  readonly original: PriceRevision;
  readonly activityTitle: string;
  readonly ticketName: string;
}

/** Lets a request that was refused for its price go again at the new one. No screen offers it yet. */
export function createPriceReconfirmation(scope: PaidRegistrationScope, isSwitchedOn: boolean) {
  const recovery = isSwitchedOn ? scope.recovery : undefined;
  const offers = new WeakSet<PriceRevisionOffer>();

  function requireOpen(): void {
    scope.check();
    if (!scope.isOpen()) throw unconfirmedRegistration();
  }

  async function currentOffer(ticketId: string, amountMinor?: number) {
    requireOpen();
    const activity = await scope.readActivity();
    if (activity.mode !== 'offline' || !areDistinct(activity.tickets.map(({ id }) => id)))
      throw unconfirmedRegistration();
    const ticket = activity.tickets.find(({ id }) => id === ticketId);
    if (
      activityRegistrationMessage(activity, scope.now()) ||
      !ticket?.priceMinor ||
      ticket.priceMinor !== (amountMinor ?? ticket.priceMinor) ||
      !hasRoom(activity, ticket)
    ) {
      throw new NonpaymentInputError('票价、票种名额或报名时间已变化，请保留原请求重新核对');
    }
    if ((await scope.readActive()).length > 0) {
      throw new NonpaymentInputError('已有本人报名或权限资料未能核对，请查询原记录');
    }
    requireOpen();
    return { priceMinor: ticket.priceMinor, activityTitle: activity.title, ticketName: ticket.name };
  }

  return {
    async prepare(): Promise<PriceRevisionOffer | null> {
      if (!recovery || !scope.isOpen() || (await scope.journal.read())) return null;
      if (!(await recovery.hasPriceRevision())) return null;
      const lookup = await recovery.lookup();
      if (lookup.state !== 'not_found' || lookup.amountMinor === 0) return null;
      const { priceMinor, ...names } = await currentOffer(lookup.ticketId);
      const original = await recovery.preparePriceRevision(priceMinor);
      scope.check();
      if (!original) return null;
      const offer = Object.freeze({ original, ...names });
      offers.add(offer);
      return offer;
    },

    /** `assertCurrent` throws once the member's yes no longer counts. */
    async confirm(offer: PriceRevisionOffer, assertCurrent: () => void): Promise<PaidRegistrationResult> {
      if (!recovery || !scope.isOpen() || !offers.delete(offer)) throw unconfirmedRegistration();
      assertCurrent();
      const written = await scope.journal.read();
      if (written) return scope.settle(written);

      async function requireSameOffer(): Promise<void> {
        assertCurrent();
        await currentOffer(offer.original.ticketId, offer.original.amountMinor);
        assertCurrent();
      }
      await requireSameOffer();
      return scope.resultOf(await recovery.confirmPriceRevision(offer.original, requireSameOffer));
    },
  };
}
