import type { JsonRecord } from '../../../core/json';
import { userFacingError } from '../../../core/messages/userFacing';
import { isServerConfirmedPayment, isTerminalProviderFailure } from './checkoutRules';
import { hostedOrderPath, type Payer } from './payer';

const UNCONFIRMED = '支付结果还没确认，请查询原订单，先不要重复付款';

/** Asks the server about the pending payment and tells the banner. Null when nothing was asked, or it failed. */
export async function refreshProviderPaymentStatus(payer: Payer): Promise<JsonRecord | null> {
  const { state, say } = payer;
  const { pending: record, isReading } = state.getSnapshot();
  if (record?.ownerUserId !== payer.userId || isReading) return null;
  state.change({ isReading: true });
  try {
    const reply = await payer.send(hostedOrderPath(record), { retryCount: 1 });
    if (isServerConfirmedPayment(reply.status)) await payer.complete(record);
    else if (isTerminalProviderFailure(reply.status)) {
      await payer.forget(record);
      say('支付机构已关闭或拒绝该订单，未发放任何权益', 'error');
    } else say('付款结果还没确认，请查询原订单，先不要重复付款', 'wait');
    return reply;
  } catch (error) {
    const sentence =
      error instanceof Error
        ? userFacingError(error, UNCONFIRMED, { operation: 'write', payment: true })
        : '支付状态核验失败，请稍后重试';
    say(sentence, 'error');
    return null;
  } finally {
    state.change({ isReading: false });
  }
}

/** Takes up the payment that this account left in an earlier life of the app. It never fails. */
export async function restoreProviderPayment(payer: Payer, isCurrent = () => true): Promise<void> {
  const record = await payer.stored().catch(() => null);
  if (record?.ownerUserId !== payer.userId || !isCurrent()) return;
  payer.state.change({ pending: record, message: '正在查询上次付款结果…', tone: 'wait' });
  await refreshProviderPaymentStatus(payer);
}
