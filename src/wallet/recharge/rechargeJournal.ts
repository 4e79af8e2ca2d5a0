import { isStorageId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import { hasExactKeys, isOneOf } from '../../core/json';
import type { TextStorage } from '../../core/session/sessionStorage';
import {
  checkRechargeSelection,
  rechargeId,
  rechargeRecord,
  type RechargeSelection,
} from './rechargeCatalogue';

const STEPS = ['purchase', 'business', 'payment', 'ready'] as const;

/** The recharge in progress. A step is written down before its request leaves. */
export interface DiamondRechargeJournal {
  version: 2;
  accountId: string;
  distribution: 'domestic';
  selection: RechargeSelection;
  purchaseKey: string;
  businessKey: string;
  paymentKey: string;
  attemptKey: string;
  closeKey: string;
  /** Of the query whose answer is still awaited. */
  queryKey: string | null;
  purchaseId: string | null;
  paymentId: string | null;
  step: (typeof STEPS)[number];
}

const KEYS = ['purchaseKey', 'businessKey', 'paymentKey', 'attemptKey', 'closeKey'] as const;
const FIELDS = [
  'version',
  'accountId',
  'distribution',
  'selection',
  ...KEYS,
  'queryKey',
  'purchaseId',
  'paymentId',
  'step',
];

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
  if (typeof value !== 'string' || !/^[A-Za-z0-9_-]{8,128}$/.test(value)) {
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

function readJournal(text: string, accountId: string): DiamondRechargeJournal {
  let journal;
  try {
    journal = JSON.parse(text) as unknown;
  } catch {
    throw new Error('充值恢复记录无法解析，已保留记录');
  }
  const record = rechargeRecord(journal);
  const { queryKey, purchaseId, paymentId, step } = record;
  if (
    !hasExactKeys(record, FIELDS) ||
    record.version !== 2 ||
    record.accountId !== accountId ||
    record.distribution !== 'domestic' ||
    !isOneOf(STEPS, step)
  ) {
    throw new Error('充值恢复记录无效，已保留记录');
  }
  for (const key of KEYS) operationKey(record[key]);
  if (queryKey !== null) operationKey(queryKey);
  if (purchaseId !== null) rechargeId(purchaseId);
  if (paymentId !== null) rechargeId(paymentId);
  checkRechargeSelection(record.selection);
  if (
    (purchaseId === null && (step !== 'purchase' || paymentId !== null)) ||
    (step === 'ready' && !paymentId)
  ) {
    throw new Error('充值恢复阶段无效');
  }
  return journal as DiamondRechargeJournal;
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
  const unsaved = () => new Error('充值恢复记录无效，已保留记录');
  const record = createJournalRecord({ storage, key, check, unsaved });
  const older = createJournalRecord({
    storage,
    key: paymentStorageKey(accountId, DISTRIBUTION),
    check,
    unsaved,
  });

  return {
    async read(): Promise<DiamondRechargeJournal | null> {
      const text = await record.read();
      if (text !== null) return readJournal(text, accountId);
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
      await record.write(JSON.stringify(Object.assign(journal, changes)));
    },
    remove: record.remove,
    exclusive<T>(operation: () => Promise<T>): Promise<T> {
      const busy = () => new Error('原充值单正在处理中，请勿重复操作');
      return exclusive({ storage, space: 'recharge', key }, busy, operation);
    },
  };
}
