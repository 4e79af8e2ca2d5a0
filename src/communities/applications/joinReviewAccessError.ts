import { UserInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';

/** The server no longer lets this member review. The journal stays as it is. */
export class JoinReviewAccessError extends UserInputError {}

export function isAccessRefusal(failure: unknown): boolean {
  const { status } = fieldsOf(failure);
  return status === 401 || status === 403;
}

/** For a `catch`: a 401 or 403 becomes this sentence, and everything else passes. */
export const refusedAs =
  (sentence: string) =>
  (failure: unknown): never => {
    throw isAccessRefusal(failure) ? new JoinReviewAccessError(sentence) : failure;
  };
