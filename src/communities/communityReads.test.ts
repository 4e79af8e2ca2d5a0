import { expect, test, vi } from 'vitest';

import type { ApiRequest } from '../core/request/apiClient';
import { createCommunityReads } from './createCommunityReads';

function openPage() {
  const page = { isOpen: true, expired: 0 };
  const request = vi.fn<ApiRequest>(async () => 'reply');
  const reads = createCommunityReads({
    token: 't',
    request,
    isCurrent: () => page.isOpen,
    onSessionExpired: () => (page.expired += 1),
  });
  return { page, request, ...reads };
}

test.each([
  ["a member's read", true, 't', 1],
  ["a stranger's read", false, undefined, 0],
])('%s carries its own token and tells of an expired session', async (_, withToken, token, expired) => {
  const { page, request, read } = openPage();
  request.mockRejectedValue(Object.assign(new Error('refused'), { status: 401 }));
  await expect(read('/a', undefined, withToken)).rejects.toThrow('refused');
  expect(request.mock.calls[0]?.[2]).toBe(token);
  expect(page.expired).toBe(expired);
});

test('nothing is sent for a page that has gone, and no answer reaches it', async () => {
  const { page, request, read, stop } = openPage();
  const aborted = new AbortController();
  aborted.abort();
  await expect(read('/a', aborted.signal)).rejects.toThrow('社群请求已失效');
  expect(request).not.toHaveBeenCalled();

  const given = new AbortController();
  const answers = [read('/a', given.signal), read('/b')];
  const [first, second] = request.mock.calls.map(([, options]) => options?.signal);
  given.abort();
  expect([first?.aborted, second?.aborted]).toEqual([true, false]);
  stop();
  page.isOpen = false;
  expect(second?.aborted).toBe(true);
  for (const answer of answers) await expect(answer).rejects.toThrow('社群请求已失效');
});
