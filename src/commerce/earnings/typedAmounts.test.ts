import { assert, bigInt, constantFrom, oneof, property, string, stringMatching } from 'fast-check';
import { expect, test } from 'vitest';

import { yuanText } from '../../core/money';
import { corporateYuan } from './corporate/corporateValues';
import { personalApplicationAmount } from './personal/personalWithdrawal';

/** The same rule in exact arithmetic, digit by digit, with no pattern and no floating point. */
function exactFen(text: string): bigint | null {
  const [whole = '', decimals, ...rest] = text.split('.');
  const isWhole = whole.length >= 1 && whole.length <= 13 && (whole === '0' || !whole.startsWith('0'));
  if (!isWhole || rest.length || (decimals !== undefined && ![1, 2].includes(decimals.length))) return null;
  let fen = 0n;
  for (const character of whole + (decimals ?? '')) {
    const digit = '0123456789'.indexOf(character);
    if (digit < 0) return null;
    fen = fen * 10n + BigInt(digit);
  }
  return fen * 10n ** BigInt(2 - (decimals?.length ?? 0));
}

test('whatever is typed, a withdrawal asks for exactly that many fen or is refused', () => {
  const typed = oneof(
    stringMatching(/^[1-9]\d{0,3}(\.\d{1,2})?$/),
    stringMatching(/^\d{11,15}(\.\d{0,3})?$/),
    string({ unit: constantFrom(...'00119.. \n-+e,１'.split('')), maxLength: 7 }),
  );
  const edges = ['0.00', '0.01', '99.99', '100', '100.07', '1.15', '9999999999999.99', '100\n'];
  assert(
    property(typed, (text) => {
      const fen = exactFen(text);
      expect(String(personalApplicationAmount(text))).toBe(String(fen || null));
      if (fen === null) expect(() => corporateYuan(text)).toThrow('请输入最多两位小数的提现金额');
      else if (fen < 10_000n) expect(() => corporateYuan(text)).toThrow('企业提现最低申请金额为100元');
      else expect(JSON.stringify(corporateYuan(text))).toBe(String(fen));
    }),
    { numRuns: 5000, examples: edges.map((text): [string] => [text]) },
  );
});

test('an amount that is shown can be typed again', () => {
  assert(
    property(bigInt(1n, 10n ** 15n - 1n), (fen) => {
      expect(personalApplicationAmount(yuanText(Number(fen)).slice(1))).toBe(Number(fen));
    }),
  );
});
