import { fault } from '../../core/ensure';
import { isAttemptId, isStorageId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createJournalRecord, createTypedRecord } from '../../core/journal/journalRecord';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import {
  checkRechargeSelection,
  rechargeId,
  rechargeRecord,
  type RechargeSelection,
} from './rechargeCatalogue';

const stepKey = is.readBy(operationKey);
const idOnceKnown = is.nullable(is.readBy(rechargeId));

const journalOf = (accountId: string) =>
  is
    .exact({
      version: is.equal(2),
      accountId: is.equal(accountId),
      distribution: is.equal('domestic'),
      step: is.oneOf(['purchase', 'business', 'payment', 'ready']),
      purchaseKey: stepKey,
      businessKey: stepKey,
      paymentKey: stepKey,
      attemptKey: stepKey,
      closeKey: stepKey,
      /** The key of the query whose answer is still awaited. */
      queryKey: is.nullable(stepKey),
      purchaseId: idOnceKnown,
      paymentId: idOnceKnown,
      selection: is.readBy(checkRechargeSelection),
    })
    .where(
      ({ step, purchaseId, paymentId }) =>
        purchaseId === null ? step === 'purchase' && !paymentId : step !== 'ready' || paymentId !== null,
      fault('充值恢复阶段无效'),
    );

/** The recharge in progress. A step is written down before its request leaves. */
export type DiamondRechargeJournal = Checked<typeof journalOf>;

const DISTRIBUTIONS = ['android_domestic', 'android_google_play', 'ios'];

/** Where the diamond payment in progress lies that an older version of the app began. */
export function paymentStorageKey(accountId: string, distribution: string): string {
  if (!isStorageId(accountId)) throw new Error('账户标识无效');
  if (!DISTRIBUTIONS.includes(distribution)) throw new Error('发行渠道无效');
  return `ztv_diamond_pending_v1_${accountId}_${distribution}`;
}

const DISTRIBUTION = 'android_domestic';

export function domesticRechargeStorageKey(accountId: string): string {
  return `${paymentStorageKey(accountId, DISTRIBUTION)}_contract_v2`;
}

export function operationKey(value: unknown): string {
  if (!isAttemptId(value)) {
    throw new Error('这次充值记录有误，请返回原订单查看，先不要重复付款');
  }
  return value;
}

export function newRechargeJournal(
  accountId: string,
  selection: RechargeSelection,
  newKey: () => string,
): DiamondRechargeJournal {
  const key = () => operationKey(newKey());
  return {
    version: 2,
    accountId,
    distribution: 'domestic',
    selection: { ...selection },
    purchaseKey: key(),
    businessKey: key(),
    paymentKey: key(),
    attemptKey: key(),
    closeKey: key(),
    queryKey: null,
    purchaseId: null,
    paymentId: null,
    step: 'purchase',
  };
}

/** A field that has a sentence of its own keeps it. */
function damaged(cause?: unknown): Error {
  if (cause instanceof SyntaxError) return new Error('充值恢复记录无法解析，已保留记录');
  return cause instanceof Error ? cause : new Error('充值恢复记录无效，已保留记录');
}

export interface RechargeJournalOptions {
  accountId: string;
  storage: TextStorage;
  /** Throws once the journal's account, session or screen has gone. */
  check: () => void;
}

/** The one journal of an account. What can't be read stays as it is, and blocks. */
export function createRechargeJournalStore({ accountId, storage, check }: RechargeJournalOptions) {
  const key = domesticRechargeStorageKey(accountId);
  const shape = is.readBy((value) => journalOf(accountId).require(rechargeRecord(value), damaged));
  const record = createTypedRecord({ storage, key, check, shape, damaged, unsaved: damaged });
  const olderKey = paymentStorageKey(accountId, DISTRIBUTION);
  const older = createJournalRecord({ storage, key: olderKey, check, unsaved: null });

  return {
    async read(): Promise<DiamondRechargeJournal | null> {
      const journal = await record.read();
      if (journal) return journal;
      if ((await older.read()) !== null) {
        throw new Error('检测到旧版待支付记录，保留原记录，不能新建充值单');
      }
      return null;
    },
    /** Changes the journal and stores all of it. */
    async save(
      journal: DiamondRechargeJournal,
      changes: Partial<DiamondRechargeJournal> = {},
    ): Promise<void> {
      await record.write(Object.assign(journal, changes));
    },
    remove: record.remove,
    exclusive<T>(operation: () => Promise<T>): Promise<T> {
      const busy = fault('原充值单正在处理中，请勿重复操作');
      return exclusive({ storage, space: 'recharge', key }, busy, operation);
    },
  };
}
