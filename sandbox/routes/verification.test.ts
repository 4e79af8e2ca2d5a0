/*
 * Plays a client that goes through human verification over HTTP, from challenge to ticket to
 * token. The tokens are then spent directly on the sandbox's verification state, as no route here
 * does that. The tests show that a challenge, a ticket and a token each work once, and a token
 * only for its purpose.
 */
import { expect, test } from 'vitest';

import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { createSandbox } from '../sandbox';

/**
 * Each call makes a sandbox of its own, so no ticket or token carries over between tests.
 */
function open() {
  const sandbox = createSandbox();
  const post = async (url: string, body?: object): Promise<Record<string, unknown>> => {
    const headers = { 'content-type': 'application/json' };
    const init = body ? { method: 'POST', headers, body: JSON.stringify(body) } : { method: 'POST' };
    const reply = await sandbox.handle(new Request(url, init));
    return { status: reply.status, ...((await reply.json()) as object) };
  };
  const captcha = `${PRODUCTION_WEB_ORIGIN}/captcha/${sandbox.world.verification.siteKey}`;
  return {
    verification: sandbox.world.verification,
    challenge: () => post(`${captcha}/challenge`),
    redeem: (token: unknown, solutions: number[]) => post(`${captcha}/redeem`, { token, solutions }),
    verify: (ticket: unknown, purpose = 'sms_login') =>
      post(`${PRODUCTION_API_BASE}/auth/human-verification/verify`, { ticket, platform: 'android', purpose }),
  };
}

test('wrong solutions give no ticket, and use the challenge up', async () => {
  const { challenge, redeem } = open();
  const { token } = await challenge();
  expect(await redeem(token, Array(50).fill(0))).toMatchObject({
    success: false,
    message: 'Invalid solution',
  });
  // The same answer now gets another message: the failed attempt has removed the challenge, so the
  // solutions are no longer judged.
  expect(await redeem(token, Array(50).fill(0))).toMatchObject({ message: 'Challenge invalid or expired' });
});

test('a ticket is exchanged once, and its token spent once and for its purpose', async () => {
  const { verification, challenge, redeem, verify } = open();
  // With no challenges to solve, an empty list of solutions earns a ticket and the test needs no
  // proof of work.
  verification.work.challengeCount = 0;
  const ticket = async () => (await redeem((await challenge()).token, [])).token;

  expect(await verify('made-up-ticket:0000')).toMatchObject({ code: 'HUMAN_VERIFICATION_FAILED' });
  // The ticket is genuine here, so the 400 can only come from the purpose.
  expect(await verify(await ticket(), 'anything')).toMatchObject({ status: 400 });

  const used = await ticket();
  const grant = await verify(used);
  expect(grant).toMatchObject({ verified: true, expiresInSeconds: 300 });
  expect(await verify(used)).toMatchObject({ code: 'HUMAN_VERIFICATION_FAILED' });
  expect(verification.spend(grant.verificationToken, 'sms_login')).toBe(true);
  expect(verification.spend(grant.verificationToken, 'sms_login')).toBe(false);

  const { verificationToken } = await verify(await ticket());
  // This token is fresh, so the refusal is due to the purpose alone.
  expect(verification.spend(verificationToken, 'password_recovery')).toBe(false);
});
