/*
 * Covers the guard that ties a request to its session and screen, and the identifier check. A
 * refused request must fail with its message and never reach the underlying `request`.
 */
import { expect, test } from 'vitest';

import type { ApiRequestOptions } from '../../core/request/apiClient';
import { createScopedPaidPostRequest, paidPostUuid } from './paidPostRequest';

const changed = '登录状态已变化，请重新进入内容';

test.each<[string, { token?: string; current?: boolean; aborted?: boolean }, string | null]>([
  ['as it was made', {}, null],
  ['with the token of another session', { token: 'other' }, changed],
  ['from a screen that has gone', { current: false }, changed],
  ['that was cancelled', { aborted: true }, '操作已取消'],
])('a request %s', async (_, { token = 't', current = true, aborted = false }, refusal) => {
  const sent: (ApiRequestOptions | undefined)[] = [];
  const request = createScopedPaidPostRequest({
    token: 't',
    isCurrent: () => current,
    request: async (_path, options) => sent.push(options),
  });
  const signal = aborted ? AbortSignal.abort() : undefined;
  // The caller's `false` must lose: the guard sets `suppressSessionExpiry` to true after spreading
  // the options.
  const answer = request('/posts', { signal, suppressSessionExpiry: false }, token);
  if (refusal) {
    await expect(answer).rejects.toThrow(refusal);
    expect(sent).toEqual([]);
  } else {
    await answer;
    expect(sent).toMatchObject([{ suppressSessionExpiry: true }]);
  }
});

test('identifiers of any version and letter case, and nothing around them', () => {
  // The version digit is 0 and the letters are upper case; the text must come back unchanged.
  const id = '0B54E9CC-0000-0000-0000-3f1f5a0f8d21';
  expect(paidPostUuid(id)).toBe(id);
  // Braces or a leading space around a valid identifier are refused, not stripped.
  for (const odd of [`{${id}}`, ` ${id}`, '', null])
    expect(() => paidPostUuid(odd)).toThrow('付费图文标识无效');
});
