import { ensure } from '../../core/ensure';
import { paidPostUuid } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import type { ApiRequest } from '../../core/request/apiClient';
import { serverNow } from '../../core/serverClock';
import {
  createAndroidNativeCommerceClient,
  type NativeCommerceClient,
  type NativeCommerceContext,
} from '../../wallet/nativeCommerce/createAndroidNativeCommerceClient';
import {
  canWechatPay,
  fitsMerchantSale,
  isCapabilityRequest,
  isMerchantCapability,
} from '../../wallet/nativeCommerce/merchantCommerce';
import { readNativeCommerceCapability } from '../../wallet/nativeCommerce/nativeCommerceCapability';
import type { NativeCommerceChoice } from '../../wallet/nativeCommerce/nativeCommerceQuote';
import { activityRegistrationMessage } from '../registration/registrationWindows';
import type { RegistrationRecoveryPorts } from '../retention/androidRegistrationRecoveryPorts';
import { PURCHASE_STATES, type PurchaseState } from './purchaseStates';
import { acceptedTicketOf, readActivityOnSale } from './seat/activityOnSale';
import {
  createPaidActivityRegistrationClient,
  type PaidRegistrationClient,
} from './seat/createPaidActivityRegistrationClient';
import { type PaidRegistrationResult, paymentChoiceFor } from './seat/paidRegistrationResult';

export interface TicketOnPage {
  accountId: string;
  token: string;
  activityId: string;
  communityId: string;
  ticketId: string;
  amountMinor: number;
}

export interface ActivityCashPurchaseOptions
  extends TicketOnPage, Omit<NativeCommerceContext, 'canCreateOrders' | 'canPay' | 'isContractAvailable'> {
  commerceReady: () => boolean;
  writesAllowed: () => boolean;
  recovery: RegistrationRecoveryPorts;
  onChange?: (state: PurchaseState) => void;
  now?: () => number;
}

export interface TicketRuntime {
  registration: PaidRegistrationClient;
  commerce: NativeCommerceClient;
}

