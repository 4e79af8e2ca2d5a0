import { haveDistinctIds } from '../../../../core/areDistinct';
import { ensure, fault } from '../../../../core/ensure';
import { queued } from '../../../../core/journal/exclusive';
import { is } from '../../../../core/shape';
import { businessActionStorage } from '../../../growth/businessActionStorage';
import { checkedOpenRefund, type OwnerQueueRefund } from '../ownerQueueRefund';
import type { FinanceScope } from '../../financeScope';
import { refundLock } from '../decisionSteps';

const MOST = 100;

const catalogue = is.record({
  pending: is.equal(false),
  receiptId: is.equal(null),
  originals: is.list(is.readBy(checkedOpenRefund), 0, MOST),
});

const slotOf = ({ accountId, communityId }: FinanceScope) =>
  businessActionStorage(accountId, `merchant-refund-resume:${communityId}`);

function withCatalogue<T>(scope: FinanceScope, operation: (originals: OwnerQueueRefund[]) => T | Promise<T>) {
  return queued(refundLock('refund catalogue', scope), async () => {
    const stored = await slotOf(scope).read();
    const damaged = fault('本机审核目录暂时无法读取，请保留原记录');
    return operation(stored === null ? [] : catalogue.require(stored, damaged).originals);
  });
}

/** The refunds that have a draft on this phone. They lead to it after the queue has dropped them. */
export const savedMerchantRefunds = (scope: FinanceScope) =>
  withCatalogue(scope, (originals) => {
    ensure(haveDistinctIds(originals), '本机审核目录不一致，请保留原记录');
    return originals;
  });

export const rememberRefund = (scope: FinanceScope, refund: OwnerQueueRefund) =>
  withCatalogue(scope, (originals) => {
    const place = originals.findIndex(({ id }) => id === refund.id);
    ensure(place >= 0 || originals.length < MOST, '本机已保留100条审核记录，请先联系支持核对原记录');
    originals[place >= 0 ? place : originals.length] = refund;
    return slotOf(scope).write({ pending: false, receiptId: null, originals });
  });
