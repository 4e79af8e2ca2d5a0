import { expect, test } from 'vitest';

import { parseInSlices } from './parseInSlices';

const list = [{ a: '},{' }, { b: [{}, {}] }, { c: '"},{"' }, {}, { d: 1 }, 7, {}, { e: null }];

test.each([
  [1, 1000],
  [4, 1000],
  [9, 1000],
  [20, 1000],
  [1, 1],
  [4, 7],
  [20, 3],
])(
  'a list cut every %i characters reads as it does whole, if it comes %i at a time',
  async (length, atATime) => {
    const parse = (text: string) => parseInSlices(text.match(new RegExp(`.{1,${atATime}}`, 'gs'))!, length);
    expect(await parse(JSON.stringify(list))).toEqual(list);
    expect(await parse(JSON.stringify(list, null, 1))).toEqual(list);
    for (const broken of [JSON.stringify(list).slice(0, -1), '[{"a":1},{"b"},{"c":1},{}]']) {
      await expect(parse(broken)).rejects.toThrow(SyntaxError);
    }
  },
);
