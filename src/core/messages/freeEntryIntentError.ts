/** A free entry whose record can't be verified, or whose earlier operation still runs. */
export class FreeEntryIntentError extends Error {}
