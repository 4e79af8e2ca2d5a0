import type { NativeCommerceChoice } from '../../../wallet/nativeCommerce/nativeCommerceQuote';
import type { RegistrationRequestLookup } from '../../registration/requestLookup';
import { hasEnded } from '../../registration/registrationStatus';
import type { ActivityRegistration } from './activityRegistration';

export type PaidRegistrationState =
  | 'idle'
  | 'pending'
  | 'awaiting_payment'
  | 'waitlisted'
  | 'confirmed'
  | 'closed'
  | 'price_changed'
  | 'expired'
  | 'needs_review';

export interface PaidRegistrationResult {
  state: PaidRegistrationState;
  registration: ActivityRegistration | null;
  /** What may be paid. Only a registration that waits for its payment has it. */
  choice: NativeCommerceChoice | null;
  /** The lookup that the result was made from, where the phone holds the original request. */
  originalRequest?: RegistrationRequestLookup<ActivityRegistration>;
}

/** The ticket and the price that the member agreed to. */
export interface AcceptedTicket {
  ticketId: string;
  expectedAmountMinor: number;
}

export const withoutRegistration = (state: 'idle' | 'pending'): PaidRegistrationResult => ({
  state,
  registration: null,
  choice: null,
});

export const paymentChoiceFor = (
  registration: ActivityRegistration,
  communityId: string,
): NativeCommerceChoice => ({
  productType: 'activity_registration',
  productId: registration.id,
  communityId,
  expectedAmountMinor: registration.amountMinor,
});

/** The first rule that fits decides, so their order matters. */
export function registrationState(
  registration: ActivityRegistration,
  accepted: AcceptedTicket,
  now: number,
): PaidRegistrationState {
  const { ticketTypeId, amountMinor, status, paymentExpiresAt } = registration;
  if (ticketTypeId !== accepted.ticketId) return 'needs_review';
  if (amountMinor !== accepted.expectedAmountMinor) return 'price_changed';
  if (hasEnded(registration)) return 'closed';
  if (status === 'refunding') return 'needs_review';
  if (status === 'waitlisted') return 'waitlisted';
  if (status !== 'pending_payment') return 'confirmed';
  if (paymentExpiresAt === null || !Number.isFinite(now)) return 'needs_review';
  return Date.parse(paymentExpiresAt) <= now ? 'expired' : 'awaiting_payment';
}
