import { afterEach, beforeEach, expect, test } from 'vitest';

import { setHttpTransport } from '../../platform/http.node';
import { setSessionExpiryHandler } from '../api';
import type { ApiError } from '../request/apiError';
import { type FinancialGate, readFinancial } from './financialRequest';
import { financialPage, moneyValue, nullableDate, stateValue } from './financialValues';

const session = { token: 't', accountId: 'a', communityId: 'c/1' };
const CONTEXT = '/account/access-context?communityId=c%2F1';

let sent: string[];
let capabilities: string[];
let afterRead: () => void;
let readStatus: number;
let expired: ApiError[];

beforeEach(() => {
  sent = [];
  capabilities = ['finance.manage'];
  afterRead = () => undefined;
  readStatus = 200;
  expired = [];
  setSessionExpiryHandler((error) => expired.push(error));
  setHttpTransport((request) => {
    const path = request.url.split('/api/v1')[1] ?? '';
    sent.push(path);
    if (path === CONTEXT) {
      return Response.json({ userId: 'a', currentCommunity: { communityId: 'c/1', capabilities } });
    }
    afterRead();
    return Response.json({ total: 5 }, { status: readStatus });
  });
});
afterEach(() => {
  setSessionExpiryHandler(null);
  setHttpTransport(null);
});

function readTotal(gate: FinancialGate, isCurrent?: () => boolean, abort = new AbortController()) {
  const total = (reply: unknown) => (reply as { total: number }).total;
  return readFinancial(session, gate, '/orders', abort.signal, total, isCurrent);
}

test('reads between two proofs of access', async () => {
  expect(await readTotal('finance')).toBe(5);
  expect(sent).toEqual([CONTEXT, '/orders', CONTEXT]);
});

test('shows nothing without the right, or once it is lost', async () => {
  const refusal = '当前账号或社群权限已变化，请重新进入后查看';
  await expect(readTotal('merchant')).rejects.toThrow(refusal);
  expect(sent).toEqual([CONTEXT]);

  capabilities = ['finance.manage', 'merchant.open'];
  afterRead = () => {
    capabilities = [];
  };
  await expect(readTotal('merchant')).rejects.toThrow(refusal);
});

test('reports an expired login once, and only while the operation is current', async () => {
  readStatus = 401;
  let current = true;
  afterRead = () => {
    current = false;
  };
  await expect(readTotal('finance', () => current)).rejects.toMatchObject({ status: 401 });
  expect(expired).toEqual([]);

  await expect(readTotal('finance')).rejects.toMatchObject({ status: 401 });
  await expect(readTotal('finance')).rejects.toMatchObject({ status: 401 });
  expect(expired).toMatchObject([{ code: 'FINANCIAL_SESSION_EXPIRED', message: '登录已失效，请重新登录' }]);
});

test('sends nothing once it was cancelled', async () => {
  const abort = new AbortController();
  abort.abort();
  await expect(readTotal('finance', undefined, abort)).rejects.toThrow('请重新登录后查看');
  await expect(readTotal('finance', () => false)).rejects.toThrow('本次操作已停止，请核对原记录');
  expect(sent).toEqual([]);
});

test.each<[unknown, boolean, string | null]>([
  [{ items: ['a'], total: 12 }, false, null],
  [['a'], true, null],
  [{ items: ['a'], total: 12, page: 1 }, false, '返回的记录数量不一致，请刷新核对'],
  [{ items: ['a'], total: 0 }, false, '返回的记录数量不一致，请刷新核对'],
  [{ items: ['a'], total: -1 }, false, '记录数量暂时无法确认，请刷新核对'],
  [{ items: ['a'], total: '12' }, false, '返回的金额暂时无法确认，请刷新核对'],
  [{ total: 12 }, false, '返回的记录暂时无法确认，请刷新核对'],
  [{ items: ['a'], total: 12 }, true, '返回的记录暂时无法确认，请刷新核对'],
  [['a'], false, '返回的资料暂时无法确认，请刷新核对'],
])('a page of %j', (reply, bareArray, refusal) => {
  const read = () => financialPage(reply, String, 2, 10, bareArray);
  if (refusal) expect(read).toThrow(refusal);
  else expect(read().items).toEqual(['a']);
});

test('reads fields, or stops with a sentence', () => {
  expect(moneyValue(-5)).toBe('-¥0.05');
  expect(nullableDate(null, '尚未到账')).toBe('尚未到账');
  expect(nullableDate('2025-03-07T09:05:00', '')).toMatch(/^2025.*3.*7.*09:05/);
  expect(stateValue('other', { paid: '已支付' })).toBe('状态待确认');
  const refusals: [() => unknown, string][] = [
    [() => moneyValue(1.5), '返回的金额暂时无法确认，请刷新核对'],
    [() => nullableDate(undefined, ''), '返回的资料暂时无法确认，请刷新核对'],
    [() => nullableDate('soon', ''), '返回的日期暂时无法确认，请刷新核对'],
    [() => stateValue(' ', {}), '返回的资料暂时无法确认，请刷新核对'],
  ];
  for (const [read, sentence] of refusals) expect(read).toThrow(sentence);
});
