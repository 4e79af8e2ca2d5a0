import { uuid } from '../../../core/ids';
import { isOneOf, recordOf } from '../../../core/json';
import { links } from '../../../platform/links';
import type { OrderIntent } from '../orderIntent';
import { isServerConfirmedPayment, selectTrustedCheckoutUrl } from './checkoutRules';
import { hostedOrderPath, type Payer } from './payer';
import { refreshProviderPaymentStatus } from './paymentStatus';
import type { ProviderPaymentRecord, ProviderPaymentTarget } from './providerPaymentRecord';

export interface ProviderPaymentRequest extends ProviderPaymentTarget {
  intent: OrderIntent;
}

function refuseAnother(held: ProviderPaymentRecord | null, userId: string, orderId: string): void {
  if (!held) return;
  if (held.ownerUserId !== userId) throw new Error('其他账号存在未完成支付，请切换回原账号处理');
  if (held.orderId !== orderId) throw new Error('有一笔付款还没确认，请先查看原订单');
}

/** One order always sends the same key, so the server prepares one payment however often it's asked. */
async function openProviderCheckout(payer: Payer, record: ProviderPaymentRecord): Promise<string> {
  const { orderId } = record;
  const { status, clientPayload } = await payer.post(`${hostedOrderPath(record)}/prepare`, {
    idempotencyKey: `mobile-provider-${orderId}`,
  });
  if (isServerConfirmedPayment(status)) return payer.complete(record);
  if (recordOf(clientPayload).sandbox === true) {
    payer.say('测试订单已创建，正在等待测试结果，不代表购买成功', 'wait');
    return '测试订单已创建，正在查询结果';
  }
  const url = selectTrustedCheckoutUrl(clientPayload);
  if (!url) {
    payer.state.change({ tone: 'error' });
    throw new Error('暂时无法发起付款，请稍后查看原订单');
  }
  if (!(await links.canOpen(url))) throw new Error('当前设备无法打开支付收银台，请检查支付应用或网络');

  // The record may have gone meanwhile, or never reached the storage. Nobody pays without one.
  if (payer.state.getSnapshot().lastCompleted?.orderId === orderId) return record.successMessage;
  refuseAnother(payer.current(), payer.userId, orderId);
  await payer.save(record);
  await links.open(url);
  payer.say('已打开付款页面，付款结果确认后会更新购买内容', 'wait');
  return '已打开付款页面，返回后会更新付款结果';
}

/** Records the order and opens its checkout. Answers a sentence for the member. */
export async function startProviderPayment(payer: Payer, request: ProviderPaymentRequest): Promise<string> {
  const { intent, successMessage, targetScreen, targetEntityId } = request;
  const { order, payment } = intent;
  if (isOneOf(['apple_iap', 'google_play'], payment.channel)) {
    throw new Error('请通过对应的应用商店完成这笔付款');
  }
  const earlier = payer.current() ?? (await payer.stored());
  refuseAnother(earlier, payer.userId, order.id);
  if (earlier) {
    payer.state.change({ pending: earlier });
    return openProviderCheckout(payer, earlier);
  }

  const record: ProviderPaymentRecord = {
    version: 1,
    ownerUserId: payer.userId,
    orderId: order.id,
    successMessage,
    targetScreen,
    ...(targetEntityId ? { targetEntityId } : {}),
    createdAt: new Date().toISOString(),
  };
  if (!payment.developmentConfirmToken) {
    await payer.save(record);
    return openProviderCheckout(payer, record);
  }
  const { status } = await payer.post('development/confirm', {
    paymentId: payment.id,
    confirmToken: payment.developmentConfirmToken,
    channelTransactionId: `mobile-dev-${uuid()}`,
    channelFeeMinor: 0,
  });
  if (status !== 'paid') throw new Error('测试付款结果尚未确认');
  await payer.save(record);
  return payer.complete(record);
}

/** Asks about the pending payment, and opens its checkout again unless it's confirmed. */
export async function retryPendingProviderPayment(payer: Payer): Promise<void> {
  const record = payer.current() ?? (await payer.stored());
  if (!record) return payer.say('当前没有待核验的微信/支付宝订单', 'wait');
  payer.state.change({ pending: record });
  const reply = await refreshProviderPaymentStatus(payer);
  if (reply && !isServerConfirmedPayment(reply.status)) await openProviderCheckout(payer, record);
}
