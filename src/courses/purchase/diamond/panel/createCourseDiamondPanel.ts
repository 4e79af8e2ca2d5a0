import { createViewState } from '../../../../core/createViewState';
import { createOperations } from '../../../../core/currentness/createOperations';
import { isConfirmed } from '../../../../core/isConfirmed';
import { serverNow } from '../../../../core/serverClock';
import { systemClock } from '../../../../platform/clock';
import { androidCourseDiamondContractEnabled } from '../../courseDiamondFlags';
import { courseDiamondError, courseDiamondResult } from '../courseDiamondMessages';
import { isQuoteExpired } from '../courseDiamondRecords';
import { canResumeConfirmedCoursePurchase, type CourseDiamondSnapshot } from '../courseDiamondSnapshot';
import type { CourseDiamondClient, CourseDiamondOffer } from '../createCourseDiamondPurchase';

const EXPIRY_CHECK_MS = 500;

interface CourseDiamondPanelPorts {
  accountId: string;
  courseId: string;
  client: CourseDiamondClient;
  recoveryOnly: boolean;
  isCurrent: () => boolean;
  onGranted: () => Promise<void>;
}

interface CourseDiamondPanelState {
  /** Null until the phone's record has been read. */
  snapshot: CourseDiamondSnapshot | null;
  offer: CourseDiamondOffer | null;
}

export type CourseDiamondPanel = ReturnType<typeof createCourseDiamondPanel>;

/** What a learner can do with diamonds on the page of a course, during one stay in the foreground. */
export function createCourseDiamondPanel(ports: CourseDiamondPanelPorts) {
  const { accountId, courseId, client, recoveryOnly, isCurrent, onGranted } = ports;
  const { getSnapshot, subscribe, change } = createViewState<CourseDiamondPanelState>({
    snapshot: null,
    offer: null,
  });
  const operations = createOperations(courseDiamondError);
  const { run, askAndRun, say } = operations.under(isCurrent);
  let expiryCheck: unknown;

  async function show(snapshot: CourseDiamondSnapshot): Promise<void> {
    if (!isCurrent()) return;
    change({ snapshot });
    say(courseDiamondResult(snapshot));
    if (canResumeConfirmedCoursePurchase(snapshot, accountId, courseId)) await onGranted();
  }

  function withdrawOffer(sentence: string): void {
    if (!isCurrent()) return;
    client.cancelQuote();
    change({ offer: null });
    say(sentence);
  }

  function watchExpiry(offer: CourseDiamondOffer): void {
    if (getSnapshot().offer !== offer) return;
    if (isQuoteExpired(offer.quote, serverNow())) withdrawOffer('课程报价已过期，请重新获取并确认。');
    else expiryCheck = systemClock.setTimeout(() => watchExpiry(offer), EXPIRY_CHECK_MS);
  }

  async function getQuote(): Promise<void> {
    const offer = await client.quote();
    if (!isCurrent()) return;
    change({ offer });
    watchExpiry(offer);
  }

  async function pay(): Promise<void> {
    const { offer } = getSnapshot();
    if (!offer || !client.canPurchase()) return;
    const { quoteId, title, diamondAmount } = offer.quote;
    const question = `${title}\n本次消耗 ${diamondAmount} 钻。以服务器确认的支付和课程权益为准。`;
    await askAndRun(
      async () =>
        (await isConfirmed('确认使用钻石购买？', question, { text: '确认支付' })) &&
        getSnapshot().offer === offer,
      async () => {
        const snapshot = await client.purchase(quoteId);
        change({ offer: null });
        await show(snapshot);
      },
    );
  }

  async function resolve(): Promise<void> {
    const original = getSnapshot().snapshot?.original;
    if (!original || original.closed || original.receipt || !client.canResolveOriginal()) return;
    const question = '由服务器确认这次原请求的最终结果。不会重新付款；其他原支付记录不会被当作这次支付成功。';
    await askAndRun(
      () => isConfirmed('确认核对并处理原请求？', question, { text: '确认处理' }),
      async () => show(await client.resolveOriginal(original, true)),
    );
  }

  return {
    getSnapshot,
    subscribe,
    operations,
    client,
    recoveryOnly,
    open(): () => void {
      void run(async () => {
        const restored = await client.restore();
        await show(restored);
        if (!recoveryOnly && restored.original && androidCourseDiamondContractEnabled) {
          await show(await client.recover());
        }
      });
      return () => systemClock.clearTimeout(expiryCheck);
    },
    restore: () => run(async () => show(await client.restore())),
    recover: () => run(async () => show(await client.recover())),
    resolve,
    quote: () => run(getQuote),
    cancelQuote: () => withdrawOffer('本次报价已取消，未发起支付。'),
    pay,
  };
}
