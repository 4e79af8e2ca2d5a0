/*
 * Exercises shapes in combination: a lenient record with a rule between its fields, and an exact
 * one for stored data. `sound` is a value that fits, and the refusal cases spread a small change
 * over it, so that a failure points to that change. The derived type is checked as well as the
 * values.
 */
import { expect, expectTypeOf, test } from 'vitest';

import { freeEntryId } from './ids';
import { type Checked, is } from './shape';
import { isFilledText } from './text';

const fields = {
  name: isFilledText,
  kind: is.oneOf(['free', 'paid']),
  seats: is.nullable(is.integer(1, 9)),
  note: is.optional(is.text(1, 3)),
  tags: is.list(is.record({ code: is.either(is.matching(/^[a-z]+$/), is.equal(0)) }), 1, 2),
};
/**
 * A free ticket may leave `seats` null; a paid one needs a number.
 */
const ticket = is.record(fields).where(({ kind, seats }) => kind === 'free' || seats !== null);
const sound = { name: '早鸟', kind: 'paid', seats: 9, tags: [{ code: 'a' }, { code: 0 }] };

test('a record has the type of its checks, and is rebuilt from the declared fields alone', () => {
  expectTypeOf<Checked<typeof ticket>>().toEqualTypeOf<{
    name: string;
    kind: 'free' | 'paid';
    seats: number | null;
    note?: string | undefined;
    tags: { code: string | 0 }[];
  }>();
  const reply = { secret: 1, tags: [{ code: 'a', secret: 2 }], seats: null, kind: 'free', name: '早鸟' };
  expect(JSON.stringify(ticket.read(reply))).toBe(
    '{"name":"早鸟","kind":"free","seats":null,"tags":[{"code":"a"}]}',
  );
  expect(ticket.read(sound)).toStrictEqual(sound);
});

// `{ seats: null }` breaks only the rule between fields, as `sound` is paid. With `undefined` the
// kind is free, so there it is `nullable` that refuses.
test.each([
  { name: ' ' },
  { kind: 'other' },
  { kind: 'free', seats: undefined },
  { seats: 10 },
  { seats: null },
  { note: null },
  { note: '' },
  { note: 'four' },
  { tags: [] },
  { tags: [{ code: 0 }, { code: 0 }, { code: 0 }] },
  { tags: [{ code: 'a' }, { code: 'A' }] },
  { tags: [null] },
  { tags: 'a' },
])('a record with %j is refused', (change) => {
  expect(ticket.read({ ...sound, ...change })).toBeNull();
  expect(() => ticket.require({ ...sound, ...change }, () => new Error('refused'))).toThrow('refused');
});

test('an exact record keeps its order, and its keys are judged before any reader speaks', () => {
  const stored = is.exact({ id: is.readBy(freeEntryId), note: is.optional(is.string), done: is.boolean });
  const id = '0C5CE0A5-5A5F-4C12-9D39-3F1F5A0F8D21';
  // The copy starts from the stored object, so `done` stays first although `id` is declared first.
  expect(JSON.stringify(stored.read({ done: false, id }))).toBe(`{"done":false,"id":"${id.toLowerCase()}"}`);
  expect(() => stored.read({ done: false, id: '1' })).toThrow('原记录标识不可验证，请重新进入核对');
  expect(stored.read({ done: false })).toBeNull();
  // Plain objects inherit `constructor`, so this extra key is noticed only because own names are
  // compared.
  expect(stored.read({ done: false, id: '1', constructor: null })).toBeNull();
});
