import { expect, test } from 'vitest';

import {
  formatUserPassportCode,
  parseUserPassportCode,
  parseWechatOnboardingBankBranchId,
  sameActiveHuaweiBusinessQuote,
} from './domainConstants';

test('pass codes', () => {
  expect(formatUserPassportCode(1001)).toBe('ZTV1001');
  for (const id of [1000, 2_147_483_648, 1001.5])
    expect(() => formatUserPassportCode(id)).toThrow(RangeError);
  expect(parseUserPassportCode(' ztv1001 ')).toBe(1001);
  for (const text of ['ZTV1000', 'ZTV01001', 'ZTV9999999999', '1001', 1001]) {
    expect(parseUserPassportCode(text)).toBeNull();
  }
});

test('bank branch numbers, as people paste them', () => {
  const digits = '0'.repeat(64);
  expect(parseWechatOnboardingBankBranchId(`0\u200B${digits.slice(1)}\u00A0`)).toBe(digits);
  expect(parseWechatOnboardingBankBranchId('')).toBeNull();
  for (const value of [`${digits}0`, '１２３', '12-34', '123\t', ' ', 123]) {
    expect(() => parseWechatOnboardingBankBranchId(value)).toThrow('联行号格式不正确');
  }
});

test('a Huawei quote must be unexpired and unchanged', () => {
  const quote = {
    source: 'approved_server_mapping',
    currency: 'CNY',
    productId: 'p',
    quoteRevision: 'r1',
    priceMinor: 100,
    quoteExpiresAt: '2025-01-01T00:00:00Z',
  };
  const expiry = Date.parse(quote.quoteExpiresAt);
  expect(sameActiveHuaweiBusinessQuote(quote, { ...quote }, expiry - 1)).toBe(true);
  expect(sameActiveHuaweiBusinessQuote(quote, quote, expiry)).toBe(false);
  expect(sameActiveHuaweiBusinessQuote(quote, { ...quote, quoteRevision: 'r2' }, expiry - 1)).toBe(false);
  expect(sameActiveHuaweiBusinessQuote(null, quote, expiry - 1)).toBe(false);
});
