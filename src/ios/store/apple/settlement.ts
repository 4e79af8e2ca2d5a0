/*
 * Ties a transaction from the store to its intent on the server, has the server confirm the
 * payment, and only then finishes it with the store and closes the journal's record. The returned
 * handler queues the work under one key and runs it as a flow operation, whose check stops steps
 * that have gone out of date. Two sets live as long as the handler: revoked keys, which can
 * interrupt a settlement between its awaits, and completed keys, which spare a repeated report the
 * whole round.
 */
import { createKeyedTurns } from '../../../platform/keyedTurns';
import type { StoreTransaction } from '../../../platform/ports';
import { type Check, isStoreUuid, passes } from '../storeValues';
import { canReconcileApplePurchaseV2 } from './catalog';
import { applePurchaseV2Path, ensure } from './checkoutContext';
import { isAbout } from './checkoutJournal';
import { type FlowCore, REVERSED, UNCONFIRMED } from './flowCore';
import { readApplePurchaseV2Intent, readApplePurchaseV2Resolution } from './intent';

export interface Settlement {
  /** False for a transaction that is none of this checkout's. */
  handled: boolean;
  finished: boolean;
}

const FOREIGN: Settlement = { handled: false, finished: false };
const OPEN: Settlement = { handled: true, finished: false };
const FINISHED: Settlement = { handled: true, finished: true };
const MAX_COMPLETED = 200;

/** What a transaction says of the checkout that it pays for; null when it names none. */
export function nativeIdentity(transaction: StoreTransaction) {
  const { appAccountToken: originalId, productId, purchaseToken: signedTransactionInfo } = transaction;
  // With neither id the text is empty, which the pattern below refuses: it wants 1 to 128
  // characters, with no ASCII space or control character.
  const id = String(transaction.transactionId ?? transaction.id ?? '');
  if (!isStoreUuid(originalId) || !signedTransactionInfo || !/^[!-~\u0080-\uffff]{1,128}$/.test(id))
    return null;
  const revoked = transaction.revocationDateIOS != null || transaction.revoked === true;
  // The key lowercases the account token, so one UUID written in two cases still meets the same
  // entry in both sets.
  return {
    id,
    originalId,
    productId,
    signedTransactionInfo,
    revoked,
    key: `${originalId.toLowerCase()}:${id}`,
  };
}
type Identity = NonNullable<ReturnType<typeof nativeIdentity>>;

/** Settles the store's transactions with the server, one at a time. */
export function createSettlement(flow: FlowCore) {
  const { context, journal, publish } = flow;
  const inTurn = createKeyedTurns();
  const revoked = new Set<string>();
  const completed = new Set<string>();

  function leaveOpen(isReversed: boolean): Settlement {
    publish(isReversed ? REVERSED : { message: UNCONFIRMED });
    return OPEN;
  }

  async function settle(
    transaction: StoreTransaction,
    identity: Identity,
    check: Check,
  ): Promise<Settlement> {
    const { originalId, signedTransactionInfo, key } = identity;
    const record = await journal.read();
    check();
    const read = await flow.readPolicy(check).catch(() => null);
    if (!read || !canReconcileApplePurchaseV2(read.policy, record?.intent)) return OPEN;

    const reply = await flow.get(applePurchaseV2Path(context, 'original', originalId), check);
    const { intent } = readApplePurchaseV2Resolution(reply, context, { id: originalId });
    // With no intent on the server, a local record keeps the matter open; without a record the
    // transaction belongs to someone else.
    if (!intent) return record ? OPEN : FOREIGN;
    ensure(intent.quote.productId === identity.productId && (!record || isAbout(record, intent)));
    if (!canReconcileApplePurchaseV2(read.policy, intent)) return OPEN;
    // Journalled before the confirmation, so that an interruption there leaves a record of the
    // intent.
    await flow.keep(journal.attach(intent, check), check);
    // The revoked set is asked again after each long wait, since a report of revocation adds its
    // key without queueing.
    if (intent.status === 'reversed' || revoked.has(key)) return leaveOpen(true);

    const answer = await flow.post('confirm', { signedTransactionInfo }, check);
    const confirmed = readApplePurchaseV2Intent(answer, context, intent);
    await flow.keep(journal.attach(confirmed, check), check);
    // The server may have tied the intent to another transaction, so its id must equal this one
    // before anything is finished.
    const isPosted = confirmed.finishAllowed && confirmed.transactionId === identity.id;
    if (!isPosted || !canReconcileApplePurchaseV2(read.policy, confirmed) || revoked.has(key)) {
      return leaveOpen(confirmed.status === 'reversed');
    }

    read.assertCurrent();
    await flow.finishPurchase(transaction);
    check();
    // A revocation that came while the store was finishing leaves the journal's record in place
    // and announces no success.
    if (revoked.has(key)) return OPEN;
    await journal.finished(confirmed, check);

    completed.add(key);
    // A set iterates in order of insertion, so the first key is the oldest: the 201st entry pushes
    // out the first.
    const [oldest = key] = completed;
    if (completed.size > MAX_COMPLETED) completed.delete(oldest);
    const isTest = confirmed.namespace === 'account_sandbox';
    const message = isTest ? '测试交易已核验，不增加正式余额' : '原交易已核验，请以账户余额和流水为准';
    publish({ pending: null, lastCompleted: confirmed, message });
    // The diamonds have come, whatever the owner makes of the news.
    passes(() => flow.onPosted(confirmed));
    return FINISHED;
  }

  return function handleNative(transaction: StoreTransaction): Promise<Settlement> {
    const identity = nativeIdentity(transaction);
    // A settlement of the same transaction that is under way must hear of this at once.
    if (identity?.revoked) revoked.add(identity.key);
    return inTurn('transactions', async () => {
      if (!identity) return FOREIGN;
      if (completed.has(identity.key) && !revoked.has(identity.key)) return FINISHED;
      const check = flow.capture();
      // An empty result and an error both come out as OPEN, so a failed attempt is never reported
      // as finished.
      return (await flow.operate(check, () => settle(transaction, identity, check))) ?? OPEN;
    }).catch(() => OPEN);
  };
}
