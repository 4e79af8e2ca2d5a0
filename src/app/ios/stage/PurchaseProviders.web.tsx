import type { ReactNode } from 'react';

import { ProviderPaymentProvider } from '../../../ios/checkout/hosted/ProviderPaymentProvider';
import { IOSDiamondMarketplaceProvider } from '../../../ios/checkout/marketplace/IOSDiamondMarketplaceProvider';
import { StorePurchaseProvider } from '../../../ios/store/StorePurchaseProvider';
import type { Navigate } from '../../../navigation/routes';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { setAppState } from '../../../platform/appLifecycle.web';
import { setAppStore } from '../../../platform/appStore.web';
import { createSandboxStore } from '../../../platform/sandboxStore.web';
import { shutPaths } from '../../../platform/shutPaths';
import { showBeside } from '../../showBeside.web';

const STORE = '/sandbox/store';

/** The stage's App Store is the sandbox's, in a window beside the phone. */
export function installStore(): void {
  setAppStore(
    createSandboxStore({
      address: STORE,
      setForeground: (inFront) => setAppState(inFront ? null : 'background'),
      show: (onClosed) => showBeside(STORE, onClosed),
    }),
  );
}

interface PurchaseProvidersProps {
  token: string;
  userId: string;
  navigate: Navigate;
  onRefreshAccess: () => Promise<unknown>;
  children: ReactNode;
}

/** As shipped nobody mounts them, so they are only there with the switches on. */
export function PurchaseProviders(props: PurchaseProvidersProps) {
  const { token, userId, navigate, onRefreshAccess, children } = props;
  const onPaid = useSteadyCallback(async () => {
    await onRefreshAccess();
  });
  if (shutPaths.modes().platform !== 'ios') return children;
  return (
    <StorePurchaseProvider
      token={token}
      userId={userId}
      onCompleted={({ targetScreen, targetEntityId }) => navigate(targetScreen, targetEntityId)}
    >
      <ProviderPaymentProvider token={token} userId={userId} onCompleted={onPaid}>
        <IOSDiamondMarketplaceProvider>{children}</IOSDiamondMarketplaceProvider>
      </ProviderPaymentProvider>
    </StorePurchaseProvider>
  );
}
