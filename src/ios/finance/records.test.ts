/*
 * Checks the finance readers: what they accept, which sentence they refuse with, and how amounts
 * and codes come out as text. A few valid records stand at the top, and the cases vary them by
 * spreading one change over a copy, so each refusal has one cause unless it is about the order of
 * checks. An expected sentence is only a part of the message, since `toThrow` with a text looks
 * for a substring.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { cashAmountInput, cashMoneyValue, cashUnitSnapshot, requireCashUnits } from './cashUnits';
import {
  verifyConsumerOrder,
  verifyDiamondTransaction,
  verifyDiamondWallet,
  verifyFinancialPage,
  verifyRefund,
} from './financialRecords';
import { readShownInvoice, readShownOrder } from './orders/orderRecords';
import { type OperationalKind, operationalError, parseOperationalRead } from './parseOperationalRead';
import { typedHundredths } from './plainValues';
import { readShownRefund } from './refunds/shownRefund';

const TIME = '2026-05-01T08:00:00Z';
/**
 * One yuan has 100 minor units, so 5 of them are 0.05 yuan.
 */
const YUAN = { currency: 'CNY', minorUnitScale: 100 };

/**
 * The amounts agree with each other: a list price of 100 less a discount of 0 is the 100 paid, all
 * of it still refundable.
 */
const order = {
  id: 'o',
  orderNo: '',
  subjectTitle: '',
  createdAt: TIME,
  status: 'paid',
  money: { paidMinor: 100, listPriceMinor: 100, discountMinor: 0 },
  refundableRemainingMinor: 100,
  payee: { type: 'official', displayName: '平台' },
};
/**
 * More is refunded here than was requested, 2 against 1, and `verifyRefund` still accepts the
 * record.
 */
const refund = {
  id: 'r',
  orderId: 'o',
  refundNo: 'RF1',
  reason: '',
  applicantUserId: 'u',
  requestedMinor: 1,
  refundedMinor: 2,
  status: 'closed',
};
/**
 * A balance below zero goes with a restricted account; the refusals below show that the same
 * balance is turned down once `accountRestricted` is false.
 */
const wallet = {
  userId: 'u',
  accountRestricted: true,
  availableDiamonds: -5,
  cumulativePurchased: 0,
  cumulativeTipped: 0,
};
const entry = { id: 'e', delta: -1, balanceAfter: 0, createdAt: TIME };

testReader('an order', verifyConsumerOrder, order);
testReader('a refund', verifyRefund, refund);
// The wallet's verifier also needs to know whose wallet was asked for, so it is wrapped with the
// matching user.
testReader('a wallet', (reply) => verifyDiamondWallet(reply, 'u'), wallet);
testReader('a ledger entry', verifyDiamondTransaction, entry);
// The shown readers also get records with little more than an id, since they leave odd or missing
// fields open where the verifiers refuse.
testReader('a shown order', readShownOrder, order, { id: 'o' }, { id: 'o', money: { channelFeeMinor: 1 } });
testReader('a shown invoice', readShownInvoice, { id: 'i', itemName: '课', netAmountMinor: 1 }, { id: 'i' });
testReader('a shown refund', readShownRefund, refund, { id: 'r' });

// `toBe` compares identity, so a verifier that returned a copy would fail here. The second
// argument of `verifyRefund` matches the applicant, 'u', not the refund's id.
test('a verifier answers the very record, and an empty id is compared with nothing', () => {
  expect(verifyConsumerOrder(order, '')).toBe(order);
  expect(verifyRefund(refund, 'u')).toBe(refund);
});

// Each call is wrapped in a function so that it throws inside `expect`. Among the cases, a total
// of 0 is refused beside one item, and a single bad entry refuses the whole page.
test.each<[string, () => unknown]>([
  ['订单信息', () => verifyConsumerOrder(order, 'other')],
  ['订单信息', () => verifyConsumerOrder({ ...order, status: 'refunding' })],
  ['退款记录', () => verifyRefund(refund, 'other')],
  ['退款记录', () => verifyRefund({ ...refund, requestedMinor: 0 })],
  ['钻石账户', () => verifyDiamondWallet(wallet, 'other')],
  ['钻石账户', () => verifyDiamondWallet({ ...wallet, accountRestricted: false }, 'u')],
  ['钻石账户', () => verifyDiamondWallet({ ...wallet, walletEnvironment: null }, 'u')],
  ['记录暂时无法读取', () => verifyFinancialPage({ items: [entry], total: 0 }, verifyDiamondTransaction)],
  ['记录暂时无法读取', () => verifyFinancialPage({ items: [], total: null }, verifyDiamondTransaction)],
  ['钻石记录', () => verifyFinancialPage([entry, { ...entry, delta: 1.5 }], verifyDiamondTransaction)],
  ['申请金额尚未确认', () => cashAmountInput(0, YUAN)],
  ['返回的金额', () => cashAmountInput(12.5, YUAN)],
])('refusal %#: %s', (sentence, verify) => expect(verify).toThrow(sentence));

// Currency and scale have to match exactly: lower-case 'cny' and the text '100' are no usable
// units.
test.each([{ ...YUAN, currency: 'cny' }, { ...YUAN, minorUnitScale: '100' }, [], null])(
  'no amount shows in the units %j',
  (units) => {
    // Showing an amount without usable units falls back to a text, while `requireCashUnits`
    // throws, so that nothing can be submitted in unknown units.
    expect([cashMoneyValue(5, units), cashAmountInput(0, units)]).toEqual(['金额单位待确认', '']);
    expect(() => requireCashUnits(units)).toThrow('暂不能提交审核');
  },
);

