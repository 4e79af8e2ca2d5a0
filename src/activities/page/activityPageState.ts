import { isFilledText } from '../../core/text';
import type { ActivityPageRecord } from '../free/activityPageRecord';
import { androidFreeActivityOriginalRecoveryEnabled } from '../free/createAndroidFreeActivityRegistrationClient';
import type { FreeOriginalLookup } from '../free/freeOriginal';
import type { OwnRegistration } from '../free/ownRegistration';
import { hasEnded } from '../registration/registrationStatus';
import type { RegistrationAnswers } from '../registration/activityParticipantInput';

/** What the member has chosen and typed. It outlasts every reading of the activity. */
export interface RegistrationDraft {
  /** Empty while no ticket is chosen. */
  ticketId: string;
  name: string;
  phone: string;
  answers: RegistrationAnswers;
}

export const BLANK_DETAILS = { name: '', phone: '', answers: {} };

export interface ActivityPageState {
  activity: ActivityPageRecord | null;
  /** The member's own, for this activity. */
  registrations: OwnRegistration[];
  /** What became of the request that this phone has stored; null until that is known. */
  lookup: FreeOriginalLookup | null;
  /** This phone has taken over a paid registration that was made elsewhere, so it can have no free original. */
  hasPaidJournal: boolean;
  /** Since the last reading, this phone has stored a request for a paid ticket. */
  hasStored: boolean;
  draft: RegistrationDraft;
}

export const showsOriginal = ({ hasPaidJournal }: ActivityPageState): boolean =>
  androidFreeActivityOriginalRecoveryEnabled() && !hasPaidJournal;

/** While a free original exists or may exist, nothing can be typed and no ticket can be bought. */
export function isHeldByOriginal(state: ActivityPageState): boolean {
  if (!showsOriginal(state)) return false;
  const { lookup } = state;
  return !lookup || lookup.state === 'unknown' || (lookup.state !== 'empty' && lookup.amountMinor === 0);
}

/** Details were typed that no request has taken along. */
export function hasUnsentDetails({ draft, lookup, hasStored, registrations }: ActivityPageState): boolean {
  const isTyped = [draft.name, draft.phone, ...Object.values(draft.answers)].some(isFilledText);
  return isTyped && !hasStored && (!lookup || lookup.state === 'empty') && registrations.every(hasEnded);
}
