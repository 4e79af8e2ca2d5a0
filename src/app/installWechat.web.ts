import { setAppState } from '../platform/appLifecycle';
import { installWechatAppPay } from '../platform/wechatAppPay.web';
import { showBeside } from './showBeside.web';

const CASHIER = '/sandbox/cashier';

/** The browser phone's WeChat is the sandbox's cashier, in a window beside it. */
export function installWechat(): void {
  installWechatAppPay({
    cashier: CASHIER,
    setForeground: (inFront) => setAppState(inFront ? null : 'background'),
    show: (onClosed) => showBeside(CASHIER, onClosed),
  });
}
