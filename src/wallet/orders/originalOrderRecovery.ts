/*
 * Finds the business order and payment that the server holds for a purchase already attempted, by
 * its idempotency key. The binding holds what the caller knows: it is checked first, partly sent
 * as the query, and then compared with the reply. A domestic Android order leads to a second
 * question about its payment order, while a Google Play order ends after the first.
 * `createOriginalLookup` supplies `ask` and runs one question at a time, and no result ever
 * permits a new order.
 */
import { isDateTime } from '../../core/dateTime';
import { isRequestKey, isUuidText } from '../../core/ids';
import { isOneOf, isRecord, isSafeInteger } from '../../core/json';
import { NATIVE_PRODUCT_TYPES, type NativeProductType } from '../nativeCommerce/nativeCommerceQuote';
import { createOriginalLookup, type OriginalLookupContext } from '../originalLookup';
import { PAYMENT_ORDER_STATUSES, type PaymentOrderStatus } from '../paymentOrder';
import { type ConsumerOrder, readAndroidConsumerOrder } from './consumerOrder';
import { ORDER_STATUSES } from './orderStatuses';

export const originalOrderRecoveryContract = 'native-order-recovery-v1';

/**
 * Made by both `ensure` and the lookup's `failure`, so a mismatch and a broken request look the
 * same to the caller.
 */
export class OriginalOrderRecoveryError extends Error {
  constructor() {
    super('原订单暂时无法核对，请保留记录，不要重复付款');
    this.name = 'OriginalOrderRecoveryError';
  }
}

/** What is known of the order asked for; the server's has to fit all of it. */
export interface OriginalOrderBinding {
  idempotencyKey: string;
  subjectType: NativeProductType;
  subjectId: string;
  clientPlatform: 'android' | 'google_play';
  /**
   * If given, the order's community must equal it; if absent, the community is not compared.
   */
  communityId?: string;
  expectedPaidMinor: number;
  expectedPayeeType: 'official' | 'merchant';
  knownBusinessOrderId?: string;
  /**
   * Allowed only together with `knownBusinessOrderId`.
   */
  knownPaymentOrderId?: string;
}

export const COMMERCE_STATUSES = ['pending', 'succeeded', 'failed'] as const;

type OriginalChannel = 'wechat' | 'google_play';

export interface OriginalBusinessOrder extends ConsumerOrder {
  status: (typeof ORDER_STATUSES)[number];
  subjectType: NativeProductType;
  subjectId: string;
  /**
   * Null is a valid reply, but a missing field is refused, so the server has to state it.
   */
  communityId: string | null;
  paymentChannel: OriginalChannel;
}

export interface OriginalCommercePayment {
  id: string;
  channel: OriginalChannel;
  status: (typeof COMMERCE_STATUSES)[number];
}

export interface OriginalPaymentOrder {
  id: string;
  businessOrderId: string;
  channel: 'wechat';
  terminal: 'android';
  status: PaymentOrderStatus;
}

interface Original {
  canCreateNewOrder: false;
  business: OriginalBusinessOrder;
  commercePayment: OriginalCommercePayment;
}

/**
 * `business_only` has two sources: a Google Play order, for which no payment order is asked, and a
 * domestic order for which the server reports none. `unavailable` means that the question was not
 * put.
 */
export type OriginalOrderLookup =
  | (Original & { status: 'found'; payment: OriginalPaymentOrder })
  | (Original & { status: 'business_only'; payment: null })
  | { status: 'not_found' | 'unavailable'; business: null; payment: null; canCreateNewOrder: false };

/**
 * Also narrows types: after `ensure(isRecord(value))` the fields can be read, and after `isOneOf`
 * a status has its literal type.
 */
function ensure(condition: boolean): asserts condition {
  if (!condition) throw new OriginalOrderRecoveryError();
}

/**
 * Has to match the fields of `OriginalOrderBinding`: a field added there but not here makes each
 * binding that carries it fail.
 */
const BINDING_FIELDS = [
  'idempotencyKey',
  'subjectType',
  'subjectId',
  'clientPlatform',
  'communityId',
  'expectedPaidMinor',
  'expectedPayeeType',
  'knownBusinessOrderId',
  'knownPaymentOrderId',
];

/**
 * Repeats at run time what the types promise, and refuses unknown fields. The price must be at
 * least 1. With `knownPaymentOrderId` set and no `knownBusinessOrderId`, the conditional yields
 * false and the binding is refused.
 */
function checkBinding(binding: OriginalOrderBinding, clientPlatform: string): void {
  const { communityId, knownBusinessOrderId, knownPaymentOrderId } = binding;
  ensure(
    Object.keys(binding).every((field) => BINDING_FIELDS.includes(field)) &&
      isRequestKey(binding.idempotencyKey) &&
      NATIVE_PRODUCT_TYPES.includes(binding.subjectType) &&
      isUuidText(binding.subjectId) &&
      binding.clientPlatform === clientPlatform &&
      (communityId === undefined || isUuidText(communityId)) &&
      isSafeInteger(binding.expectedPaidMinor, 1) &&
      ['official', 'merchant'].includes(binding.expectedPayeeType) &&
      (knownBusinessOrderId === undefined
        ? knownPaymentOrderId === undefined
        : isUuidText(knownBusinessOrderId)) &&
      (knownPaymentOrderId === undefined || isUuidText(knownPaymentOrderId)),
  );
}

const channelOf = ({ clientPlatform }: OriginalOrderBinding): OriginalChannel =>
  clientPlatform === 'android' ? 'wechat' : 'google_play';

