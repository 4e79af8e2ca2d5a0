import { isTransactionKey, nativeEntityId } from '../../../core/ids';
import { oneAtATime } from '../../../core/journal/exclusive';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { ApiRequest } from '../../../core/request/apiClient';
import { scopedRequest, uncached } from '../../../core/request/scopedRequest';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { type DiamondWallet, readDiamondAccountBalance } from '../../../wallet/account/diamondWallet';
import { isHeldEntitlement } from '../../entitlement/courseEntitlement';
import {
  type CourseDiamondOriginal,
  createCourseDiamondOriginalStore,
  isSameOriginal,
  type ValidateResolution,
} from './courseDiamondOriginal';
import {
  courseDiamondUnavailable,
  readCourseDiamondQuote,
  readCourseDiamondReceipt,
} from './courseDiamondReaders';
import { type CourseDiamondQuote, isQuoteExpired } from './courseDiamondRecords';
import { type CourseDiamondSnapshot, idleSnapshot } from './courseDiamondSnapshot';
import { validateCourseDiamondResolution } from './courseDiamondValidators';
import { scanCourseEntitlement } from './scanCourseEntitlement';

export interface CourseDiamondConfiguration {
  apiUrl: string;
  accountId: string;
  token: string;
  courseId: string;
  communityId: string;
  distribution: string;
  contractEnabled: boolean;
  canDebit: () => boolean;
  storage: TextStorage;
  request: ApiRequest;
  /** A fresh operation key; the empty text when none can be made. */
  newKey: () => string;
  isCurrent: () => boolean;
  now: () => number;
  resolutionEnabled?: boolean;
  /** Without it nothing can be resolved. */
  validateResolution?: ValidateResolution;
}

export interface CourseDiamondOffer {
  quote: CourseDiamondQuote;
  wallet: DiamondWallet;
}

export type CourseDiamondClient = ReturnType<typeof createCourseDiamondPurchase>;

