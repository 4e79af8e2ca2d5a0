import type { WechatNativePort } from '../../core/finance/wechatPay';
import { onForeground } from '../onForeground';
import type { DomesticRechargeClient } from './createDomesticRechargeClient';
import { androidPaymentRecoveryMessage, type PaymentRecoveryResult } from './paymentRecoveryResult';
import type { RechargeSelection } from './rechargeCatalogue';
import { rechargeErrorMessage } from './rechargeErrorMessage';

export interface RechargeView {
  busy: boolean;
  message: string;
  result: PaymentRecoveryResult | null;
}

export interface RechargeReport {
  show: (change: Partial<RechargeView>) => void;
  credited: (orderId: string) => void;
}

/**
 * What the member can do with a recharge, one thing at a time. The one on record is also settled now, at every
 * return to the app and whenever WeChat says something, after the action under way.
 */
export function createRechargeActions(
  client: DomesticRechargeClient,
  native: WechatNativePort | undefined,
  { show, credited }: RechargeReport,
) {
  let left = false;
  let acting = false;
  let settleNext = false;

  async function follow(operation: () => Promise<PaymentRecoveryResult>): Promise<void> {
    try {
      const result = await operation();
      if (left) return;
      // "idle" has nothing to say, so that the last word on a recharge stays.
      const message = result.state === 'idle' ? undefined : androidPaymentRecoveryMessage(result);
      show(message === undefined ? { result } : { result, message });
      if (result.state === 'credited' && result.orderId) credited(result.orderId);
    } catch (error) {
      if (!left) show({ message: rechargeErrorMessage(error) });
    }
  }

  async function settle(): Promise<void> {
    if (acting) settleNext = true;
    else await follow(client.restore);
  }

  async function act(operation: () => Promise<PaymentRecoveryResult>): Promise<void> {
    if (left || acting) return;
    acting = true;
    show({ busy: true });
    await follow(operation);
    acting = false;
    if (left) return;
    show({ busy: false });
    if (!settleNext) return;
    settleNext = false;
    await settle();
  }

  const stops = [onForeground(() => void settle()), native?.subscribe(() => void settle())];
  void settle();

  return {
    start: (selection: RechargeSelection) => act(() => client.start(selection)),
    restore: () => act(client.restore),
    resume: () => act(client.resume),
    close: () => act(client.close),
    leave(): void {
      left = true;
      for (const stop of stops) stop?.();
    },
  };
}
