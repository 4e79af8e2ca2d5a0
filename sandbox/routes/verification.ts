/*
 * Serves human verification on two origins: the API tells where the captcha is and exchanges
 * tickets, while the web origin hands out challenges, redeems solutions and serves the widget's
 * scripts. A redeemed challenge gives a ticket, the ticket gives a token for one purpose, and
 * spendHumanToken uses that token up for another route. The state behind these steps is in
 * world.verification.
 */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';

import {
  isHumanVerificationPurpose,
  type HumanVerificationPurpose,
} from '../../src/auth/verification/verificationRequest';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { openRoutes, refuse, Reply, type SandboxRequest, under } from '../route';
import type { World } from '../world';

/**
 * The captcha's endpoint is a path without an origin; captchaRoutes answers it on the web origin.
 */
export const verificationRoutes = openRoutes({
  'GET /auth/human-verification/config': (_, { verification }) => ({
    required: true,
    provider: 'cap',
    capApiEndpoint: `/captcha/${verification.siteKey}/`,
  }),

  'POST /auth/human-verification/verify': async ({ body }, { verification }) => {
    // Checked before the exchange, so a wrong purpose doesn't cost the client its ticket.
    if (!isHumanVerificationPurpose(body.purpose)) throw refuse(400, 'VALIDATION_ERROR', 'purpose 无效');
    const verificationToken = await verification.exchange(String(body.ticket), body.purpose);
    if (!verificationToken) throw refuse(422, 'HUMAN_VERIFICATION_FAILED', '人机验证未通过');
    return { verified: true, verificationToken, expiresInSeconds: verification.grantSeconds };
  },
});

/** On the web origin: what the verification page's widget asks for. */
export const captchaRoutes = under(
  PRODUCTION_WEB_ORIGIN,
  openRoutes({
    'POST /captcha/{siteKey}/challenge': (request, world) => {
      checkSite(request, world);
      return world.verification.createChallenge();
    },

    'POST /captcha/{siteKey}/redeem': (request, world) => {
      checkSite(request, world);
      return world.verification.redeem(request.body as { token: string; solutions: number[] });
    },

    'GET /cap-assets/cap_wasm_bg.wasm': () =>
      asset('@cap.js/wasm/browser/cap_wasm_bg.wasm', 'application/wasm'),
    'GET /cap-assets/cap.min.js': () => asset('cap-widget/cap.min.js', 'text/javascript'),
    'GET /cap-assets/pako_inflate.min.js': () => asset('pako/browser/inflate', 'text/javascript'),
  }),
);

/** For routes that only a verified human may call: takes the request's token, which then is spent. */
export function spendHumanToken(
  { body }: Pick<SandboxRequest, 'body'>,
  purpose: HumanVerificationPurpose,
  { verification }: World,
): void {
  // A successful spend is final: if the calling route refuses the request afterwards, the client
  // needs a new token.
  if (!verification.spend(body.humanVerificationToken, purpose)) {
    throw refuse(422, 'HUMAN_VERIFICATION_REQUIRED', '请先完成人机验证');
  }
}

function checkSite({ params }: SandboxRequest<'siteKey'>, { verification }: World): void {
  if (params.siteKey !== verification.siteKey) throw refuse(404, 'SITE_NOT_FOUND', '站点不存在');
}

/**
 * An ES module has no require of its own, and this one finds files inside installed packages. It
 * is set after the routes are built, which is early enough because asset runs only on a request.
 */
const { resolve } = createRequire(import.meta.url);

async function asset(name: string, type: string): Promise<Reply> {
  return new Reply(200, await readFile(resolve(name)), { 'content-type': type });
}
