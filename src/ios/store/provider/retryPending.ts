/*
 * Finishes a purchase that was left pending. retryPending loads the record, checks its owner and
 * looks for a matching payment among the transactions that the store reports. Without one it
 * completes a confirmed record, submits the purchase again, or, for App Store diamonds that may
 * have been charged, lets recoverDiamonds ask for unfinished transactions and then the server. A
 * payment found on either path goes to confirmStoreTransaction.
 */
import { recordOf } from '../../../core/json';
import type { StoreTransaction } from '../../../platform/ports';
import {
  assertAccountSandboxIsolation,
  iosAccountSandboxEnabled,
  iosDiamondApiPrefix,
} from '../diamondScopes';
import type { PendingStorePurchase } from '../pendingPurchase';
import {
  assertIOSDiamondServerConfirmation,
  isAppStoreDiamond,
  isIOSDiamondServerReversal,
  isIOSRevokedTransaction,
} from '../purchaseChecks';
import { type Buyer, diamondPurchasePath, showReversal, unfinishedTransactions } from './buyer';
import { completePurchase, confirmStoreTransaction, paysFor } from './confirmStoreTransaction';
import { persistPendingPurchase } from './pendingWriters';
import { submitStorePurchase } from './submitStorePurchase';

/**
 * A revoked iOS transaction still matches the record through paysFor but pays for nothing, so the
 * search passes over it.
 */
const validPayment = (record: PendingStorePurchase, transactions: StoreTransaction[]) =>
  transactions.find(
    (one) => paysFor(record, one) && !(record.platform === 'ios' && isIOSRevokedTransaction(one)),
  );

/** Answers a payment that the store still holds, or else lets the server's word settle the record. */
async function recoverDiamonds(buyer: Buyer, record: PendingStorePurchase) {
  const assert = buyer.capture();
  const payment = validPayment(record, await unfinishedTransactions(buyer));
  if (payment) return payment;
  const reply = await buyer.get(iosDiamondApiPrefix() + diamondPurchasePath(record.recordId));
  // The account may have changed while the server was answering, so this throws before the reply
  // can touch the record.
  assert();
  if (iosAccountSandboxEnabled()) assertAccountSandboxIsolation(reply);
  if (isIOSDiamondServerReversal(reply, record.recordId)) {
    await persistPendingPurchase(buyer, null);
    showReversal(buyer);
  } else if (recordOf(reply).status === 'succeeded') {
    // A status of succeeded isn't enough by itself: the reply must also carry this record's id and
    // the apple_iap channel, or this throws before the purchase is completed.
    assertIOSDiamondServerConfirmation(reply, record.recordId);
    await completePurchase(buyer, record);
  } else {
    buyer.say('原 App Store 交易仍待返回；不会再次发起扣款，请稍后继续核验');
  }
  return undefined;
}

/** Settles the pending record. The store is asked again only where it can't have charged yet. */
export async function retryPending(buyer: Buyer): Promise<void> {
  const { state } = buyer;
  const assert = buyer.capture();
  // Takes its arguments early so that the result can be handed to catch, where it shows the
  // message and throws the code in place of the original error.
  const failWith = (message: string, code: string) => () => {
    buyer.say(message, 'error');
    throw new Error(code);
  };

  const record = await buyer.currentOrStored();
  if (!record) return buyer.say('当前没有需要恢复的购买');
  if (record.ownerUserId !== buyer.userId) throw new Error('请切换回发起购买的账号后重试');
  const held = await buyer.store
    .available()
    .catch(
      failWith('暂时无法查询 App Store 原交易，请检查网络后重试', 'IOS_STORE_PURCHASE_QUERY_UNAVAILABLE'),
    );
  assert();

  let payment = validPayment(record, held);
  if (!payment) {
    if (record.confirmed) return completePurchase(buyer, record);
    // No valid payment was found, so a match here is a revoked one and proves that the store did
    // charge. A diamond record still marked 'created' then goes to recoverDiamonds instead of
    // being submitted again.
    const wasRevoked = held.some((one) => paysFor(record, one));
    const isUnpaid = !wasRevoked && (record.storeState === 'created' || record.storeState === 'cancelled');
    if (!isAppStoreDiamond(record) || isUnpaid) {
      await submitStorePurchase(buyer, record);
      return;
    }
    if (state.inFlight()) return buyer.say('原购买单正在核验，请稍后查看结果');
    payment = await state
      .whileInFlight({ value: record.recordId, isRecovery: true }, () => recoverDiamonds(buyer, record))
      .catch(
        failWith('暂时无法核对原购买单，请稍后重试；不会再次发起扣款', 'IOS_PURCHASE_RECOVERY_UNAVAILABLE'),
      );
  }
  if (payment) await confirmStoreTransaction(buyer, payment);
}
