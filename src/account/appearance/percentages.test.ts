import { expect, test } from 'vitest';

import { percentAfter } from './percentages';

test.each([
  ['increment', 50, 55],
  ['increment', 98, 100],
  ['decrement', 3, 0],
  ['activate', 50, null],
])('a screen reader’s %s at %i gives %s', (action, before, after) => {
  expect(percentAfter(action, before)).toBe(after);
});
