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
  /** The details have left with a request, as far as is known until the next reading has ended. */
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

/** A request has taken the details along, or leaves no use for them. */
export const areTaken = ({ lookup, hasStored, registrations }: ActivityPageState): boolean =>
  hasStored || (lookup !== null && lookup.state !== 'empty') || !registrations.every(hasEnded);

/** Details were typed that no request has taken along. */
export function hasUnsentDetails(state: ActivityPageState): boolean {
  const { name, phone, answers } = state.draft;
  return [name, phone, ...Object.values(answers)].some(isFilledText) && !areTaken(state);
}
