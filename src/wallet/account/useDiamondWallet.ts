/*
 * Reads the balance when the component mounts, when the client changes and on reload, and keeps
 * the outcome as one view.
 */
import { useEffect, useState } from 'react';

import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { AndroidDiamondReadClient } from './createAndroidDiamondReadClient';
import type { DiamondWallet } from './diamondWallet';

export interface WalletView {
  wallet: DiamondWallet | null;
  loading: boolean;
  error: string;
}

const LOADING: WalletView = { wallet: null, loading: true, error: '' };

/** The balance of the client's member. Nothing of an earlier reading stays while it's read again. */
export function useDiamondWallet(client: AndroidDiamondReadClient) {
  const [view, setView] = useState(LOADING);
  // Its value is never shown; raising it only makes the effect run again.
  const [readings, setReadings] = useState(0);
  useEffect(() => {
    const reading = new AbortController();
    const show = (outcome: Partial<WalletView>) => {
      // An answer that comes after the abort is dropped, or a slow old reading could overwrite a
      // newer one.
      if (!reading.signal.aborted) setView({ ...LOADING, loading: false, ...outcome });
    };
    setView(LOADING);
    client.wallet(reading.signal).then(
      (wallet) => show({ wallet }),
      (failure: unknown) => show({ error: mobileErrorMessage(failure, '余额读取失败') }),
    );
    return () => reading.abort();
  }, [client, readings]);
  return { ...view, reload: () => setReadings((count) => count + 1) };
}
