import { randomUUID } from 'node:crypto';

import { expect, test } from 'vitest';

import { watchWrites } from './doneTwice';

const [first, second] = [randomUUID(), randomUUID()];

test.for([
  ['a second record after a lost reply', { again: second, text: '早', heard: false }, 1],
  ['the same record again', { again: first, text: '早', heard: false }, 0],
  ['another wish', { again: second, text: '晚', heard: false }, 0],
  ['a second record for a member who has seen the first', { again: second, text: '早', heard: true }, 0],
] as const)('%s', ([, { again, text, heard }, count]) => {
  const writes = watchWrites();
  function write(said: string, id: string): void {
    const body = { text: said, idempotencyKey: randomUUID() };
    const call = { method: 'POST', route: 'POST /notes', path: '/notes', headers: {}, body };
    writes.answered(call, JSON.stringify({ id, ...body }));
  }
  write('早', first);
  if (heard) writes.delivered(JSON.stringify({ items: [{ id: first }] }));
  write(text, again);
  expect(writes.twice).toHaveLength(count);
});
