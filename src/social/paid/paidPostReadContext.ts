import { createContext } from 'react';

/** What the page of a post tells its paid part. */
export interface PaidPostRead {
  /** The post was read since the member last looked away, so what it says about their access holds. */
  verified: boolean;
  /** Reads the post again; until that has succeeded nothing is verified. */
  revalidate: () => void;
}

/** Null outside the page of a post, where each read counts as verified. */
export const AndroidPaidPostReadContext = createContext<PaidPostRead | null>(null);
