/*
 * Gives the withdrawal stops, with and without earlier records. The corporate one starts from a
 * draft written to storage before the app opens, so that the app finds a request already under
 * way.
 */
import { PRODUCTION_API_BASE as API_URL } from '../../src/core/settings';
import { keySlug } from '../../src/core/journal/keySpellings';
import { accountScopedKey } from '../../src/core/session/accountKeys';
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, corporateWithdrawals }) => {
  const { chen, zhou } = accounts;
  const at = 'bench/withdrawal';
  const kyc = '准备实名或收款资料';
  // Takes the first withdrawal that still awaits its invoice; with none in the world,
  // destructuring undefined throws.
  const { id, amountMinor, createdAt } = corporateWithdrawals.find(
    ({ state }) => state === 'awaiting_invoice',
  )!;
  // Id, amount and time come from that same withdrawal, so the draft agrees with what the sandbox
  // holds.
  const pending = {
    idempotencyKey: 'ios-withdraw-corporate',
    amountMinor,
    withdrawalId: id,
    requestedAt: createdAt,
  };
  // `amount` is `amountMinor` divided by 100, as text without padding: 12345 gives `123.45` and
  // 12000 gives `120`.
  const draft = {
    version: 1,
    accountId: chen.id,
    kind: 'corporate',
    amount: `${amountMinor / 100}`,
    pending,
  };
  // The API base, the kind and the account all go into the key, so a draft under any other
  // spelling would be missed.
  const key = accountScopedKey(`ios_withdrawal_${keySlug(`${API_URL}:corporate`)}`, chen.id);
  const company = { at, as: chen, stored: { [key]: JSON.stringify(draft) } };
  return {
    withdraw: { at, shows: '收益方实名认证' },
    'withdraw-personal': { at, steps: ['个人提现记录'], shows: /^本次返回 / },
    'withdraw-history': { at, steps: ['历史申请记录'], shows: /^本次查询共 / },
    'withdraw-apply': { at, steps: ['个人提现记录', '准备个人提现申请'], shows: '当前申请条件' },
    'withdraw-invoice': {
      ...company,
      steps: ['企业提现记录', '准备企业提现申请', '准备本单企业发票'],
      shows: '选择发票PDF',
    },
    'withdraw-kyc': { at, as: zhou, steps: [kyc], shows: '准备实名资料' },
    'withdraw-kyc-rejected': {
      at,
      as: accounts.named('阿福师傅'),
      open: true,
      steps: [kyc],
      shows: '准备实名资料',
    },
    'withdraw-kyc-change': { at, open: true, steps: [kyc, '申请变更实名与收款资料'], shows: '准备变更资料' },
  };
};
