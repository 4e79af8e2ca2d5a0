/**
 * Lists the statuses once, for both the type and the runtime check of replies; two count as ended.
 */
export const REGISTRATION_STATUSES = [
  'pending_payment',
  'confirmed',
  'waitlisted',
  'cancelled',
  'checked_in',
  'attended',
  'refunding',
  'refunded',
] as const;

export type RegistrationStatus = (typeof REGISTRATION_STATUSES)[number];

export const hasEnded = ({ status }: { status: RegistrationStatus }): boolean =>
  status === 'cancelled' || status === 'refunded';
