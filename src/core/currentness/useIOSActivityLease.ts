import { type Lease, useLease } from './useLease';

export type IOSActivityLease = Lease;

/** Follows the foreground state. Any change ends the lease for good, a return to the foreground too. */
export const useIOSActivityLease = (): IOSActivityLease => useLease([]);
