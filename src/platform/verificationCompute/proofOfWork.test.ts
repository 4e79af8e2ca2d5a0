import { createHash } from 'node:crypto';

import { expect, test } from 'vitest';

import { solveProofOfWork } from './proofOfWork';

function firstByHashing(salt: string, target: string): number {
  for (let number = 0; ; number++) {
    if (createHash('sha256').update(`${salt}${number}`).digest('hex').startsWith(target)) return number;
  }
}

// With the digits and the padding these lengths end within one block, at its end, and in the next one.
test.each([1, 32, 52, 53, 54, 55, 63, 64, 119, 512])('solves for a salt of %i characters', (length) => {
  const salt = 'salt'.repeat(128).slice(0, length);
  for (const target of ['a', '0b3'])
    expect(solveProofOfWork(salt, target)).toBe(firstByHashing(salt, target));
});

test('a target may be longer than one word of the hash', () => {
  const hash = createHash('sha256').update('盐3').digest('hex');
  expect(solveProofOfWork('盐', hash.slice(0, 19))).toBe(3);
});

test('a search can begin and end anywhere', () => {
  const first = firstByHashing('salt', '0b');
  expect(solveProofOfWork('salt', '0b', 0, first)).toBeNull();
  expect(solveProofOfWork('salt', '0b', first, first + 1)).toBe(first);
  const later = solveProofOfWork('salt', '0b', 95)!;
  expect(createHash('sha256').update(`salt${later}`).digest('hex')).toMatch(/^0b/);
});
