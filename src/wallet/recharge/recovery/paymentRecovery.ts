import type { PaymentRecoveryResult } from './paymentRecoveryResult';

export interface PaymentRecoverySource<Quote> {
  start: (quote: Quote) => Promise<PaymentRecoveryResult>;
  restore: () => Promise<PaymentRecoveryResult>;
}

/** No payment begins while another is begun or looked at, and whoever wants to look at one waits their turn. */
export function coordinateAndroidPaymentRecovery<Quote, Source extends PaymentRecoverySource<Quote>>(
  source: Source & PaymentRecoverySource<Quote>,
): Source {
  let starting: Promise<PaymentRecoveryResult> | null = null;
  let restoring: Promise<PaymentRecoveryResult> | null = null;
  return {
    ...source,
    start(quote: Quote) {
      if (starting || restoring) return Promise.reject(new Error('原支付单正在处理中，请勿重复操作'));
      starting = Promise.resolve()
        .then(() => source.start(quote))
        .finally(() => (starting = null));
      return starting;
    },
    restore() {
      restoring ??= Promise.resolve(starting)
        .catch(() => null)
        .then(() => source.restore())
        .finally(() => (restoring = null));
      return restoring;
    },
  };
}