// The shown amount has a sign and a symbol; the one for editing is a bare decimal. A snapshot
// turns a currency that is no text and a scale of NaN into null.
test('yuan in fen are shown and edited', () => {
  expect([cashMoneyValue(-250, YUAN), cashAmountInput(5, YUAN)]).toEqual(['-¥2.50', '0.05']);
  expect(cashUnitSnapshot({ currency: 7, minorUnitScale: NaN })).toEqual({
    currency: null,
    minorUnitScale: null,
  });
});

// The limit is inclusive: 20 gives 2000, and 20.01 gives 2001, which is too much. 1.005 times 100
// falls just short of 100.5 in double precision and rounds to 100. 0.004 rounds to 0, below the
// least amount of 1. '1.2.3' has only permitted characters but is no number, and '0x10', which
// `Number` would read as 16, is stopped by the pattern.
test.each([
  [' 12.345 ', 1235],
  ['1.005', 100],
  ['20', 2000],
  ['20.01', null],
  ['0.004', null],
  ['', null],
  ['1.2.3', null],
  ['0x10', null],
])('%j of at most 20 yuan is %s fen', (text, fen) => expect(typedHundredths(text, 2000)).toBe(fen));

/**
 * Only the required fields of each kind; `id` and `communityId` are added by `replyOf`.
 */
const OPERATIONAL = {
  merchant: { status: 'active', riskStatus: 'clear', authenticationStatus: 'verified', updatedAt: TIME },
  fees: {
    currency: 'CNY',
    status: 'recognized',
    grossFeeMinor: 123_456,
    reversedFeeMinor: -1234,
    netFeeMinor: 5,
    recognizedAt: TIME,
  },
  invoices: {
    itemName: '课',
    status: 'issued',
    lifecycleStatus: 'ISSUED',
    amountMinor: 1,
    netAmountMinor: 1,
    requestedAt: TIME,
  },
  resources: { packageName: '空间', status: 'active', kind: 'storage', startsAt: TIME, expiresAt: TIME },
};

/**
 * `changes` is spread last, so a case can replace any field, `communityId` included. A merchant
 * record stands bare, and the others come in a page of one.
 */
function replyOf(kind: OperationalKind, changes: object = {}) {
  const record = { id: 'x', communityId: 'c', ...OPERATIONAL[kind], ...changes };
  return kind === 'merchant' ? record : { items: [record], total: 1 };
}

for (const kind of ['merchant', 'fees', 'invoices', 'resources'] as const) {
  testReader(`a community's ${kind}`, (reply) => parseOperationalRead(kind, 'c', reply), replyOf(kind));
}

// Each case expects one whole line among those of the first item. `quotaUnits: 0` guards against
// treating zero as absent.
test.each<[OperationalKind, object, string]>([
  ['merchant', { status: 'frozen' }, '资料状态：待确认'],
  ['fees', {}, '原金额：¥1234.56 · 冲回金额：-¥12.34'],
  ['invoices', { lifecycleStatus: 'REVERSING' }, '生命周期：红冲中'],
  ['resources', { priceMinor: null }, '原购买金额：暂未提供'],
  ['resources', { kind: 'acceleration' }, '加速档位：暂未提供'],
  ['resources', { quotaUnits: 0 }, '套餐记录数量：0'],
  ['resources', { lastError: null }, '异常说明：暂无已报告异常。'],
  ['resources', { lastError: 'ECONNRESET' }, '异常说明：资源处理存在待核查的问题，请联系社群管理员。'],
])('%s with %j shows %s', (kind, changes, line) => {
  expect(parseOperationalRead(kind, 'c', replyOf(kind, changes)).items[0]?.lines).toContain(line);
});

// Two cases carry two faults each to pin the order of checks: currency before status, and quota
// before package name.
test.each<[OperationalKind, unknown, string]>([
  ['merchant', replyOf('merchant', { communityId: 'd' }), '记录与当前社群不匹配'],
  ['resources', replyOf('resources', { communityId: 'd' }), '记录与当前社群不匹配'],
  ['fees', replyOf('fees', { currency: 'USD', status: 7 }), '账单币种不受当前页面支持'],
  ['fees', replyOf('fees', { status: 'Recognized' }), '服务返回的状态格式异常'],
  ['invoices', replyOf('invoices', { lifecycleStatus: '' }), '服务返回的字段格式异常'],
  ['resources', replyOf('resources', { quotaBytes: 5, packageName: '' }), '资源额度记录格式异常'],
  ['fees', { items: [], total: 1.5 }, '服务返回的数量格式异常'],
  ['fees', { items: [], page: 0 }, '服务返回的分页格式异常'],
])('a bad reply of %s is refused, case %#', (kind, reply, sentence) => {
  expect(() => parseOperationalRead(kind, 'c', reply)).toThrow(sentence);
});

test('no merchant, a page without rows and a failed read', () => {
  expect(parseOperationalRead('merchant', 'c', null)).toEqual({ items: [], total: 0 });
  // `toStrictEqual` also fails on a key that holds undefined, so this proves that a null
  // `pageSize` is left out altogether. The total stays 5 though the page has no rows.
  expect(parseOperationalRead('fees', 'c', { items: [], total: 5, page: 2, pageSize: null })).toStrictEqual({
    items: [],
    total: 5,
    page: 2,
  });
  expect([{ status: 403 }, null].map((failure) => operationalError(failure).message)).toEqual([
    '当前账号没有此项读取权限。',
    '服务暂不可用，请稍后重试。',
  ]);
});
