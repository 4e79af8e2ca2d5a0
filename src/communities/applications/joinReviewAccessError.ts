import { UserInputError } from '../../core/messages/inputErrors';
import { isAccessRefusal } from '../../core/request/apiError';

/** The server no longer lets this member review. The journal stays as it is. */
export class JoinReviewAccessError extends UserInputError {}

/** For a `catch`: a 401 or 403 becomes this sentence, and everything else passes. */
export const refusedAs =
  (sentence: string) =>
  (failure: unknown): never => {
    throw isAccessRefusal(failure) ? new JoinReviewAccessError(sentence) : failure;
  };
