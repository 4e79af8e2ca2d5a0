import { Notice } from '../../ui/widgets';
import type { OwnRegistration } from '../free/ownRegistration';
import type { RegistrationAnswers } from '../registration/activityParticipantInput';
import type { PaidPanel } from './usePaidPanel';

interface PaidTicketProps extends PaidPanel {
  communityId: string;
  ticketId: string;
  amountMinor: number;
  attendeeName: string;
  attendeePhone: string;
  answers: RegistrationAnswers;
  existingRegistration?: OwnRegistration;
}

/** Stands where `AndroidActivityCashPurchase` belongs, and is given the same, until that is built. */
export const PaidTicketsMissing = (_: PaidTicketProps) => <Notice>付费票暂时还不能在这里购买。</Notice>;
