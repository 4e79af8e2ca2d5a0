import type { RegistrationAnswers } from '../registration/activityParticipantInput';
import type { TicketOnPage, TicketRuntime } from './createActivityCashPurchase';
import type { ActivityRegistration } from './seat/activityRegistration';

export interface CashPurchaseProps extends TicketOnPage {
  /** As typed on the page, like the phone number. */
  attendeeName: string;
  attendeePhone: string;
  answers: RegistrationAnswers;
  /** The member's registration that waits for its payment. */
  existingRegistration?: Pick<ActivityRegistration, 'id' | 'activityId' | 'ticketTypeId' | 'amountMinor'>;
  onOrders: (orderId?: string) => void;
  onMyActivities: () => void;
  /** This phone holds the request for the seat, with all that was typed. */
  onStored: () => void;
  /** Reads the activity and the member's registrations again. */
  onRefresh: () => Promise<void>;
  /** The page locks its own controls while an action runs here. */
  onBusyChange: (isBusy: boolean) => void;
}

export interface PaidEntryProps extends CashPurchaseProps {
  /** Without one, the entry only reads. */
  runtime?: TicketRuntime;
  /** Whether the entry may register and pay. */
  enabled?: boolean;
}
