import { type Lease, useLease } from './useLease';

export type ClientLease = Lease;

/** A lease on the client of `key`, as a rule API base, account, token and community joined. */
export const useAndroidClientLease = (key: string): ClientLease =>
  useLease([key], { followsForeground: false });
