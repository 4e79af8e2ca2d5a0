/*
 * Serves the page on which a member proves to be human inside the iOS app. The route checks the
 * address and writes purpose, nonce and site key into the HTML. The page's script then solves the
 * captcha, exchanges the ticket for a token at the API and posts the result to the app.
 */
import {
  isHumanVerificationNonce,
  isHumanVerificationPurpose,
} from '../../src/auth/verification/verificationRequest';
import { scriptJson } from '../../src/core/scriptJson';
import { PRODUCTION_API_BASE, PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { htmlPage, openRoutes, refuse, under } from '../route';

/** On the web origin: the site's own verification page, which the iOS gate shows and restyles. */
export const verificationPageRoutes = under(
  PRODUCTION_WEB_ORIGIN,
  openRoutes({
    'GET /security-verification': ({ query: { platform, purpose, nonce } }, { verification }) => {
      // Purpose and nonce go back to the app in each message, so they are checked before a page is
      // made from them.
      if (platform !== 'ios' || !isHumanVerificationPurpose(purpose) || !isHumanVerificationNonce(nonce)) {
        throw refuse(400, 'VALIDATION_ERROR', '验证链接无效');
      }
      return htmlPage(pageOf(purpose, nonce, verification.siteKey));
    },
  }),
);

/**
 * The wasm address is set before the widget's script loads, so that the widget takes the file from
 * this origin. The values reach the script through scriptJson, which makes them one literal. A
 * success message carries the token and its lifetime, with no type; a failure at any step before
 * that posts the error type instead. The button stays disabled either way, so another attempt
 * needs the page loaded again. Posting works only in a WKWebView whose app has registered the
 * ztvSecurityVerification handler.
 */
const pageOf = (purpose: string, nonce: string, siteKey: string) => `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>安全验证</title>
  <link rel="stylesheet" href="/sandbox/font/index.css">
  <style>
    body { margin: 0; background: #fbfaf6; font: 16px/1.6 Roboto, system-ui, sans-serif }
    .ztv-auth-page { display: grid; place-items: center; min-height: 100vh }
    .ztv-auth-card { width: 320px; padding: 32px; border: 1px solid #e8e1d2; border-radius: 18px; background: #fff }
    .human-verification-gate { width: 100%; min-height: 44px; border: 0; font: inherit }
  </style>
  <div class="ztv-route-content"><main class="ztv-auth-page"><section class="ztv-auth-card">
    <p class="ztv-eyebrow">SECURITY</p>
    <h1>安全验证</h1>
    <p>完成验证后会自动返回应用。</p>
    <div class="human-verification-wrap"><button class="human-verification-gate">点击完成安全验证</button></div>
  </section></main></div>
  <script>
    window.CAP_CUSTOM_WASM_URL = location.origin + '/cap-assets/cap_wasm_bg.wasm';
  </script>
  <script src="/cap-assets/cap.min.js"></script>
  <script>
    const { purpose, nonce, siteKey, api } = ${scriptJson({ purpose, nonce, siteKey, api: PRODUCTION_API_BASE })};
    const post = (message) => webkit.messageHandlers.ztvSecurityVerification.postMessage({ ...message, purpose, nonce });
    const button = document.querySelector('button');
    button.onclick = async () => {
      button.disabled = true;
      button.textContent = '正在验证…';
      try {
        const { token: ticket } = await new Cap({ apiEndpoint: '/captcha/' + siteKey + '/' }).solve();
        const reply = await fetch(api + '/auth/human-verification/verify', {
          method: 'POST',
          headers: { 'content-type': 'application/json' },
          body: JSON.stringify({ ticket, purpose }),
        });
        if (!reply.ok) throw new Error('The proof was refused.');
        const { verificationToken, expiresInSeconds } = await reply.json();
        post({ verificationToken, expiresInSeconds });
      } catch {
        post({ type: 'ztv-security-verification-error' });
      }
    };
  </script>
</html>`;
