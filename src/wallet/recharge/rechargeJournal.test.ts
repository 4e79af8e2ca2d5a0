import { beforeEach, expect, test } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { openRechargeClient } from './openRechargeClient';
import {
  type DiamondRechargeJournal,
  domesticRechargeStorageKey,
  paymentStorageKey,
} from './rechargeJournal';

let stored: StoredValues;
let sandbox: ReturnType<typeof connectSandbox>;
beforeEach(() => {
  stored = new Map();
  setSecureStore(createMemoryStore(stored));
  sandbox = connectSandbox();
});

const id = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
const selection = { packId: id, priceMinor: 1000, diamondAmount: 1000 };
const sound = (accountId: string): DiamondRechargeJournal => ({
  version: 2,
  accountId,
  distribution: 'domestic',
  selection,
  purchaseKey: 'purchase-key',
  businessKey: 'business-key',
  paymentKey: 'payment-key',
  attemptKey: 'attempt-key',
  closeKey: 'close-key',
  queryKey: null,
  purchaseId: id,
  paymentId: id,
  step: 'ready',
});

const INVALID = '充值恢复记录无效，已保留记录';
const BAD_KEY = '这次充值记录有误，请返回原订单查看，先不要重复付款';

test.each<[string, string | object, string]>([
  ['cut off', '{"version":2,', '充值恢复记录无法解析，已保留记录'],
  ['empty', '', '充值恢复记录无法解析，已保留记录'],
  ['no record', '[]', '充值响应格式无效'],
  ['of another account', { accountId: id }, INVALID],
  ['of a later version', { version: 3 }, INVALID],
  ['with a field more', { note: null }, INVALID],
  ['with a field less', { queryKey: undefined }, INVALID],
  ['at an unknown step', { step: 'done' }, INVALID],
  ['with a short key', { closeKey: 'short' }, BAD_KEY],
  ['with an odd query key', { queryKey: 'with:colon' }, BAD_KEY],
  ['with an odd purchase', { purchaseId: '1' }, '充值标识无效'],
  ['for an odd amount', { selection: { ...selection, priceMinor: 150 } }, '充值金额选择无效'],
  ['ready without a payment', { paymentId: null }, '充值恢复阶段无效'],
  [
    'under way without a purchase',
    { purchaseId: null, paymentId: null, step: 'business' },
    '充值恢复阶段无效',
  ],
])('a record that is %s blocks and stays as it was', async (_, damage, sentence) => {
  const accountId = sandbox.world.accounts.lin.id;
  const text = typeof damage === 'string' ? damage : JSON.stringify({ ...sound(accountId), ...damage });
  await expectBlocked(domesticRechargeStorageKey(accountId), text, sentence);
});

test('so does a payment that an older version of the app began', async () => {
  const key = paymentStorageKey(sandbox.world.accounts.lin.id, 'android_domestic');
  await expectBlocked(key, '?', '检测到旧版待支付记录，保留原记录，不能新建充值单');
});

async function expectBlocked(key: string, text: string, sentence: string) {
  stored.set(key, text);
  const token = await sandbox.signIn();
  const client = openRechargeClient({
    accountId: sandbox.world.accounts.lin.id,
    token,
    native: connectWechat(),
    isCurrent: () => true,
    canTransact: () => true,
  });
  const { restore, start, resume, close } = client;
  for (const operation of [restore, () => start(selection), resume, close]) {
    await expect(operation()).rejects.toThrow(sentence);
  }
  expect(stored.get(key)).toBe(text);
  expect(sandbox.log).toEqual([]);
}
