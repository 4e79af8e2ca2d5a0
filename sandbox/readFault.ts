/*
 * Turns an untyped value into one of five fault shapes, or throws an error that lists them. Each
 * check pairs the keys a shape may have with the types of their values, so a stray key fails it
 * just as a bad value does.
 */
import { isRecord } from '../src/core/json';
import type { Fault } from './faults';

const KINDS =
  '{"lost": "before" or "after"}, {"late": milliseconds}, {"refuse": 400 to 599, "code"?, "message"?}, ' +
  '{"change": "a.field", "to"?} or {"answer": "text"}';

const isOptionalText = (value: unknown) => value === undefined || typeof value === 'string';

/** A fault as somebody typed it. One that is misspelt would strike in another way or never, so it throws. */
export function readFault(given: unknown): Fault {
  const fields = isRecord(given) ? given : {};
  const { lost, late, refuse, code, message, change, to, answer } = fields;
  // This limits the keys but doesn't require them: `{}` passes, and the type checks beside it must
  // reject that.
  const hasOnly = (...names: string[]) => Object.keys(fields).every((name) => names.includes(name));

  if (hasOnly('lost') && (lost === 'before' || lost === 'after')) return { lost };
  if (hasOnly('late') && typeof late === 'number' && late >= 0) return { late };
  if (hasOnly('change', 'to') && typeof change === 'string' && change) return { change, to };
  if (hasOnly('answer') && typeof answer === 'string') return { answer };
  const isError = typeof refuse === 'number' && Number.isInteger(refuse) && refuse >= 400 && refuse <= 599;
  if (hasOnly('refuse', 'code', 'message') && isError && isOptionalText(code) && isOptionalText(message)) {
    return { refuse, code, message };
  }
  throw new Error(`A fault is one of ${KINDS}.`);
}
