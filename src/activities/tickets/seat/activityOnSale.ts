import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { hasRoom, readRegistrationFields } from '../../free/activityPageRecord';
import { activityRegistrationMessage } from '../../registration/registrationWindows';
import { unconfirmedRegistration } from './activityRegistration';
import type { AcceptedTicket } from './paidRegistrationResult';

const text = is.readBy(textOf);
// A price or a count that makes no sense is refused by whoever needs it, with a sentence of its own.
const countOrNull = is.readBy(is.integer(0).read);

const ticket = is.record({ id: text, name: text, priceMinor: countOrNull, remaining: countOrNull });

const activity = is.record({
  id: text,
  communityId: text,
  title: text,
  mode: text,
  status: text,
  registrationEndsAt: text,
  isListed: is.readBy((value) => value === true),
  waitlistEnabled: is.readBy(is.boolean.read),
  tickets: is.list(ticket),
  registrationFields: is.readBy(readRegistrationFields),
});

export type ActivityOnSale = Checked<typeof activity>;

export const readActivityOnSale = (reply: unknown): ActivityOnSale =>
  activity.require(reply, unconfirmedRegistration);

/** The ticket, while it still costs what the member agreed to. */
export const acceptedTicketOf = ({ tickets }: ActivityOnSale, accepted: AcceptedTicket) =>
  tickets.find(
    ({ id, priceMinor }) => id === accepted.ticketId && priceMinor === accepted.expectedAmountMinor,
  );

/** Refuses a ticket that can't be had now at the accepted price. */
export function requireOnSale(
  onSale: ActivityOnSale,
  accepted: AcceptedTicket,
  now: number,
  sentences: { changed: string; full: string },
): void {
  const found = acceptedTicketOf(onSale, accepted);
  if (!found) throw new NonpaymentInputError(sentences.changed);
  const closed = activityRegistrationMessage(onSale, now);
  if (closed) throw new NonpaymentInputError(closed);
  if (!hasRoom(onSale, found)) throw new NonpaymentInputError(sentences.full);
}
