import { expect, test } from 'vitest';

import { parseInSlices } from './parseInSlices';

const list = [{ a: '},{' }, { b: [{}, {}] }, { c: '"},{"' }, {}, { d: 1 }, 7, {}, { e: null }];

test.each([1, 4, 9, 20])('a list cut every %i characters reads as it does in one piece', async (length) => {
  expect(await parseInSlices(JSON.stringify(list), length)).toEqual(list);
  expect(await parseInSlices(JSON.stringify(list, null, 1), length)).toEqual(list);
  for (const broken of [JSON.stringify(list).slice(0, -1), '[{"a":1},{"b"},{"c":1},{}]']) {
    await expect(parseInSlices(broken, length)).rejects.toThrow(SyntaxError);
  }
});
