import { setAppState } from '../../platform/appLifecycle.node';
import { installWechatAppPay } from '../../platform/wechatAppPay.web';
import { wechatNativePort } from '../finance/wechatPay';
import { PRODUCTION_WEB_ORIGIN } from '../settings';

/** Gives the phone under test a WeChat whose members are those of the connected sandbox's cashier. */
export function connectWechat() {
  setAppState('active');
  installWechatAppPay({
    cashier: `${PRODUCTION_WEB_ORIGIN}/sandbox/cashier`,
    setForeground: (inFront) => setAppState(inFront ? 'active' : 'background'),
  });
  return wechatNativePort();
}
