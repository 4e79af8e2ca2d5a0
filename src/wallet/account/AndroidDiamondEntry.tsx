import { useEffect, useState } from 'react';

import { AndroidEarningsEntry } from '../../commerce/earnings/AndroidEarningsEntry';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidDiamondScreen } from './AndroidDiamondScreen';
import { openDiamondAccount } from './openDiamondAccount';

export interface AndroidDiamondEntryProps {
  accountId: string;
  token: string;
  navigate: Navigate;
  /** Whether money may move at this moment. */
  transactionsEnabled?: boolean;
  earnings?: boolean;
}

export function AndroidDiamondEntry({ earnings = false, ...member }: AndroidDiamondEntryProps) {
  const session = useOpaqueRenderKey(`${member.accountId}:${member.token}`);
  return earnings ? <AndroidEarningsEntry {...member} /> : <DiamondWalletEntry key={session} {...member} />;
}

function DiamondWalletEntry(props: Omit<AndroidDiamondEntryProps, 'earnings'>) {
  const { accountId, token, navigate, transactionsEnabled = false } = props;
  const [{ live, client, recharge, native }] = useState(() => openDiamondAccount(accountId, token));
  // The screen below reads this while it's drawn, so an effect would set it too late.
  live.transactionsEnabled = transactionsEnabled;
  useEffect(() => {
    live.isShown = true;
    return () => {
      live.isShown = false;
    };
  }, [live]);
  return (
    <AndroidDiamondScreen
      client={client}
      distribution={runtimeConfig.androidDistribution}
      navigate={navigate}
      rechargeClient={recharge}
      native={native}
    />
  );
}
