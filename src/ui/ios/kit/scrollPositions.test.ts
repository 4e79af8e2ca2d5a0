import { expect, test } from 'vitest';

import { createScrollPositions } from './scrollPositions';

test('a list that gets the focus back is built anew where it was left, whatever scrolled meanwhile', () => {
  const positions = createScrollPositions();
  const first = positions.follow('feed', true);
  first.save(420);
  expect(positions.follow('feed', true)).toBe(first);
  expect(positions.follow('feed', false)).toBe(first);
  first.save(0);
  expect(positions.follow('feed', true)).toMatchObject({ generation: 1, offset: 420 });

  first.save(7);
  positions.follow('other', true).save(-30);
  expect(positions.follow('feed', true).offset).toBe(420);
  expect(positions.follow('other', true).offset).toBe(0);
});

test('the 25th key takes the place of the first, though that was saved again', () => {
  const positions = createScrollPositions();
  for (let key = 1; key <= 24; key++) positions.follow(`${key}`, true).save(key);
  positions.follow('1', true).save(100);
  positions.follow('25', true).save(25);
  expect(['1', '2', '25'].map((key) => positions.follow(key, true).offset)).toEqual([0, 2, 25]);
});
