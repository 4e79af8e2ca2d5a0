/*
 * Joins the server's capability and offers, the member's chosen quote and the pending payment into
 * what a recharge page shows and allows. Results come in from paying, from recovery, from WeChat's
 * return and from a manual lookup. All four go through `report`, which says the outcome and passes
 * on a credited order.
 */
import { useEffect, useMemo } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { fundingCapability, type WechatNativePort, type WechatReturn } from '../../core/finance/wechatPay';
import type { AndroidDistribution } from '../../core/release/runtimeConfig';
import { useReading } from '../../core/useReading';
import { useLatest } from '../../navigation/useLatest';
import {
  androidPaymentRecoveryMessage,
  type PaymentRecoveryResult,
} from '../recharge/recovery/paymentRecoveryResult';
import { usePaymentRecovery } from '../recharge/recovery/usePaymentRecovery';
import type { DiamondPaymentContract } from './diamondPaymentContract';
import { DOMESTIC, openContractPayment } from './openContractPayment';
import { useQuoteChoice } from './useQuoteChoice';

export interface ContractRechargeOptions {
  accountId: string;
  distribution: AndroidDistribution;
  contract?: DiamondPaymentContract;
  native?: WechatNativePort;
  restricted: boolean;
  /** A change reads capability and offers again. */
  reloads: number;
  onCredited: (orderId: string) => void;
}

export type ContractRecharge = ReturnType<typeof useContractRecharge>;

/** Buying diamonds by quote. Without a contract nothing is read and nothing can be bought. */
export function useContractRecharge(options: ContractRechargeOptions) {
  const { accountId, distribution, native, restricted, reloads } = options;
  // Any other distribution drops the contract, which leaves `payment` unset, pauses the reading
  // and closes buying.
  const contract = distribution === 'domestic' ? options.contract : undefined;
  const { isCurrent, busy, message, run, say } = useOperation([accountId, contract, native], {
    sentenceFor: () => '原单结果待确认，请联网后查询原单；不会自动重新下单。',
    followsForeground: false,
  });
  const payment = useMemo(
    () => contract && native && openContractPayment({ accountId, contract, native, isCurrent }),
    [accountId, contract, native, isCurrent],
  );
  const choice = useQuoteChoice(accountId, DOMESTIC);

  const { value: catalogue, error } = useReading([contract, reloads], {
    paused: !contract,
    async read() {
      const [capability, offers = []] = await Promise.all([contract?.capabilities(), contract?.offers()]);
      // Offers that don't fit this account and distribution are left out here, so they can't be
      // picked.
      return { capability, offers: offers.filter(choice.isValid) };
    },
    failure: () => '充值报价暂不可用，不会采用本地价格下单。',
  });
  const { clear } = choice;
  // A quote belongs to the contract and reading it was chosen under. The typed text stays.
  useEffect(clear, [clear, contract, reloads]);
  useEffect(() => {
    if (error) say(error);
  }, [error, say]);

  const hasSpoken = useLatest(busy || message !== '');
  // A result that arrives after an account switch is neither said nor credited.
  const report = useLatest((result: PaymentRecoveryResult, wechatReturn?: WechatReturn) => {
    if (!isCurrent()) return;
    say(androidPaymentRecoveryMessage(result, wechatReturn));
    if (result.state === 'credited' && result.orderId) options.onCredited(result.orderId);
  });

  const recovery = usePaymentRecovery(payment);
  useEffect(() => {
    const { result, message: failure } = recovery;
    if (failure) say(failure);
    // The return from WeChat finds no record once the payment has settled, and must not talk over its outcome.
    else if (result && (result.state !== 'idle' || !hasSpoken.current)) report.current(result);
  }, [recovery, say, report, hasSpoken]);

  useEffect(() => {
    if (!payment) return;
    // A return that comes while a lookup runs is dropped. `finally` resets the flag, so a failed
    // lookup doesn't block the next one.
    let isRestoring = false;
    return native?.subscribe((wechatReturn) => {
      if (isRestoring) return;
      isRestoring = true;
      void payment
        .restore()
        .then((result) => result.state !== 'idle' && report.current(result, wechatReturn))
        .catch(() => say('原单查询暂不可用，记录已保留；不会重新下单。'))
        .finally(() => (isRestoring = false));
    });
  }, [payment, native, say, report]);

  const allows = (flag: string) => fundingCapability(catalogue?.capability, accountId, flag);
  // `restricted` closes quoting and paying but not `lookUp`, which needs only `payment`.
  const mayRecharge = Boolean(payment) && !restricted && allows('recharge');
  const canQuote = mayRecharge && !busy && allows('custom') && choice.hasAmount;

  return {
    busy,
    message,
    choice,
    offers: catalogue?.offers ?? [],
    mayRecharge,
    canQuote,
    canPay: mayRecharge && !busy && choice.isValid(choice.quote),
    askQuote(): void {
      if (!contract || !canQuote) return;
      void run(async () => {
        // Only a failure is spoken. A good answer that was overtaken is dropped by `ask` without a
        // word.
        const { failed } = await choice.ask(contract.customQuote);
        return failed ? '报价未确认，请重新查询，不会按本地估价充值。' : undefined;
      });
    },
    pay(): void {
      const { quote } = choice;
      if (!mayRecharge || !payment || !native || !quote || !choice.isValid(quote)) return;
      void run(async () => {
        // The quote is already held in a local constant, so it can still be paid, while the
        // cleared choice turns `canPay` off.
        clear();
        // Inspecting comes before `start`, so a phone without a usable WeChat ends here with no
        // order asked for.
        const { installed, paymentSupported } = await native.inspect();
        if (!isCurrent()) return;
        if (!installed) return '未安装微信；不会创建支付单或跳转网页支付。';
        if (!paymentSupported)
          return '当前微信版本不支持 App 支付，请更新微信；不会创建支付单或跳转网页支付。';
        // `report` returns nothing, so `run` gets no second sentence.
        return report.current(await payment.start(quote));
      });
    },
    lookUp:
      payment &&
      (() =>
        void payment
          .restore()
          .then((result) => report.current(result))
          .catch(() => say('原单查询失败，记录已保留'))),
  };
}
