import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { isConfirmed } from '../../../core/isConfirmed';
import { userFacingError } from '../../../core/messages/userFacing';
import { whenReached } from '../../../core/whenReached';
import { useLatest } from '../../../navigation/useLatest';
import type { PlanPanelProps } from '../PanelScope';
import {
  createCommunityPlanDiamondPurchase,
  type PlanDiamondClient,
  type PlanDiamondOptions,
  type PlanDiamondOutcome,
} from './createCommunityPlanDiamondPurchase';
import { PlanDiamondError } from './PlanDiamondError';
import { communityPlanDiamondFlags } from './planDiamondFlags';
import type { PlanDiamondQuote, PlanDiamondRecord } from './planDiamondValidators';

const UNREADABLE = '原购买记录暂时无法读取，请先核对，勿重复购买。';

function outcomeSentence({ applied, record }: PlanDiamondOutcome): string {
  if (applied) return '年度方案已核验生效，有效期以社群当前版本为准。';
  if (record?.closed) return '原购买请求已关闭，记录已保留。如仍需购买，请重新获取报价并确认。';
  if (record?.receipt) return '已收到原扣钻记录，当前余额和年度权益仍请以重新查询结果为准。';
  return '原购买结果尚未确认，请继续查询；不会重复扣钻或自动更换支付方式。';
}

const sentenceFor = (error: unknown) =>
  error instanceof PlanDiamondError
    ? error.message
    : userFacingError(error, '年度购买暂不可用，请核对原购买记录后重试。', {
        operation: 'read',
        payment: true,
      });

function clientIfAvailable(options: PlanDiamondOptions): PlanDiamondClient | null {
  try {
    return createCommunityPlanDiamondPurchase(options);
  } catch (error) {
    if (error instanceof PlanDiamondError && error.reason === 'unavailable') return null;
    throw error;
  }
}

type Step = (client: PlanDiamondClient, running: RunningOperation) => Promise<void>;

/** What the panel holds and does. Every rule of the purchase is the client's. */
export function usePlanDiamondPurchase({ token, accountId, communityId, owner, onRefresh }: PlanPanelProps) {
  const flags = communityPlanDiamondFlags();
  const { isCurrent, busy, message, run, askAndRun, say } = useOperation(Object.values(flags), {
    sentenceFor,
  });
  const [record, setRecord] = useState<PlanDiamondRecord | null>(null);
  const [quote, setQuote] = useState<PlanDiamondQuote | null>(null);
  const [loaded, setLoaded] = useState(false);
  const [hasOpenStoreOrder, setOpenStoreOrder] = useState(false);
  const latest = useLatest({ quote, onRefresh });

  const client = useScoped([isCurrent], () =>
    clientIfAvailable({
      scope: { token, accountId, communityId },
      current: isCurrent,
      policy: () => ({ ...flags, purchase: owner && flags.purchase }),
    }),
  );

  const readRecord = useScoped([client], () => async (isValid: () => boolean) => {
    const read = await client?.readLocal().catch(() => undefined);
    if (!isValid()) return;
    setLoaded(read !== undefined);
    if (read === undefined) say(UNREADABLE);
    else setRecord(read);
  });

  const readsRecord = client !== null && Object.values(flags).includes(true);
  useEffect(() => {
    if (readsRecord) void readRecord(isCurrent);
    else setLoaded(false);
  }, [readsRecord, readRecord, isCurrent]);

  useEffect(() => {
    if (!quote) return;
    return whenReached(Date.parse(quote.expiresAt), () => {
      setQuote(null);
      say('年度报价已过期，请重新获取并确认。');
    });
  }, [quote, say]);

  /** Whatever became of the step, the panel then shows what the journal holds. */
  const work = (step: Step) => async (running: RunningOperation) => {
    if (!client) return;
    try {
      await step(client, running);
    } catch (error) {
      if (!running.isCurrent()) return;
      say(sentenceFor(error));
      if (error instanceof PlanDiamondError && error.reason === 'legacy') setOpenStoreOrder(true);
    }
    if (running.isCurrent()) await readRecord(running.isCurrent);
  };

  const settling = (ask: (client: PlanDiamondClient, signal: AbortSignal) => Promise<PlanDiamondOutcome>) =>
    work(async (own, running) => {
      const outcome = await ask(own, running.signal);
      if (!running.isCurrent()) return;
      setRecord(outcome.record);
      setQuote(null);
      say(outcomeSentence(outcome));
      await latest.current.onRefresh();
    });

  return {
    flags,
    isOffered: flags.purchase && client !== null,
    busy,
    message,
    record,
    quote,
    loaded,
    hasOpenStoreOrder,

    askQuote: (planId: string) =>
      run(
        work(async (own, running) => {
          setQuote(null);
          const offered = await own.quote(planId, running.signal);
          if (!running.isCurrent()) return;
          setQuote(offered);
          setOpenStoreOrder(false);
        }),
      ),

    confirmPurchase(shown: PlanDiamondQuote) {
      const terms = `${shown.planName}\n将扣除 ${shown.diamondAmount} 钻石，有效期一年，到期后手动续费，不自动扣款。`;
      // The quote can expire while the question is open.
      const ask = async () =>
        (await isConfirmed('确认使用钻石购买年度方案？', terms, { text: '确认扣钻' })) &&
        latest.current.quote === shown;
      return askAndRun(
        ask,
        settling((own, signal) => own.purchase(shown, signal)),
      );
    },

    recover: () => run(settling((own, signal) => own.recover(signal))),

    confirmResolve: (shown: PlanDiamondRecord) =>
      askAndRun(
        () =>
          isConfirmed(
            '核对并关闭未完成的年度购买',
            '会先查询原操作。已扣钻的保留原结果；未完成的请求仅在平台确认关闭后才能重新报价。不会自动发起新的购买。',
            { text: '确认核对' },
          ),
        settling((own, signal) => own.resolve(shown, signal)),
      ),

    leaveFor(onRecharge?: () => void) {
      if (!isCurrent()) return;
      setQuote(null);
      onRecharge?.();
    },
  };
}
