import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { ensure } from '../../../core/ensure';
import { paidPostUuid } from '../../../core/ids';
import type { ApiRequest } from '../../../core/request/apiClient';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { serverNow } from '../../../core/serverClock';
import { is } from '../../../core/shape';
import {
  createAndroidNativeCommerceClient,
  type NativeCommerceContext,
} from '../../../wallet/nativeCommerce/createAndroidNativeCommerceClient';
import {
  canWechatPay,
  fitsMerchantSale,
  isCapabilityRequest,
  isMerchantCapability,
} from '../../../wallet/nativeCommerce/merchantCommerce';
import { readNativeCommerceCapability } from '../../../wallet/nativeCommerce/nativeCommerceCapability';
import { nativeCommerceProduct, nativeRecord } from '../../../wallet/nativeCommerce/nativeCommerceQuote';
import type { NativeCommerceResult } from '../../../wallet/nativeCommerce/nativeCommerceResult';
import { createAndroidMyCoursesClient } from '../../mine/createAndroidMyCoursesClient';
import { CoursePurchaseBlocked, type CoursePurchaseCoordinator } from '../createCoursePurchaseCoordinator';
import { type CourseCashState, courseCashState } from './courseCashState';
import { readCourseOwnership } from './readCourseOwnership';

/** A course as its page shows it. */
export interface CourseOnSale {
  id: string;
  communityId: string;
  ownerUserId: string;
  priceMinor: number;
}

export interface CourseCashOptions extends Omit<
  NativeCommerceContext,
  'isContractAvailable' | 'canCreateOrders' | 'canPay'
> {
  course: CourseOnSale;
  coordinator: CoursePurchaseCoordinator;
  commerceReady: () => boolean;
  writesAllowed: () => boolean;
  onSessionExpired: () => void;
  onChange: (state: CourseCashState) => void;
  now?: () => number;
}

export type CourseCashPurchase = ReturnType<typeof createCourseCashPurchase>;

const blocked = (message: string) => courseCashState('blocked', message);
const checking = () => courseCashState('checking', '正在核对课程价格、权益与微信购买资格…');
const unverified = () => courseCashState('error', '暂时无法核对课程或原订单，请重试，不要重复付款。');
const notCollectable = () => blocked('此课程的微信购买资格尚未确认，可继续查看原订单。');

const stillOnSale = ({ id, communityId, ownerUserId }: CourseOnSale) =>
  is.record({
    id: is.equal(id),
    communityId: is.equal(communityId),
    ownerUserId: is.equal(ownerUserId),
    status: is.oneOf(['published', 'delivery_submitted', 'delivered']),
    priceMinor: is.integer(1),
  });

