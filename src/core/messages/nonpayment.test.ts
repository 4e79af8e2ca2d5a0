/*
 * Checks the guard around free requests, which tests the scope before sending and again after the
 * answer, and then the identifier check and the sentences for failures. The variables `current`
 * and `reply` are changed between calls to play a page that goes stale at a chosen moment.
 */
import { expect, test } from 'vitest';

import { ApiError } from '../request/apiError';
import { FreeEntryIntentError } from './freeEntryIntentError';
import { nativeEntityId, nonpaymentError, scopedNonpaymentRequest } from './nonpayment';

test('a scoped request is sent once and its answer dropped when the page has changed', async () => {
  const sent: unknown[] = [];
  let current = true;
  let reply = async (): Promise<unknown> => 'ok';
  const scope = {
    accountId: 'lin',
    token: 't',
    isCurrent: () => current,
    request: (...call: unknown[]) => (sent.push(call), reply()),
  };
  const request = scopedNonpaymentRequest(scope);
  expect(await request('/a', { method: 'POST', retryCount: 3 })).toBe('ok');
  // The caller's retry count of 3 is overridden by 0, while the method is kept.
  expect(sent).toEqual([['/a', { method: 'POST', retryCount: 0 }, 't']]);

  const changed = '账号或页面已变化，请重新进入';
  await expect(scopedNonpaymentRequest({ ...scope, token: '' })('/a')).rejects.toThrow(changed);
  // The assignment makes the page stale while the request is under way, so only the second check
  // can catch it.
  reply = async () => (current = false);
  await expect(request('/b')).rejects.toThrow(changed);
  await expect(request('/c')).rejects.toThrow(changed);
  // Only '/a' and '/b' went out; the empty token and '/c' were refused before sending.
  expect(sent).toHaveLength(2);

  current = true;
  // A failing request skips the second check, so its own error comes through even though the page
  // is stale.
  reply = async () => {
    current = false;
    throw new Error('its own');
  };
  await expect(request('/d')).rejects.toThrow('its own');
});

test('identifiers and sentences', () => {
  const id = '0B8F2C1E-7A53-4D0E-9C65-2F1D3A4B5C6D';
  expect(nativeEntityId(id)).toBe(id);
  for (const bad of [` ${id}`, `{${id}}`, id.replaceAll('-', ''), '', null]) {
    expect(() => nativeEntityId(bad)).toThrow('内容标识无效，请重新进入');
  }
  expect(nonpaymentError(new ApiError('x', 'conflict', 409))).toBe(
    '状态或名额已变化，请刷新原记录，勿重复提交',
  );
  const running = '原操作仍在处理中，请勿重复提交';
  expect(nonpaymentError(new FreeEntryIntentError(running))).toBe(running);
  expect(nonpaymentError(null)).toBe('操作未完成，请刷新原记录后重试');
});
