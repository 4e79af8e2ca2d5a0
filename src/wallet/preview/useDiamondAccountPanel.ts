import { useEffect } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import type { RechargeQuote } from '../../core/finance/funding';
import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { usePagedList } from '../../core/paging/usePagedList';
import { useReading } from '../../core/useReading';
import type { AndroidDiamondReadClient } from '../account/createAndroidDiamondReadClient';
import type { DiamondLedgerEntry } from '../account/diamondLedger';
import { readDiamondAccountBalance } from '../account/diamondWallet';
import type { PendingDiamondPayment } from '../contract/createPendingDiamondPayment';
import { useQuoteChoice } from '../contract/useQuoteChoice';
import { usePaymentRecovery } from '../recharge/recovery/usePaymentRecovery';

export type DiamondAccountClient = Pick<
  AndroidDiamondReadClient,
  'accountId' | 'scopeKey' | 'mode' | 'wallet' | 'transactions'
>;

/** A simulated recharge, for accepting the app without real money. */
export interface FundingFixture {
  mode: 'fixture';
  controller: PendingDiamondPayment;
  offers: readonly RechargeQuote[];
  customEnabled: boolean;
  quoteCustom: (priceMinor: number) => Promise<RechargeQuote>;
}

export interface DiamondAccountSource {
  client?: DiamondAccountClient;
  distribution: string;
  fixture?: FundingFixture;
}

export const SIMULATED_OUTCOMES = {
  credited: '隔离模拟：服务端验单及入账已确认',
  failed: '隔离模拟：原支付单已关闭或失败',
  pending: '隔离模拟：原单待确认，尚未到账',
};

/** A fixture never acts on a real account, nor on another's. */
function matchingFixture({ client, distribution, fixture }: DiamondAccountSource) {
  if (client?.mode !== 'fixture' || fixture?.mode !== 'fixture') return undefined;
  const { controller } = fixture;
  return controller.accountId === client.accountId && controller.distribution === distribution
    ? fixture
    : undefined;
}

export function useDiamondAccountPanel(source: DiamondAccountSource) {
  const { client, distribution } = source;
  const fixture = matchingFixture(source);
  const { busy, message, run, say } = useOperation([client, distribution], {
    sentenceFor: () => mobileUserCopy('原支付单状态待确认；不会自动重新下单，请返回前台查询原单。'),
    followsForeground: false,
  });
  const choice = useQuoteChoice(client?.accountId ?? '', distribution);

  const balance = useReading([client, distribution], {
    async read(signal) {
      if (!client) return null;
      const reply = await client.wallet(signal);
      return reply.userId === client.accountId ? readDiamondAccountBalance(reply, client.accountId) : null;
    },
    failure: () => '钻石账户暂不可读取，请稍后刷新。',
  });
  const { value: wallet, error, reload } = balance;
  useEffect(() => {
    if (error) say(error);
  }, [error, say]);

  const ledger = usePagedList<DiamondLedgerEntry>({
    scopeKey: client?.scopeKey ?? 'diamonds-blocked',
    identify: ({ id }) => id,
    loadPage: async (page, pageSize, signal) => (client ? client.transactions(page, pageSize, signal) : []),
  });
  const { refresh: refreshLedger } = ledger;
  function refresh(): void {
    reload();
    refreshLedger();
  }

  const recovery = usePaymentRecovery(fixture?.controller);
  const creditedOrder = recovery.result?.state === 'credited' ? recovery.result : null;
  useEffect(() => {
    if (!creditedOrder) return;
    reload();
    refreshLedger();
  }, [creditedOrder, reload, refreshLedger]);

  const canBuy = (quote: RechargeQuote) =>
    !busy && wallet?.accountRestricted === false && choice.isValid(quote);

  return {
    fixture,
    wallet,
    ledger,
    recovery,
    choice,
    busy,
    message,
    canBuy,
    pull(): void {
      if (!busy) refresh();
    },
    askQuote(): void {
      if (!fixture || !choice.hasAmount) return;
      void run(async () => {
        const { failed, overtaken } = await choice.ask(fixture.quoteCustom);
        return failed && !overtaken ? '报价不可用，请重新查询。' : undefined;
      });
    },
    buy(quote: RechargeQuote): void {
      if (!fixture || !canBuy(quote)) return;
      void run(async ({ isCurrent }) => {
        const { state } = await fixture.controller.start(quote);
        if (state === 'credited' && isCurrent()) refresh();
        return mobileUserCopy(SIMULATED_OUTCOMES[state === 'idle' ? 'pending' : state]);
      });
    },
  };
}