/**
 * Can be called without the lookup, so it checks account and binding itself. Subject, price, payee
 * type and channel must equal what the binding says or implies; one difference refuses the whole
 * order.
 */
export function readAndroidOriginalBusinessOrder(
  order: unknown,
  accountId: string,
  binding: OriginalOrderBinding,
): OriginalBusinessOrder {
  ensure(isUuidText(accountId));
  // The expected platform comes from the binding itself, so both platforms pass and another value
  // fails: it is compared with `google_play`.
  checkBinding(binding, binding.clientPlatform === 'android' ? 'android' : 'google_play');
  ensure(isRecord(order));
  const consumerOrder = readAndroidConsumerOrder(order, accountId);
  const { id, money, payee, createdAt } = consumerOrder;
  // If no order id is known, the default is the reply's own id and the comparison below holds by
  // itself.
  const { subjectType, subjectId, knownBusinessOrderId = id } = binding;
  // Taken from the raw record, so that the checks below narrow them to the types of the result.
  const { communityId, status } = order;
  const paymentChannel = channelOf(binding);
  ensure(
    isUuidText(id) &&
      id === knownBusinessOrderId &&
      order.subjectType === subjectType &&
      order.subjectId === subjectId &&
      order.paymentChannel === paymentChannel &&
      money.paidMinor === binding.expectedPaidMinor &&
      payee?.type === binding.expectedPayeeType &&
      isDateTime(createdAt) &&
      (communityId === null || isUuidText(communityId)) &&
      (binding.communityId === undefined || communityId === binding.communityId) &&
      isOneOf(ORDER_STATUSES, status),
  );
  return { ...consumerOrder, status, subjectType, subjectId, communityId, paymentChannel };
}

/**
 * The channel has to be the one that the platform implies: `wechat` for an `android` binding,
 * `google_play` for the other.
 */
function readCommercePayment(value: unknown, channel: OriginalChannel): OriginalCommercePayment {
  ensure(isRecord(value));
  const { id, status } = value;
  ensure(isUuidText(id) && value.channel === channel && isOneOf(COMMERCE_STATUSES, status));
  return { id, channel, status };
}

/**
 * The payment order must point back to the business order just read. Its own id is compared only
 * if the binding knows one.
 */
function readPaymentOrder(
  value: unknown,
  businessOrderId: string,
  { knownPaymentOrderId }: OriginalOrderBinding,
): OriginalPaymentOrder {
  ensure(isRecord(value));
  const { id, status } = value;
  ensure(
    isUuidText(id) &&
      (knownPaymentOrderId === undefined || id === knownPaymentOrderId) &&
      value.businessOrderId === businessOrderId &&
      value.channel === 'wechat' &&
      value.terminal === 'android' &&
      isOneOf(PAYMENT_ORDER_STATUSES, status),
  );
  return { id, businessOrderId, channel: 'wechat', terminal: 'android', status };
}

export type OriginalOrderRecovery = ReturnType<typeof createAndroidOriginalOrderRecovery>;

/** Finds the order, and its payment order, that a cash purchase left on the server. */
export function createAndroidOriginalOrderRecovery(context: OriginalLookupContext) {
  const { accountId, distribution } = context;
  // Runs when the recovery is created, so an unknown distribution throws here and not from
  // `lookup`.
  ensure(distribution === 'domestic' || distribution === 'google_play');
  const none = { business: null, payment: null, canCreateNewOrder: false } as const;

  return createOriginalLookup<OriginalOrderBinding, OriginalOrderLookup>(context, {
    check(binding) {
      ensure(isUuidText(accountId));
      // Ties the binding to the build: `domestic` takes only `android` bindings, `google_play`
      // only its own.
      checkBinding(binding, distribution === 'domestic' ? 'android' : 'google_play');
    },
    async answer(binding, ask) {
      const { idempotencyKey, subjectType, subjectId, clientPlatform, communityId } = binding;
      // Only these five fields leave the device. The expected price and payee and the known ids
      // are held back to test the reply. `queryText` drops an undefined `communityId`.
      const query = { idempotencyKey, subjectType, subjectId, clientPlatform, communityId };
      const { status, order, commercePayment } = await ask('/orders/mine/recovery', query);
      if (status === 'not_found') {
        // A reply that finds nothing and still shows an order contradicts itself and is refused.
        ensure(order === null && commercePayment === null);
        return { status, ...none };
      }
      ensure(status === 'found');
      // Both parts are checked before the second question, so its path is built from an id that
      // passed.
      const original: Original = {
        business: readAndroidOriginalBusinessOrder(order, accountId, binding),
        commercePayment: readCommercePayment(commercePayment, channelOf(binding)),
        canCreateNewOrder: false,
      };
      const businessOnly = { status: 'business_only', ...original, payment: null } as const;
      if (clientPlatform === 'google_play') return businessOnly;

      const { id } = original.business;
      // Goes through the same `ask`, so this reply too must say that no new order may be created,
      // and the server must still be open to questions.
      const found = await ask(`/payment-orders/by-business/${id}`);
      if (found.status === 'not_found') {
        ensure(found.paymentOrder === null);
        return businessOnly;
      }
      ensure(found.status === 'found');
      return { status: 'found', ...original, payment: readPaymentOrder(found.paymentOrder, id, binding) };
    },
    unavailable: { status: 'unavailable', ...none },
    canCreate: 'canCreateNewOrder',
    failure: () => new OriginalOrderRecoveryError(),
  });
}
