// What the verification page and the app both know. It imports nothing: the page is built from it.

export const PAGE_CHANNEL = 'ztv-android-human-verification';

/** What the verification page tells the app. */
export type VerificationPageEvent =
  | { type: 'ready' }
  | { type: 'compute'; salt: string; target: string; requestId: number }
  | { type: 'proof'; ticket: string }
  | { type: 'error'; code: string };

/** The answer to a 'compute' message, handed to the page's function of this name. */
export interface VerificationComputeResult {
  nonce: string;
  requestId: number;
  solution: number;
}
export const COMPUTE_RESULT_FUNCTION = '__ztvResolveComputation';

export const PAGE_FAILURE_CODES = [
  'sdk-unavailable',
  'client-initialization-failed',
  'challenge-failed',
  'proof-invalid',
  'bridge-url-invalid',
  'solve-failed',
  'runtime-error',
  'promise-rejection',
  'sdk-load-timeout',
  'sdk-load-failed',
  'runtime-initialization-failed',
  'compute-failed',
] as const;
export type PageFailureCode = (typeof PAGE_FAILURE_CODES)[number];