/** Buys one course with diamonds: a quote, one debit under a key that is written down first, and its settling. */
export function createCourseDiamondPurchase(config: CourseDiamondConfiguration) {
  const { accountId, courseId, communityId, token, storage, request, contractEnabled, now } = config;
  for (const id of [accountId, courseId, communityId]) nativeEntityId(id);
  const apiOrigin = publishApiOrigin(config.apiUrl);
  // A client that resolves nothing must still know a closed record, or it would take it for a damaged one.
  const { validateResolution = validateCourseDiamondResolution } = config;

  const isCurrent = () => token !== '' && config.isCurrent();
  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请返回原账号核对支付记录。');
  }
  const canQuote = () => contractEnabled && config.distribution === 'domestic';
  const canPurchase = () => canQuote() && config.canDebit();
  const canResolveOriginal = () =>
    config.resolutionEnabled === true && canQuote() && config.validateResolution !== undefined && isCurrent();
  function requireOpen(isOpen: boolean): void {
    if (!isOpen) throw new NonpaymentInputError(courseDiamondUnavailable);
  }

  const store = createCourseDiamondOriginalStore({
    apiOrigin,
    accountId,
    courseId,
    storage,
    check,
    validateResolution,
  });
  const send = scopedRequest({ request, token, check }, { retryCount: 0, ...uncached });
  const post = (step: string, body: object) =>
    send(`/courses/${courseId}/${step}`, { method: 'POST', body: JSON.stringify(body) });
  const readWallet = async () => readDiamondAccountBalance(await send('/me/diamonds'), accountId);
  const readEntitlement = () => scanCourseEntitlement(send, config);

  /** The last quote, with the closed record that it was fetched over. */
  let pending: { quote: CourseDiamondQuote; over: CourseDiamondOriginal | null } | null = null;

  const alone = oneAtATime(
    { storage, space: 'course diamond', key: store.key },
    check,
    refusal('正在核对原支付，请勿重复操作。'),
  );

  async function accept(
    record: CourseDiamondOriginal,
    reply: unknown,
    write = {},
  ): Promise<CourseDiamondSnapshot> {
    const receipt = readCourseDiamondReceipt(reply, record.quote, record.receipt);
    const original = await store.acknowledge(record, receipt, write);
    const [wallet, entitlement] = await Promise.allSettled([readWallet(), readEntitlement()]);
    check();
    return {
      stage: receipt.status,
      original,
      receipt,
      wallet: wallet.status === 'fulfilled' ? wallet.value : null,
      entitlement: entitlement.status === 'fulfilled' ? entitlement.value : null,
      walletChecked: wallet.status === 'fulfilled',
      entitlementChecked: entitlement.status === 'fulfilled',
    };
  }

  async function lookUp(record: CourseDiamondOriginal | null): Promise<CourseDiamondSnapshot> {
    if (!record || record.closed) return idleSnapshot(record);
    requireOpen(contractEnabled);
    const key = encodeURIComponent(record.operationKey);
    const reply = await send(`/courses/${courseId}/diamond-purchase?operationKey=${key}`);
    return reply === null ? idleSnapshot(record) : accept(record, reply);
  }

  async function fetchQuote(): Promise<CourseDiamondOffer> {
    requireOpen(contractEnabled);
    if (!canQuote()) throw new NonpaymentInputError('此发行渠道暂未开放课程钻石购买。');
    const earlier = await store.read();
    if (earlier && !earlier.closed)
      throw new NonpaymentInputError('请先查询原课程支付记录，不要重新获取报价或支付。');
    pending = null;
    const entitlement = earlier && (await readEntitlement());
    if (entitlement && isHeldEntitlement(entitlement)) {
      throw new NonpaymentInputError('当前课程权益仍可用，请先查看课程，不要重复购买。');
    }
    const quote = readCourseDiamondQuote(await post('diamond-quote', {}), courseId);
    if (isQuoteExpired(quote, now())) throw new NonpaymentInputError('课程报价已过期，请重新获取。');
    if (quote.quoteId === earlier?.quote.quoteId)
      throw new NonpaymentInputError('请重新获取新的课程报价，不要复用已关闭请求。');
    const wallet = await readWallet();
    pending = { quote: { ...quote }, over: earlier };
    return { quote, wallet };
  }

  /** The pending quote, once it's certain that it may be paid now. */
  async function payableQuote(quoteId: string): Promise<CourseDiamondQuote> {
    requireOpen(canPurchase());
    const quote = pending?.quote;
    if (quote?.quoteId !== quoteId || isQuoteExpired(quote, now())) {
      throw new NonpaymentInputError('课程报价已过期或变化，请重新获取并确认。');
    }
    const { accountRestricted, availableDiamonds } = await readWallet();
    requireOpen(canPurchase());
    if (accountRestricted || availableDiamonds < quote.diamondAmount) {
      throw new NonpaymentInputError('当前可用钻石不足或账户受限，请先到钻石账户核对。');
    }
    if (isQuoteExpired(quote, now())) throw new NonpaymentInputError('课程报价已过期，请重新获取并确认。');
    return quote;
  }

  async function purchase(quoteId: string): Promise<CourseDiamondSnapshot> {
    const earlier = await store.read();
    if (earlier && !earlier.closed) return lookUp(earlier);
    if (earlier && !isSameOriginal(earlier, pending?.over ?? null)) {
      throw new NonpaymentInputError('请先重新确认课程权益并获取新报价。');
    }
    const quote = await payableQuote(quoteId);
    const operationKey = config.newKey();
    if (!isTransactionKey(operationKey))
      throw new NonpaymentInputError('暂时无法建立安全支付记录，请重新打开应用。');
    if (operationKey === earlier?.operationKey)
      throw new NonpaymentInputError('不能复用已关闭的购买请求，请重新确认。');
    if (earlier && !isSameOriginal(earlier, await store.read()))
      throw new NonpaymentInputError('原请求处理记录已变化，请重新确认。');

    const record = await store.begin(operationKey, quote);
    pending = null;
    try {
      requireOpen(canPurchase());
      return await accept(record, await post('diamond-purchase', { quoteId, operationKey }));
    } catch {
      // Whatever went wrong, the debit may have happened. Only a lookup or a resolution can tell.
      return idleSnapshot(await store.read());
    }
  }

  async function resolve(shown: CourseDiamondOriginal, confirmed: boolean): Promise<CourseDiamondSnapshot> {
    if (!canResolveOriginal() || !confirmed)
      throw new NonpaymentInputError('原请求处理能力尚未开放，请保留原记录。');
    const record = await store.read();
    if (!record || !isSameOriginal(record, shown))
      throw new NonpaymentInputError('原支付记录已变化，请返回原记录重新确认。');
    if (record.closed) return idleSnapshot(record);
    if (record.receipt) throw new NonpaymentInputError('原支付已有回执，请查询原支付结果。');
    pending = null;
    const body = { quoteId: record.quote.quoteId, operationKey: record.operationKey, confirmClose: true };
    const reply = await post('diamond-purchase/resolve', body);
    const resolution = validateResolution(reply, { ...record, api: apiOrigin });
    await store.requireUnchanged(record);
    if (resolution.outcome === 'receipt_found')
      return accept(record, resolution.receipt, { readsBack: true });
    await store.close(record, resolution);
    return idleSnapshot(await store.read());
  }

  return {
    canResolveOriginal,
    canQuote,
    canPurchase,
    restore: async () => idleSnapshot(await store.read()),
    recover: () => alone(async () => lookUp(await store.read())),
    resolveOriginal: (record: CourseDiamondOriginal, confirmed: boolean) =>
      alone(() => resolve(record, confirmed)),
    quote: () => alone(fetchQuote),
    cancelQuote(): void {
      check();
      pending = null;
    },
    purchase: (quoteId: string) => alone(() => purchase(quoteId)),
  };
}
