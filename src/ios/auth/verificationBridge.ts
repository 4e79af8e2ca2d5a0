import { VERIFICATION_PATH } from '../../auth/verification/verificationRequest';
import { scriptJson } from '../../core/scriptJson';
import { VERIFICATION_HANDLER } from '../../platform/verificationViewProps';
import { LAYOUT, PAGE_HEIGHT, READY } from './verificationMessages';

const DARK_STRIP = `
html, body, .ztv-route-content, .ztv-auth-page {
  margin: 0 !important; padding: 0 !important; min-height: 0 !important;
  background: #172128 !important; color: #f6f2e6 !important;
}
.ztv-route-content, .ztv-auth-page { display: block !important; }
.ztv-auth-card {
  width: 100% !important; max-width: none !important; margin: 0 !important; padding: 0 !important;
  border: 0 !important; box-shadow: none !important; background: none !important;
}
.ztv-auth-card > h1, .ztv-auth-card > h2, .ztv-auth-card > .ztv-eyebrow,
.ztv-auth-card > p:not(.ztv-form-error):not(.ztv-success-message) { display: none !important; }
.human-verification-wrap { margin: 0 !important; }
.human-verification-gate {
  min-height: 52px !important; font-size: 15px !important; border-radius: 14px !important;
  background: #e0c57e !important; color: #11191e !important;
}
.human-verification-error, .ztv-form-error { color: #ffb6ae !important; }`;

/** The script that turns the server's page into a dark strip, says that it's there, and reports its height. */
export function createIOSSecurityVerificationBridge(origin: string, purpose: string, nonce: string): string {
  return `(function ({ origin, purpose, nonce, css }) {
  if (parent !== window || location.origin !== origin || location.pathname !== '${VERIFICATION_PATH}') return;

  function connect(retries) {
    const handler = window.webkit?.messageHandlers?.${VERIFICATION_HANDLER};
    if (typeof handler?.postMessage !== 'function' || !document.head || !document.body) {
      if (retries > 0) setTimeout(() => connect(retries - 1), 50);
      return;
    }
    if (window.__ztvIOSSecurityBridgeReady === nonce) return;
    handler.postMessage({ type: '${READY}', purpose, nonce });
    document.documentElement.setAttribute('data-ztv-verification-theme', 'dark');
    document.head.appendChild(document.createElement('style')).textContent = css;
    window.__ztvIOSSecurityBridgeReady = nonce;

    let reported;
    function report() {
      const card = document.querySelector('.ztv-auth-card');
      if (!card) return;
      const needed = Math.ceil(card.getBoundingClientRect().height) + 8;
      const height = Math.min(${PAGE_HEIGHT.max}, Math.max(${PAGE_HEIGHT.min}, needed));
      if (height === reported) return;
      reported = height;
      handler.postMessage({ type: '${LAYOUT}', purpose, nonce, height });
    }
    report();
    if (window.ResizeObserver) new ResizeObserver(report).observe(document.body);
  }
  connect(100);
})(${scriptJson({ origin, purpose, nonce, css: DARK_STRIP })});
true;`;
}
