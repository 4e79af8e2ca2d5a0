import { useRef, useState } from 'react';

import { apiRequest } from '../../core/api';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { useOptionalFullSandboxAcceptance } from '../../core/release/useOptionalFullSandboxAcceptance';
import { useOptionalProviderPayments } from '../../ios/checkout/hosted/useProviderPayments';
import { useOptionalStorePurchases } from '../../ios/store/useStorePurchases';
import { builtInJoin } from './builtInJoin';
import type { HomeCommunity } from './homeCommunity';

interface BuiltInJoinOptions {
  token: string;
  acceptanceSandbox: boolean;
  onJoined: () => Promise<void>;
  onSimulated: () => void;
}

export type BuiltInJoining = ReturnType<typeof useBuiltInJoin>;

/** Joins a community at one press, and one press at a time. */
export function useBuiltInJoin({ token, acceptanceSandbox, onJoined, onSimulated }: BuiltInJoinOptions) {
  const isRunning = useRef(false);
  const [state, setState] = useState({ isBusy: false, message: '' });
  const [hasAgreed, setAgreed] = useState(false);
  const providers = {
    store: useOptionalStorePurchases(),
    payments: useOptionalProviderPayments(),
    acceptance: useOptionalFullSandboxAcceptance(),
  };

  async function join(community: HomeCommunity): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setState({ isBusy: true, message: '' });
    let message = '';
    try {
      const means = { ...providers, token, request: apiRequest, acceptanceSandbox, hasAgreed };
      const result = await builtInJoin(community, means);
      message = result.message;
      setState({ isBusy: true, message });
      if (result.membership === 'simulated') onSimulated();
      if (result.membership === 'real') await onJoined();
    } catch (error) {
      message = mobileErrorMessage(error, '加入失败');
    }
    isRunning.current = false;
    setState({ isBusy: false, message });
  }
  return { ...state, acceptanceSandbox, hasAgreed, setAgreed, join };
}
