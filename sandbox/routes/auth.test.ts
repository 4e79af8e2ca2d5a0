/*
 * Checks that signing in by code demands the present legal acceptance, and that refused attempts
 * leave the code usable.
 */
import { expect, test } from 'vitest';

import { currentNativeLegalAcceptance } from '../../src/auth/legal/legalAcceptance';
import { PRODUCTION_API_BASE } from '../../src/core/settings';
import { createSandbox } from '../sandbox';

test('only an acceptance of the present legal texts signs in, and another one uses no code up', async () => {
  const { handle, world } = createSandbox();
  const { phone } = world.accounts.lin;
  const { challengeId } = world.otp.request(phone, 'sms_login');
  // All three attempts share one challenge and its code, so the last can succeed only if the
  // earlier ones spent nothing.
  const verify = async (acceptance: object) => {
    const body = JSON.stringify({ phone, challengeId, code: world.otp.codeOf(phone), ...acceptance });
    const headers = { 'content-type': 'application/json' };
    return handle(new Request(`${PRODUCTION_API_BASE}/auth/otp/verify`, { method: 'POST', headers, body }));
  };
  const present = currentNativeLegalAcceptance();
  // The first case has no acceptance at all; the second differs from the present one only in its
  // bundle version.
  for (const other of [{}, { ...present, legalBundleVersion: '2026.09.10-beta.0' }]) {
    expect(await (await verify(other)).json()).toMatchObject({ code: 'LEGAL_ACCEPTANCE_REQUIRED' });
  }
  expect((await verify(present)).status).toBe(200);
});
