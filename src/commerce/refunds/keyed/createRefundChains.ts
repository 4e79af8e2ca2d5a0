import { createJournalRecord } from '../../../core/journal/journalRecord';
import { hexUnits } from '../../../core/journal/keySpellings';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import type { CustomerRefundReceipt } from '../refundReceipt';
import { type CustomerRefundIntent, type IntentReaders, parseIntent, storedReceipt } from './refundIntent';

/** One stored request, with the exact text that lies under its storage key. */
interface Frame {
  key: string;
  text: string;
  intent: CustomerRefundIntent;
  /** How the request before it ended; null for the order's first. */
  previousReceipt: CustomerRefundReceipt | null;
}

/** The newest request of an order, with all before it, the oldest first. */
export interface RefundChain extends Frame {
  earlier: Frame[];
}

const MAX_RECORDS = 100;

const framesOf = ({ earlier, ...newest }: RefundChain): Frame[] => [...earlier, newest];

export const usesRequestKey = (chain: RefundChain, requestKey: string): boolean =>
  framesOf(chain).some(({ intent }) => intent.requestKey === requestKey);

/** Whether a refund can be that of the newest request, and isn't an earlier one's. */
export function answersNewest(chain: RefundChain, receipt: CustomerRefundReceipt): boolean {
  const { orderId, body, refundId } = chain.intent;
  return (
    receipt.orderId === orderId &&
    receipt.amountMinor === body.requestedMinor &&
    (refundId === null || refundId === receipt.id) &&
    framesOf(chain).every(({ previousReceipt }) => previousReceipt?.id !== receipt.id)
  );
}

/** The requests of one order on this phone. Each lies under the key of the one before, and none is ever removed. */
export function createRefundChains(storage: TextStorage, readers: IntentReaders) {
  const { apiOrigin, accountId, orderId } = readers.owner;
  const headKey = `customer-refund-keyed.v1.${hexUnits(`${apiOrigin}:${accountId}:${orderId}`, 1)}`;
  const keyAfter = ({ intent }: RefundChain) => `${headKey}.next.${intent.requestKey}`;
  const unsaved = refusal('原申请记录已变化，暂时无法继续');
  const at = (key: string) => createJournalRecord({ storage, key, check: readers.current, unsaved });

  async function readSuccessor(chain: RefundChain, key: string, text: string): Promise<RefundChain> {
    const stored = is
      .exact({
        version: is.equal(1),
        previousRequestKey: is.equal(chain.intent.requestKey),
        previousFingerprint: is.equal(chain.intent.fingerprint),
        previousReceipt: is.unknown,
        intent: is.unknown,
      })
      .require(JSON.parse(text), refusal('后继退款申请与原记录不匹配，记录已保留'));
    const previousReceipt = storedReceipt(readers, stored.previousReceipt);
    if (!answersNewest(chain, previousReceipt))
      throw new NonpaymentInputError('后继退款申请的原回执不匹配，记录已保留');
    const intent = await parseIntent(readers, JSON.stringify(stored.intent));
    if (usesRequestKey(chain, intent.requestKey))
      throw new NonpaymentInputError('后继退款申请复用了原键，记录已保留');
    return { key, text, intent, previousReceipt, earlier: framesOf(chain) };
  }

  /** Throws unless the storage still holds exactly this chain. */
  async function prove(chain: RefundChain): Promise<void> {
    for (const { key, text } of framesOf(chain)) {
      if ((await at(key).read()) !== text) throw new NonpaymentInputError('原申请记录已变化，不能替换记录');
    }
    if ((await at(keyAfter(chain)).read()) !== null)
      throw new NonpaymentInputError('已有后继申请，请刷新原记录');
  }

  async function store(chain: Omit<RefundChain, 'text'>): Promise<RefundChain> {
    const { key, intent, previousReceipt, earlier } = chain;
    const before = earlier.at(-1)?.intent;
    const successor = before && {
      version: 1,
      previousRequestKey: before.requestKey,
      previousFingerprint: before.fingerprint,
      previousReceipt,
      intent,
    };
    const text = JSON.stringify(successor ?? intent);
    await at(key).write(text);
    return { ...chain, text };
  }

  return {
    prove,

    async read(): Promise<RefundChain | null> {
      const head = await at(headKey).read();
      if (head === null) return null;
      const intent = await parseIntent(readers, head);
      let chain: RefundChain = { key: headKey, text: head, intent, previousReceipt: null, earlier: [] };
      while (chain.earlier.length < MAX_RECORDS) {
        const key = keyAfter(chain);
        const text = await at(key).read();
        if (text === null) return chain;
        chain = await readSuccessor(chain, key, text);
      }
      throw new NonpaymentInputError('退款历史链过长，请保留记录并联系管理员');
    },

    async begin(intent: CustomerRefundIntent): Promise<RefundChain> {
      if ((await at(headKey).read()) !== null) throw new NonpaymentInputError('已有退款意图，不能替换记录');
      return store({ key: headKey, intent, previousReceipt: null, earlier: [] });
    },

    async append(
      chain: RefundChain,
      previousReceipt: CustomerRefundReceipt,
      intent: CustomerRefundIntent,
    ): Promise<RefundChain> {
      await prove(chain);
      return store({ key: keyAfter(chain), intent, previousReceipt, earlier: framesOf(chain) });
    },

    /** Writes down which refund the newest request has become. */
    async name(chain: RefundChain, refundId: string): Promise<RefundChain> {
      await prove(chain);
      return store({ ...chain, intent: { ...chain.intent, refundId } });
    },
  };
}
