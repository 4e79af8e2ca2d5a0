import type { ReactNode } from 'react';

import { StorePurchaseProvider } from '../../../ios/store/StorePurchaseProvider';
import type { Navigate } from '../../../navigation/routes';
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
  children: ReactNode;
}

/** As shipped nobody mounts them, so they are only there with the switches on. */
export function PurchaseProviders({ token, userId, navigate, children }: PurchaseProvidersProps) {
  if (shutPaths.modes().platform !== 'ios') return children;
  return (
    <StorePurchaseProvider
      token={token}
      userId={userId}
      onCompleted={({ targetScreen, targetEntityId }) => navigate(targetScreen, targetEntityId)}
    >
      {children}
    </StorePurchaseProvider>
  );
}
