import { isTransactionKey, isUuidText } from '../ids';
import { hasExactKeys, isSafeInteger, type JsonRecord, parseJsonRecord } from '../json';
import { isRechargePrice } from '../money';
import { hasOneKey } from './withdrawalShapes';

function isAppOrder(body: JsonRecord, idempotencyKey: string | undefined): boolean {
  return (
    hasExactKeys(body, [
      'subjectType',
      'subjectId',
      'communityId',
      'clientPlatform',
      'preferredChannel',
      'idempotencyKey',
      'expectedAmountMinor',
    ]) &&
    (body.subjectType === 'course' || body.subjectType === 'activity_registration') &&
    isUuidText(body.subjectId) &&
    isUuidText(body.communityId) &&
    body.clientPlatform === 'android' &&
    body.preferredChannel === 'wechat' &&
    isSafeInteger(body.expectedAmountMinor, 1) &&
    hasOneKey(body, idempotencyKey)
  );
}

function isDiamondPackPurchase(body: JsonRecord): boolean {
  const { amountMinor, ...rest } = body;
  const amountFits = !Object.hasOwn(body, 'amountMinor') || isRechargePrice(amountMinor);
  return (
    amountFits &&
    hasExactKeys(rest, [
      'packId',
      'clientPlatform',
      'androidDistribution',
      'preferredChannel',
      'rechargePolicyAccepted',
      'idempotencyKey',
    ]) &&
    isUuidText(body.packId) &&
    body.clientPlatform === 'android' &&
    body.androidDistribution === 'domestic' &&
    body.preferredChannel === 'wechat' &&
    body.rechargePolicyAccepted === true
  );
}

function isDiamondOrder(body: JsonRecord): boolean {
  return (
    hasExactKeys(body, [
      'subjectType',
      'subjectId',
      'clientPlatform',
      'preferredChannel',
      'idempotencyKey',
    ]) &&
    body.subjectType === 'diamond' &&
    isUuidText(body.subjectId) &&
    body.clientPlatform === 'android' &&
    body.preferredChannel === 'wechat'
  );
}

function isAllowed(path: string, text: string | undefined, idempotencyKey: string | undefined): boolean {
  const body = text === undefined ? {} : parseJsonRecord(text);
  if (!body) return false;
  // A body may hold its key as null; the key beside it counts then.
  const bodyIsKeyed = isTransactionKey(body.idempotencyKey ?? idempotencyKey);

  if (path === '/commerce/app-orders') return isAppOrder(body, idempotencyKey);
  if (path === '/me/diamonds/purchases') return bodyIsKeyed && isDiamondPackPurchase(body);
  if (path === '/orders') return bodyIsKeyed && isDiamondOrder(body);
  if (path === '/payment-orders') {
    return (
      hasExactKeys(body, ['businessOrderId']) &&
      isUuidText(body.businessOrderId) &&
      isTransactionKey(idempotencyKey)
    );
  }
  const paymentOrder = /^\/payment-orders\/([^/]+)\/(?:attempts|query|close)$/.exec(path);
  if (paymentOrder) {
    return isUuidText(paymentOrder[1]) && text === undefined && isTransactionKey(idempotencyKey);
  }
  const post = /^\/posts\/([^/]+)\/diamond-purchase$/.exec(path);
  return (
    isUuidText(post?.[1]) &&
    hasExactKeys(body, ['offerId', 'idempotencyKey']) &&
    isUuidText(body.offerId) &&
    bodyIsKeyed
  );
}

/** The money writes that the release build sends, withdrawals apart. */
export function assertDomesticMutationShape(
  path: string,
  method: string,
  body: unknown,
  idempotencyKey?: string,
): void {
  const isText = body === undefined || typeof body === 'string';
  if (method !== 'POST' || !isText || !isAllowed(path, body, idempotencyKey)) {
    throw new Error('当前版本暂不支持这项交易，请选择其他可用功能');
  }
}
