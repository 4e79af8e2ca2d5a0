import { expect, test } from 'vitest';

import type { ApiRequestOptions } from './apiClient';
import { createScopedPaidPostRequest, scopedNonpaymentRequest, scopedRequest } from './scopedRequest';

const refused = (status: number) => Object.assign(new Error(`refused ${status}`), { status });

test.each([
  ['a reply', { reply: 'ok' }, 'ok', 0],
  ['a reply to who has gone', { reply: 'ok', goes: true }, 'gone', 0],
  ['an expired session', { failure: refused(401) }, 'refused 401', 1],
  ['another refusal', { failure: refused(409) }, 'refused 409', 0],
  ['an expired session of who has gone', { failure: refused(401), goes: true }, 'gone', 0],
  [
    'the same, with the failure first',
    { failure: refused(401), goes: true, failureFirst: true },
    'refused 401',
    0,
  ],
])('%s', async (_, { reply, failure, goes, failureFirst }: Scene, outcome, reports) => {
  let present = true;
  let reported = 0;
  const scope = {
    request: async (_path: string, options?: ApiRequestOptions) => {
      // Or the app would report it as well, whoever has gone.
      expect(options?.suppressSessionExpiry).toBe(true);
      present = !goes;
      if (failure) throw failure;
      return reply;
    },
    check: () => {
      if (!present) throw new Error('gone');
    },
    onSessionExpired: () => {
      reported += 1;
    },
    failureFirst,
  };
  const answer = scopedRequest(scope)('/a');
  expect(await answer.catch((error: Error) => error.message)).toBe(outcome);
  expect(reported).toBe(reports);
});

interface Scene {
  reply?: string;
  failure?: Error;
  goes?: boolean;
  failureFirst?: boolean;
}

test('a request of what is free is sent once and its answer dropped when the page has changed', async () => {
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
  expect(sent).toEqual([['/a', { method: 'POST', retryCount: 0 }, 't']]);

  const changed = '账号或页面已变化，请重新进入';
  await expect(scopedNonpaymentRequest({ ...scope, token: '' })('/a')).rejects.toThrow(changed);
  reply = async () => (current = false);
  await expect(request('/b')).rejects.toThrow(changed);
  await expect(request('/c')).rejects.toThrow(changed);
  expect(sent).toHaveLength(2);

  current = true;
  reply = async () => {
    current = false;
    throw new Error('its own');
  };
  await expect(request('/d')).rejects.toThrow('its own');
});

test.each<[string, { token?: string; current?: boolean; aborted?: boolean }, string | null]>([
  ['as it was made', {}, null],
  ['with the token of another session', { token: 'other' }, '登录状态已变化，请重新进入内容'],
  ['from a screen that has gone', { current: false }, '登录状态已变化，请重新进入内容'],
  ['that was cancelled', { aborted: true }, '操作已取消'],
])('a request of what is sold, %s', async (_, { token = 't', current = true, aborted = false }, refusal) => {
  const sent: (ApiRequestOptions | undefined)[] = [];
  const request = createScopedPaidPostRequest({
    token: 't',
    isCurrent: () => current,
    request: async (_path, options) => sent.push(options),
  });
  const signal = aborted ? AbortSignal.abort() : undefined;
  const answer = request('/posts', { signal, suppressSessionExpiry: false }, token);
  if (refusal) {
    await expect(answer).rejects.toThrow(refusal);
    expect(sent).toEqual([]);
  } else {
    await answer;
    expect(sent).toMatchObject([{ suppressSessionExpiry: true }]);
  }
});
