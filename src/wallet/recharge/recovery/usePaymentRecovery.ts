import { useEffect, useState } from 'react';

import { onForeground } from '../../../platform/foreground';
import type { PaymentRecoveryResult } from './paymentRecoveryResult';

interface Found {
  result: PaymentRecoveryResult | null;
  /** Why the payment couldn't be looked at. */
  message: string;
}

const NOTHING: Found = { result: null, message: '' };

/** Looks at the payment on record when the screen shows, and at every return to the app. */
export function usePaymentRecovery(
  recovery: { restore: () => Promise<PaymentRecoveryResult> } | null | undefined,
): Found {
  const [found, setFound] = useState(NOTHING);
  useEffect(() => {
    setFound(NOTHING);
    if (!recovery) return;
    let shown = true;
    let running = false;
    async function restore(source: NonNullable<typeof recovery>) {
      if (running) return;
      running = true;
      try {
        const result = await source.restore();
        if (shown) setFound({ result, message: '' });
      } catch {
        const message = '暂未确认原支付单状态，请联网后查询原单；不会自动重新下单。';
        if (shown) setFound(({ result }) => ({ result, message }));
      }
      running = false;
    }
    void restore(recovery);
    const stop = onForeground(() => void restore(recovery));
    return () => {
      shown = false;
      stop();
    };
  }, [recovery]);
  return found;
}