/** Decides whether a course may be ordered with WeChat, and holds every order that passes against the course. */
export function createCourseCashPurchase(options: CourseCashOptions) {
  const { accountId, token, course, coordinator, onSessionExpired, now = serverNow } = options;
  ensure(coordinator.storage === options.storage, '请重新核对原课程订单，不要重复购买。');
  paidPostUuid(accountId);
  const product = nativeCommerceProduct({
    productType: 'course',
    productId: course.id,
    communityId: course.communityId,
  });
  const checks = createLatestRequest();
  let state = checking();
  let isDisposed = false;

  const isShown = () => !isDisposed && options.isCurrent();
  const isCurrent = () =>
    isShown() && token !== '' && options.distribution === 'domestic' && options.commerceReady();
  const canPay = () => isCurrent() && options.writesAllowed() && state.status === 'ready';

  function check(): void {
    ensure(isCurrent(), '账号或课程已变化，原订单仍会保留');
  }

  function emit(next: CourseCashState): CourseCashState {
    state = next;
    if (isShown()) options.onChange(next);
    return next;
  }

  function checkReply(path: string, reply: unknown): void {
    if (isCapabilityRequest(path)) {
      if (!isMerchantCapability(readNativeCommerceCapability(reply, product))) emit(notCollectable());
    } else if (!fitsMerchantSale(path, reply, { product, priceMinor: course.priceMinor })) {
      throw new Error('原课程订单的币种、金额或收款方尚未确认');
    }
  }

  /** Any request that fails, also one of the payment panel, takes the offer away. */
  const request: ApiRequest = async (path, ...rest) => {
    const round = checks.signal();
    check();
    try {
      const reply = await options.request(path, ...rest);
      check();
      ensure(!round.aborted, '这次请求已失效');
      checkReply(path, reply);
      return reply;
    } catch (failure) {
      if (isCurrent() && !round.aborted) emit(unverified());
      throw failure;
    }
  };

  const client = coordinator.cash(
    createAndroidNativeCommerceClient({
      ...options,
      request,
      isCurrent,
      isContractAvailable: isCurrent,
      canCreateOrders: canPay,
      canPay,
    }),
  );

  async function examine(round: AbortSignal): Promise<CourseCashState> {
    function checkFresh(): void {
      check();
      ensure(!round.aborted, '这次核对已失效');
    }
    const session = { token, request, onSessionExpired };

    const wechat = await options.native?.inspect();
    checkFresh();
    if (!canWechatPay(wechat)) {
      return courseCashState('unavailable', '尚未安装微信，或当前微信版本不支持付款。');
    }
    const read = scopedRequest({ ...session, check: checkFresh }, { retryCount: 0, cache: 'no-store' });
    const onSale = stillOnSale(course).read(nativeRecord(await read(`/courses/${course.id}`)));
    if (!onSale) return blocked('课程价格、状态或所属信息已变化，请刷新课程后重新确认。');
    if (course.ownerUserId === accountId) return blocked('你是课程发布者，无需重复购买。');

    const myCourses = createAndroidMyCoursesClient({
      ...session,
      isCurrent: () => isCurrent() && !round.aborted,
    });
    const ownership = await readCourseOwnership(myCourses, course, now);
    if (ownership === 'owned') return courseCashState('owned', '已拥有有效课程权益，无需重复购买。');
    if (ownership === 'blocked') return blocked('当前课程权益不可用，请先核对原订单或联系社群主。');

    const { state: recovery, order } = await client.recover(product);
    checkFresh();
    if (recovery === 'pending') return blocked('原课程购买结果尚未确认，请恢复原订单，不要重复下单。');
    if (order && (order.status !== 'pending_payment' || order.money.paidMinor !== onSale.priceMinor)) {
      return blocked('已有原课程订单，请先恢复原订单；现价不会替换原单金额。');
    }
    if (onSale.priceMinor !== course.priceMinor) {
      return blocked('课程价格已变化，请刷新课程后重新确认；原订单仍可恢复。');
    }
    const capability = await client.capability(product);
    checkFresh();
    if (!isMerchantCapability(capability)) return notCollectable();
    const choice = { ...product, expectedAmountMinor: onSale.priceMinor };
    return { status: 'ready', choice, message: '付款前会再次核对当前金额和实际收款商户。' };
  }

  /** Fails only when the page has gone, or a newer check has begun. */
  async function reload(): Promise<CourseCashState> {
    const round = checks.begin();
    if (!isCurrent())
      return emit(courseCashState('unavailable', '当前版本暂未开放课程微信购买，不会创建付款订单。'));
    emit(checking());
    try {
      return emit(await examine(round));
    } catch (failure) {
      if (!isCurrent() || round.aborted) throw failure;
      return emit(failure instanceof CoursePurchaseBlocked ? blocked(failure.message) : unverified());
    }
  }

  return {
    client,
    reload,
    state: (): CourseCashState => state,
    async recoverOriginal(): Promise<NativeCommerceResult> {
      check();
      const result = await client.recover(product);
      check();
      return result;
    },
    async refreshAfterPayment(): Promise<void> {
      const { status } = await reload();
      check();
      ensure(status === 'owned', '课程权益尚未由服务端确认');
    },
    dispose(): void {
      isDisposed = true;
      checks.abort();
      state = courseCashState('unavailable', '原订单仍会保留。');
    },
  };
}
