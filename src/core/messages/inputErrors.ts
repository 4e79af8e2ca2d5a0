// These carry nothing but a sentence for the user and are told apart by type alone.

/** Free flows, local records and their validators. */
export class NonpaymentInputError extends Error {}

/** What a reader takes to refuse a value with this sentence. */
export const refusal = (sentence: string) => () => new NonpaymentInputError(sentence);

/** Input that a form or a client refuses before anything is sent. */
export class UserInputError extends Error {}

/** A free entry whose record can't be verified, or whose earlier operation still runs. */
export class FreeEntryIntentError extends Error {}
