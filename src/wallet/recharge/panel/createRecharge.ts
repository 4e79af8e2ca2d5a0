import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { onForeground } from '../../../platform/foreground';
import type { DomesticRechargeClient } from '../createDomesticRechargeClient';
import type { RechargeCatalogue } from '../createRechargeRequests';
import {
  customRechargeSelection,
  packSelection,
  type RechargePack,
  type RechargeSelection,
} from '../rechargeCatalogue';
import { rechargeErrorMessage } from '../rechargeErrorMessage';
import { coordinateAndroidPaymentRecovery } from '../recovery/paymentRecovery';
import { androidPaymentRecoveryMessage, type PaymentRecoveryResult } from '../recovery/paymentRecoveryResult';

export interface RechargeState {
  /** The catalogue is absent while it's being read. */
  catalogue: RechargeCatalogue | null;
  selection: RechargeSelection | null;
  /** The member's own amount, as it was typed. */
  customText: string;
  busy: boolean;
  message: string;
  /** How the last recharge stands. */
  result: PaymentRecoveryResult | null;
}

/**
 * What the member can do with a recharge, one thing at a time. The one on record is also settled when the page
 * opens, at every return to the app and whenever WeChat says something, after the action under way.
 */
export function createRecharge(
  client: DomesticRechargeClient,
  native: WechatNativePort | undefined,
  onCredited: (orderId: string) => void,
) {
  const { getSnapshot, subscribe, change } = createViewState<RechargeState>({
    catalogue: null,
    selection: null,
    customText: '',
    busy: false,
    message: '',
    result: null,
  });
  const { start, restore } = coordinateAndroidPaymentRecovery(client);
  let isOpen = false;
  let settleNext = false;
  const reading = createLatestRequest();

  async function readCatalogue(): Promise<void> {
    const signal = reading.begin();
    change({ catalogue: null, selection: null });
    try {
      const catalogue = await client.catalogue();
      if (!signal.aborted) change({ catalogue });
    } catch (error) {
      if (!signal.aborted) change({ message: rechargeErrorMessage(error) });
    }
  }

  async function follow(operation: () => Promise<PaymentRecoveryResult>): Promise<void> {
    try {
      const result = await operation();
      if (!isOpen) return;
      // "idle" has nothing to say, so that the last word on a recharge stays.
      change(
        result.state === 'idle' ? { result } : { result, message: androidPaymentRecoveryMessage(result) },
      );
      if (result.state === 'credited' && result.orderId) onCredited(result.orderId);
    } catch (error) {
      if (isOpen) change({ message: rechargeErrorMessage(error) });
    }
  }

  async function settle(): Promise<void> {
    if (getSnapshot().busy) settleNext = true;
    else await follow(restore);
  }

  async function act(operation: () => Promise<PaymentRecoveryResult>): Promise<void> {
    if (!isOpen || getSnapshot().busy) return;
    change({ busy: true });
    await follow(operation);
    change({ busy: false });
    if (!isOpen || !settleNext) return;
    settleNext = false;
    await settle();
  }

  return {
    getSnapshot,
    subscribe,
    /** Follows the recharge until the returned function is called. */
    open(): () => void {
      isOpen = true;
      const stops = [onForeground(() => void settle()), native?.subscribe(() => void settle())];
      void settle();
      void readCatalogue();
      return () => {
        isOpen = false;
        reading.abort();
        for (const stop of stops) stop?.();
      };
    },
    readCatalogue,
    choosePack: (pack: RechargePack) => change({ customText: '', selection: packSelection(pack) }),
    typeAmount(customText: string): void {
      const { catalogue } = getSnapshot();
      if (!catalogue) return;
      change({ customText, selection: customRechargeSelection(customText, catalogue.options) });
    },
    async start(): Promise<void> {
      const { selection, result } = getSnapshot();
      if (!selection) return;
      await act(() => {
        // What was said of an earlier recharge would read as the outcome of this one.
        change(result?.state === 'pending' ? { message: '' } : { message: '', result: null });
        return start(selection);
      });
    },
    restore: () => act(restore),
    resume: () => act(client.resume),
    close: () => act(client.close),
  };
}
