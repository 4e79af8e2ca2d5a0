import { assert, property, string } from 'fast-check';
import jsQR from 'jsqr';
import { expect, test } from 'vitest';

import { communityInviteQr } from './communityInviteQr';

function scan(matrix: boolean[][]): string | undefined {
  const side = (matrix.length + 8) * 3;
  const moduleAt = (pixel: number) => Math.floor(pixel / 3) - 4;
  const pixels = new Uint8ClampedArray(side * side * 4).fill(255);
  for (let at = 0; at < side * side; at += 1) {
    if (matrix[moduleAt(Math.floor(at / side))]?.[moduleAt(at % side)]) pixels.fill(0, at * 4, at * 4 + 3);
  }
  return jsQR(pixels, side, side)?.data;
}

test('a reader gets every text back', () => {
  const texts = string({ minLength: 1, maxLength: 106, size: 'max' });
  assert(
    property(texts, (text) => scan(communityInviteQr(text)) === text),
    { numRuns: 40, seed: 1, examples: [['a'], ['~'.repeat(106)]] },
  );
});

test('the error correction is whole: 13 spoilt codewords are all that it can mend', () => {
  const matrix = communityInviteQr('https://example.com/r/ZTV');
  // The first codewords lie in blocks of 4 rows by 2 columns, upward from the bottom right corner.
  const spoil = (row: number, column: number) => (matrix[row]![column] = !matrix[row]![column]);
  for (let block = 0; block < 7; block += 1) spoil(36 - block * 4, 36);
  for (let block = 0; block < 6; block += 1) spoil(9 + block * 4, 34);
  expect(scan(matrix)).toBe('https://example.com/r/ZTV');
});

test('both copies of the format say level L and mask 0', () => {
  const matrix = communityInviteQr('a');
  const along = (columns: number[]) => columns.map((column) => Number(matrix[8]![column])).join('');
  const down = (rows: number[]) => rows.map((row) => Number(matrix[row]![8])).join('');
  expect(along([0, 1, 2, 3, 4, 5, 7, 8]) + down([7, 5, 4, 3, 2, 1, 0])).toBe('111011111000100');
  expect(down([36, 35, 34, 33, 32, 31, 30]) + along([29, 30, 31, 32, 33, 34, 35, 36])).toBe(
    '111011111000100',
  );
});

test.each(['', 'a\n', '邀请', 'a'.repeat(107)])('%j gets no code', (text) => {
  expect(() => communityInviteQr(text)).toThrow('邀请地址超出当前海报二维码容量，不能生成错误二维码');
});
