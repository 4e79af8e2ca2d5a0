import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';

import { userFacingError } from '../../../core/messages/userFacing';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import { iosAccountSandboxEnabled, iosDiamondSandboxEnabled } from '../../store/diamondScopes';
import { useStorePurchases } from '../../store/useStorePurchases';
import { type IOSDiamondMarketplaceContext, readMarketplace } from './diamondCatalogue';

const empty = (error: string): IOSDiamondMarketplaceContext => ({ packs: [], prices: new Map(), error });

const Marketplace = createContext(empty('测试商店尚未连接'));

export const useIOSDiamondMarketplace = () => useContext(Marketplace);

/** Why no packs can be offered at present, or null. */
function useObstacle(): string | null {
  const { connected, applePurchaseV2 } = useStorePurchases();
  const isInFront = useSyncExternalStore(appLifecycle.onState, isInForeground);
  if (applePurchaseV2 || !iosDiamondSandboxEnabled()) return '当前版本暂不支持 Apple Sandbox 测试充值';
  if (!isInFront) return '返回 App 后将重新核对 App Store 套餐';
  return connected ? null : 'App Store 已断开，请等待重新连接';
}

const failureSentence = (error: unknown) =>
  iosAccountSandboxEnabled()
    ? '测试充值暂不可用，请稍后再试；不影响正式账户登录及钱包查询。'
    : userFacingError(error, '无法加载测试商店', { operation: 'read' });

/** Offers the diamond packs of the App Store's sandbox. It stands inside the `StorePurchaseProvider`. */
export function IOSDiamondMarketplaceProvider({ children }: { children: ReactNode }) {
  const { ownerUserId } = useStorePurchases();
  const obstacle = useObstacle();
  const [published, publish] = useState(() => empty('正在连接 Apple Sandbox…'));

  useEffect(() => {
    publish(empty(obstacle ?? '正在重新核对 App Store 套餐…'));
    if (obstacle) return;
    let isCurrent = true;
    readMarketplace(() => isCurrent).then(
      (read) => isCurrent && read && publish(read),
      (error: unknown) => isCurrent && publish(empty(failureSentence(error))),
    );
    return () => {
      isCurrent = false;
    };
  }, [obstacle, ownerUserId]);

  const value = useMemo(() => (obstacle ? empty(obstacle) : published), [obstacle, published]);
  return <Marketplace.Provider value={value}>{children}</Marketplace.Provider>;
}
