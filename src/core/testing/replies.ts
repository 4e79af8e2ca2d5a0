import { assert, asyncProperty, constantFrom, jsonValue } from 'fast-check';
import { expect, test } from 'vitest';

import { systemClock } from '../../platform/clock';
import { isRecord, type JsonRecord } from '../json';
import { createApiClient } from '../request/apiClient';

type Change = (value: unknown) => unknown;
type Place = readonly string[];

/** What a server should never send in the place of `value`; undefined leaves the field out. */
const CHANGES: readonly Change[] = [
  ...[
    undefined,
    null,
    true,
    0,
    -1,
    0.5,
    2 ** 53,
    '1e999',
    '',
    ' ',
    '12',
    'constructor',
    [],
    {},
    [[null]],
  ].map((odd) => () => odd),
  (value) => [value],
  (value) => ({ value }),
  (value) => (typeof value === 'number' ? String(value) : `${JSON.stringify(value)} `),
  (value) => (Array.isArray(value) ? [...value, ...value] : [value, value]),
  () => 'x'.repeat(100_000),
  () => Array(10_000).fill({}),
];

function placesIn(value: unknown, place: Place): Place[] {
  if (typeof value !== 'object' || value === null) return [place];
  return [place, ...Object.entries(value).flatMap(([key, inner]) => placesIn(inner, [...place, key]))];
}

function changed(sample: unknown, place: Place, change: Change): string {
  const whole: JsonRecord = { reply: structuredClone(sample) };
  const parent = place.slice(0, -1).reduce((at, key) => at[key] as JsonRecord, whole);
  const last = place.at(-1) as string;
  parent[last] = change(parent[last]);
  // JSON can write a number that is too large to be read as one.
  return (JSON.stringify(whole.reply) ?? '').replace('"1e999"', '1e999');
}

const kindOf = (value: unknown) => {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'list';
  return typeof value === 'number' && !Number.isFinite(value) ? 'NaN or Infinity' : typeof value;
};

/** Every field has a type that it also has in one of the examples. */
function expectLike(value: unknown, examples: readonly unknown[], place: string): void {
  if (!examples.length) return;
  const kinds = examples.map(kindOf);
  // `expect` is slow, and nearly every field is as it should be.
  if (!kinds.includes(kindOf(value))) expect(kinds, place).toContain(kindOf(value));
  if (Array.isArray(value)) {
    const items = examples.flatMap((example) => (Array.isArray(example) ? example : []));
    for (const item of value.slice(0, 100)) expectLike(item, items, `${place}[]`);
  } else if (isRecord(value)) {
    const records = examples.filter(isRecord);
    for (const key of new Set(records.flatMap(Object.keys))) {
      expectLike(
        value[key],
        records.map((record) => record[key]),
        `${place}.${key}`,
      );
    }
  }
}

/** What sets a reply apart from the valid one, with a little of what stands before it. */
function differenceIn(text: string, valid: string): string {
  let at = 0;
  while (at < valid.length && text[at] === valid[at]) at += 1;
  return text.slice(Math.max(0, at - 60), at + 100);
}

const FAULTS = [TypeError, RangeError, ReferenceError, SyntaxError];

function expectSentence(error: unknown): void {
  const isFault = !(error instanceof Error) || FAULTS.some((fault) => error instanceof fault);
  if (isFault || !/\p{Script=Han}/u.test(error.message)) throw error;
}

/**
 * Sends replies that nobody expects through the API client to a reader. It must answer with a record as
 * well-formed as that of a valid reply, or fail with a sentence. `sample` is a valid reply with every field;
 * `more` show what else may be absent or null.
 */
export function testReader(
  name: string,
  read: (reply: unknown) => unknown,
  sample: unknown,
  ...more: unknown[]
): void {
  test(`${name}: an unexpected reply ends in a checked record or a sentence`, async () => {
    let body = '';
    const { apiRequest } = createApiClient({
      http: { fetch: async () => new Response(body) },
      clock: systemClock,
      loadAccessToken: async () => null,
      domesticRelease: true,
    });
    const answer = async (text: string) => {
      body = text;
      return read(await apiRequest('/reply', { retryCount: 0 }));
    };

    const examples: unknown[] = [];
    for (const reply of [sample, ...more]) examples.push(await answer(JSON.stringify(reply)));
    const valid = JSON.stringify(sample);
    const check = async (text: string) => {
      let result: unknown;
      try {
        result = await answer(text);
      } catch (error) {
        return expectSentence(error);
      }
      expectLike(result, examples, `…${differenceIn(text, valid)}… gives result`);
    };

    for (const odd of ['', 'null', '<!doctype html><p>502</p>', valid.slice(0, -1), '['.repeat(100_000)]) {
      await check(odd);
    }
    const places = placesIn(sample, ['reply']);
    for (const place of places) {
      for (const change of CHANGES) await check(changed(sample, place, change));
    }
    const anything = jsonValue().chain((value) =>
      constantFrom(...places).map((place) => changed(sample, place, () => value)),
    );
    await assert(asyncProperty(anything, check));
  });
}
