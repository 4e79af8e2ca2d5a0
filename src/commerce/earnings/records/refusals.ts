import { haveDistinctIds } from '../../../core/areDistinct';
import { isRecord } from '../../../core/json';
import { UserInputError } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import { is, type Shape } from '../../../core/shape';

export const saying = (sentence: string) => () => new UserInputError(sentence);

/** A reader that refuses what doesn't fit with this sentence. */
export const readerOf =
  <T>(shape: Shape<T>, sentence: string) =>
  (value: unknown): T =>
    shape.require(value, saying(sentence));

/** A field of a record that has a sentence of its own. */
export const orSay = <T>(shape: Shape<T>, sentence: string) => is.readBy(readerOf(shape, sentence));

export const anyRecord = is.either(isRecord);

export const isNotFound = (error: unknown): boolean => fieldsOf(error).status === 404;

export function requireDistinct<T extends { id: string }>(records: T[], sentence: string): T[] {
  if (!haveDistinctIds(records)) throw new UserInputError(sentence);
  return records;
}
