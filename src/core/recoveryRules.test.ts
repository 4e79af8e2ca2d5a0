import { expect, test } from 'vitest';

import { recoveryChallenge, validRecoveryPassword, validRecoveryPhone } from './recoveryRules';

test('phone numbers and passwords', () => {
  const phones = [
    '13800000000',
    '12800000000',
    '1380000000',
    '138000000000',
    '+8613800000000',
    '138 0000 0000',
  ];
  expect(phones.filter(validRecoveryPhone)).toEqual(['13800000000']);
  const passwords = ['abcdefgh1 ', 'abcdefgh12', 'aA1aA1aA1', `${'aA1'.repeat(43)}`, '密码密码密码密码aA'];
  expect(passwords.filter(validRecoveryPassword)).toEqual(['abcdefgh1 ', '密码密码密码密码aA']);
});

test('a challenge counts from the time of its answer', () => {
  const challengeId = '0B8F2C1E-7A53-4D0E-9C65-2F1D3A4B5C6D';
  const reply = { challengeId, expiresInSeconds: 86_400, retryAfterSeconds: 0 };
  const read = (change: object) => recoveryChallenge({ ...reply, ...change }, '13800000000', 5);
  expect(read({})).toEqual({ id: challengeId, phone: '13800000000', expiresAt: 86_400_005, retryAt: 5 });
  for (const expiresInSeconds of [0, 86_401, 1.5, '60']) {
    expect(() => read({ expiresInSeconds })).toThrow('验证码发送结果尚未确认');
  }
});
