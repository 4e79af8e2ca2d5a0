import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';

const MAX_DEPTH = 16;
const MAX_TEXT = 100_000;
const UNSAFE_NAMES = ['__proto__', 'constructor', 'prototype'];

const incomplete = refusal('创建资料不完整，请检查后再试');

/** A copy that JSON carries without loss, so that what is stored and sent is what was checked. */
export function plainCopy(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) throw new NonpaymentInputError('草稿层级过多，请检查内容');
  if (value === null || typeof value === 'boolean' || Number.isFinite(value)) return value;
  if (typeof value === 'string') {
    if (value.length > MAX_TEXT) throw new NonpaymentInputError('草稿内容过长，请精简后再试');
    return value;
  }
  if (Array.isArray(value)) return Array.from(value, (entry) => plainCopy(entry, depth + 1));
  if (typeof value !== 'object' || ![Object.prototype, null].includes(Object.getPrototypeOf(value))) {
    throw incomplete();
  }
  return Object.fromEntries(
    Object.entries(Object.getOwnPropertyDescriptors(value)).map(([name, member]) => {
      if (UNSAFE_NAMES.includes(name)) throw incomplete();
      // A getter has no `value`, and is refused like any other undefined.
      return [name, plainCopy(member.value, depth + 1)];
    }),
  );
}
