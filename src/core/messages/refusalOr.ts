import { NonpaymentInputError } from './inputErrors';

/** The sentence of one of the clients' own refusals; for any other failure, the given one. */
export const refusalOr = (error: unknown, otherwise: string): string =>
  error instanceof NonpaymentInputError ? error.message : otherwise;
