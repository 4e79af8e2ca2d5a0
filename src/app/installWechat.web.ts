import { setAppState } from '../platform/appLifecycle';
import { installWechatAppPay } from '../platform/wechatAppPay.web';

const CASHIER = '/sandbox/cashier';
const WIDTH = 420;
const GAP = 16;

/** The browser phone's WeChat is the sandbox's cashier, in a window beside it. */
export function installWechat(): void {
  installWechatAppPay({
    cashier: CASHIER,
    setForeground: (inFront) => setAppState(inFront ? null : 'background'),
    show: showCashier,
  });
}

function showCashier(onClosed: () => void): () => void {
  const right = screenX + outerWidth + GAP;
  const left = right + WIDTH <= screen.availWidth ? right : screenX - GAP - WIDTH;
  const cashier = window.open(CASHIER, 'cashier', `left=${left},top=${screenY},width=${WIDTH},height=760`);
  // No event tells that another window was closed.
  const watch = setInterval(() => {
    if (!cashier?.closed) return;
    clearInterval(watch);
    onClosed();
  }, 200);
  return () => {
    clearInterval(watch);
    cashier?.close();
  };
}
