import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { optionalWechatNativePort } from '../../core/finance/wechatPay';
import { uuid } from '../../core/ids';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { openRechargeClient } from '../recharge/openRechargeClient';
import { createAndroidDiamondReadClient } from './createAndroidDiamondReadClient';

/**
 * All that the diamond page of one signed-in member works with, made once: a recharge goes on while WeChat
 * covers the app and money may not move, so that is asked of `live` each time.
 */
export function openDiamondAccount(accountId: string, token: string) {
  const live = { isShown: true, transactionsEnabled: false };
  const isCurrent = () => live.isShown;
  const client = createAndroidDiamondReadClient({
    accountId,
    token,
    sessionId: uuid(),
    request: apiRequest,
    isCurrent,
    onSessionExpired: notifySessionExpiredFromExternal,
  });
  if (runtimeConfig.androidDistribution !== 'domestic') return { live, client };

  const native = optionalWechatNativePort() ?? undefined;
  const canTransact = () => live.isShown && live.transactionsEnabled;
  const recharge = openRechargeClient({ accountId, token, isCurrent, canTransact, native });
  return { live, client, recharge, native };
}
