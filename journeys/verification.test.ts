import { afterAll, beforeAll, expect, test } from 'vitest';

import { openGates, SOLVERS } from './gate';

let gates: Awaited<ReturnType<typeof openGates>>;
beforeAll(async () => {
  gates = await openGates();
});
afterAll(() => gates?.close());

test.each(SOLVERS)(
  'a tap, fifty puzzles and a token that the server takes: solved by the %s',
  async (solver) => {
    const { verify, page } = await gates.open(solver);
    const errors: Error[] = [];
    page.on('pageerror', (error) => errors.push(error));
    const token = await verify();
    expect(gates.verification.spend(token, 'sms_login')).toBe(true);
    expect(await page.evaluate(() => window.solvedByPhone)).toBe(solver === 'phone' ? 50 : 0);
    expect(errors).toEqual([]);
  },
);
