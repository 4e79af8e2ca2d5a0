import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { testReader } from '../../core/testing/replies';
import { readAndroidActivityRecap } from './activityRecap';

const recap = createSandbox().world.recaps.all[0]!;
const [first, second, third] = recap.media;
const read = (reply: unknown) => readAndroidActivityRecap(reply, recap.activityId, 'secret-token');

testReader('a recap', read, recap);

test('media are shown in their own order', () => {
  expect(read({ ...recap, media: [third, first, second] }).media).toEqual([first, second, third]);
});

test.each([
  ['the place of another', { sortOrder: 0 }],
  ['the id of another in capitals', { id: first!.id.toUpperCase() }],
  ['no word on its poster', { posterUrl: undefined }],
  ['a link to another port', { url: 'https://cdn.example.com:8443/a.png' }],
  ['the token in its poster', { posterUrl: 'https://cdn.example.com/a.png?t=secret%2Dtoken' }],
])('one picture with %s refuses the whole recap', (_, change) => {
  expect(() => read({ ...recap, media: [first, { ...second, ...change }] })).toThrow(/暂时/);
});
