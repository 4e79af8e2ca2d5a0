import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import {
  activityParticipantInput,
  type RegistrationAnswers,
} from '../../registration/activityParticipantInput';
import { requireOnSale } from './activityOnSale';
import { readRegisterReply, unconfirmedRegistration } from './activityRegistration';
import {
  type AcceptedTicket,
  type PaidRegistrationResult,
  withoutRegistration,
} from './paidRegistrationResult';
import type { PaidRegistrationScope } from './paidRegistrationScope';

/** The attendee as the member typed it. */
export interface TicketWish extends AcceptedTicket {
  attendeeName: string;
  attendeePhone: string;
  answers: RegistrationAnswers;
}

/** Registers, unless this phone or the server already knows of a registration. The caller holds the lock. */
export async function reserveSeat(
  scope: PaidRegistrationScope,
  wish: TicketWish,
): Promise<PaidRegistrationResult> {
  const { recovery } = scope;
  const written = await scope.journal.read();
  if (written) return scope.settle(written);
  if (recovery) {
    const lookup = await recovery.lookup();
    if (lookup.state !== 'empty') return scope.resultOf(lookup);
    if (!recovery.canBegin()) throw unconfirmedRegistration();
  }
  if (!scope.isOpen()) throw new NonpaymentInputError('付费报名暂未开放，请稍后重试');

  const ticketTypeId = nativeEntityId(wish.ticketId);
  const expectedPriceMinor = wish.expectedAmountMinor;
  if (!isSafeInteger(expectedPriceMinor, 1)) throw new NonpaymentInputError('票价未确认，请重新选择票种');
  const activity = await scope.readActivity();
  requireOnSale(activity, wish, scope.now(), {
    changed: '票价已变化，请刷新活动后重新确认',
    full: '票种名额尚未确认或已满',
  });
  const attendee = activityParticipantInput(activity, wish.attendeeName, wish.attendeePhone, wish.answers);

  const [held, another] = await scope.readActive();
  if (another) throw unconfirmedRegistration();
  if (held) {
    // It may be for another ticket than the one that was pressed, and can be paid only as itself.
    const { id, ticketTypeId: ticketId, amountMinor: expectedAmountMinor } = held;
    return scope.settle(await scope.writeJournal({ ticketId, expectedAmountMinor }, id));
  }

  const body = JSON.stringify({ ticketTypeId, ...attendee, expectedPriceMinor });
  if (!recovery) return sendWithoutKey(scope, wish, body);
  return scope.resultOf(await recovery.begin(ticketTypeId, expectedPriceMinor, body));
}

async function sendWithoutKey(scope: PaidRegistrationScope, accepted: AcceptedTicket, body: string) {
  await scope.writeJournal(accepted, null);
  if (!scope.isOpen()) throw new NonpaymentInputError('付费报名暂未开放，请核对原记录');
  let reply: unknown;
  try {
    reply = await scope.send(`/activities/${scope.activityId}/register`, { method: 'POST', body });
  } catch {
    scope.check();
    return withoutRegistration('pending');
  }
  const { id } = readRegisterReply(reply, scope.activityId);
  return scope.settle(await scope.writeJournal(accepted, id));
}
