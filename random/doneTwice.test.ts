/*
 * Feeds made-up calls and replies to `watchWrites` and counts what lands in `twice`. One table
 * varies the text, the record's id and whether the phone has heard of the first record. The other
 * varies what happens between two answers to the same comment.
 */
import { randomUUID } from 'node:crypto';

import { expect, test } from 'vitest';

import { watchWrites, WITHOUT_KEY } from './doneTwice';

const [first, second] = [randomUUID(), randomUUID()];

test.for([
  ['a second record after a lost reply', { again: second, text: '早', heard: false }, 1],
  ['the same record again', { again: first, text: '早', heard: false }, 0],
  ['another wish', { again: second, text: '晚', heard: false }, 0],
  ['a second record for a member who has seen the first', { again: second, text: '早', heard: true }, 0],
] as const)('%s', ([, { again, text, heard }, count]) => {
  const writes = watchWrites(WITHOUT_KEY.ios);
  function write(said: string, id: string): void {
    // The new key is echoed in the reply, yet it must neither count as a new record nor make the
    // wish differ.
    const body = { text: said, idempotencyKey: randomUUID() };
    const call = { method: 'POST', route: 'POST /notes', path: '/notes', headers: {}, body };
    writes.answered(call, JSON.stringify({ id, ...body }));
  }
  write('早', first);
  if (heard) writes.delivered(JSON.stringify({ items: [{ id: first }] }));
  write(text, again);
  expect(writes.twice).toHaveLength(count);
});

test.for([
  ['sent again by hand after its error', 'ios', ['ended', '发表评论'], 0],
  ['sent again by the app itself', 'ios', ['ended'], 1],
  ['pressed twice before any answer', 'ios', ['发表评论', 'ended'], 1],
  ['sent again on Android, which should have locked it', 'android', ['ended', '发表评论'], 1],
  ['sent again on Android after a check', 'android', ['ended', '已核对，继续编辑'], 0],
] as const)('a comment %s', ([, phone, between, count]) => {
  const writes = watchWrites(WITHOUT_KEY[phone]);
  const call = {
    method: 'POST',
    route: 'POST /posts/{id}/comments',
    path: '/',
    headers: {},
    body: { body: '早' },
  };
  writes.answered(call, first);
  // On iOS the order matters: `ended` makes the wish repeatable and a later press forgets it,
  // while a press that comes first finds nothing to forget.
  for (const event of between) {
    if (event === 'ended') writes.ended(call);
    else writes.pressed(event);
  }
  writes.answered(call, second);
  expect(writes.twice).toHaveLength(count);
});