/** One paid ticket. It can be paid only for the registration that was last checked, and only to the merchant. */
export function createActivityCashPurchase(options: ActivityCashPurchaseOptions) {
  const {
    accountId,
    token,
    activityId,
    communityId,
    ticketId,
    amountMinor,
    recovery,
    now = serverNow,
  } = options;
  for (const id of [accountId, activityId, communityId, ticketId]) paidPostUuid(id);
  ensure(isSafeInteger(amountMinor, 1), '报名金额尚未确认');

  let state: PurchaseState = PURCHASE_STATES.checking;
  let isDisposed = false;
  let generation = 0;
  let isInspected = false;
  let isAllowedByServer = false;
  let product: NativeCommerceChoice | null = null;

  const isShown = () => !isDisposed && options.isCurrent();
  const isCurrent = () =>
    isShown() && token !== '' && options.distribution === 'domestic' && options.commerceReady();
  const mayWrite = () => isCurrent() && options.writesAllowed() && isInspected && state.status === 'ready';
  const mayPay = () => mayWrite() && isAllowedByServer;

  function check(): void {
    ensure(isCurrent(), '账号或页面已变化，原报名和订单仍会保留');
  }

  const request: ApiRequest = async (path, ...rest) => {
    const mine = generation;
    check();
    if (isCapabilityRequest(path)) isAllowedByServer = false;
    const reply = await options.request(path, ...rest);
    check();
    ensure(mine === generation, '这次请求已失效');
    if (isCapabilityRequest(path)) {
      ensure(product, '原报名尚未确认');
      isAllowedByServer = isMerchantCapability(readNativeCommerceCapability(reply, product));
      ensure(isAllowedByServer, '服务端尚未允许本报名使用微信应用付款');
    }
    ensure(
      fitsMerchantSale(path, reply, { product, priceMinor: amountMinor, paidMinor: amountMinor }),
      '原报名订单的金额、关联关系或收款方尚未确认',
    );
    return reply;
  };

  const guarded = { ...options, request, isCurrent };
  const commerce = createAndroidNativeCommerceClient({
    ...guarded,
    isContractAvailable: () => isCurrent() && isInspected,
    canCreateOrders: mayPay,
    canPay: mayPay,
  });
  const client = createPaidActivityRegistrationClient({
    ...guarded,
    canRegister: () => mayWrite() && recovery.enabled,
    onSessionExpired: () => options.onSessionExpired?.(),
    originalRequestRecovery: recovery.enabled ? recovery : undefined,
  });

  /** A result keeps its choice only when the phone's order record and the server both allow paying. */
  async function authorise(result: PaidRegistrationResult): Promise<PaidRegistrationResult> {
    check();
    isAllowedByServer = false;
    product = null;
    const { registration, choice } = result;
    // What was taken over and has ended can be cleared away under any ticket. Nothing is paid for it.
    const isOver = result.state === 'closed' && !result.originalRequest;
    if (!registration || isOver) return result;
    const isThisTicket =
      registration.activityId === activityId &&
      registration.ticketTypeId === ticketId &&
      registration.amountMinor === amountMinor;
    ensure(isThisTicket, '原报名与本次票种或金额不一致，请核对原记录');

    product = paymentChoiceFor(registration, communityId);
    const original = await commerce.recover(product);
    check();
    if (result.state === 'confirmed' && original.order?.status !== 'paid') {
      throw new Error('报名已确认，原付款订单关联尚未核实，请查看原记录');
    }
    if (!choice || state.status !== 'ready') return { ...result, choice: null };
    if (original.state === 'pending') return { ...result, state: 'pending', choice: null };
    await commerce.capability(choice);
    check();
    return result;
  }

  function announce(next: PurchaseState): PurchaseState {
    state = next;
    if (isShown()) options.onChange?.(next);
    return next;
  }

  async function inspect(mine: number): Promise<PurchaseState> {
    const inspection = await options.native?.inspect();
    check();
    ensure(mine === generation, '这次核对已失效');
    if (!canWechatPay(inspection)) return PURCHASE_STATES.noWechat;
    isInspected = true;

    const reply = await request(`/activities/${activityId}`, { retryCount: 0, cache: 'no-store' }, token);
    const activity = readActivityOnSale(reply);
    const isAsShown =
      activity.id === activityId &&
      activity.communityId === communityId &&
      acceptedTicketOf(activity, { ticketId, expectedAmountMinor: amountMinor }) !== undefined;
    if (!isAsShown || activityRegistrationMessage(activity, now())) return PURCHASE_STATES.changed;
    return recovery.enabled ? PURCHASE_STATES.ready : PURCHASE_STATES.readyForKnown;
  }

  /** Replies that are still under way no longer count, and nothing can be paid until the next `reload`. */
  function suspend(): void {
    generation += 1;
    isInspected = false;
    isAllowedByServer = false;
  }

  async function reload(): Promise<PurchaseState> {
    suspend();
    const mine = generation;
    if (!isCurrent()) return announce(PURCHASE_STATES.closed);
    announce(PURCHASE_STATES.checking);
    try {
      return announce(await inspect(mine));
    } catch (failure) {
      if (!isCurrent() || mine !== generation) throw failure;
      return announce(PURCHASE_STATES.failed);
    }
  }

  const runtime: TicketRuntime = {
    commerce,
    registration: {
      ...client,
      restore: () => client.restore().then(authorise),
      resumeKnown: (...known) => client.resumeKnown(...known).then(authorise),
      begin: (wish) => client.begin(wish).then(authorise),
      retryOriginalRegistration: () => client.retryOriginalRegistration().then(authorise),
    },
  };

  return {
    runtime,
    state: () => state,
    reload,
    suspend,
    dispose(): void {
      isDisposed = true;
      suspend();
    },
  };
}
