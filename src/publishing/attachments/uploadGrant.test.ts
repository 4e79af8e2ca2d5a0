import { expect, test, vi } from 'vitest';

import type { Send } from '../../core/request/scopedRequest';
import { completeAttachment, completeScanned, initAttachment } from './uploadGrant';

test('an id cannot lead an upload to another path', async () => {
  const send = vi.fn<Send>();
  await initAttachment(send, '../me?', { fileName: 'a.png', mimeType: 'image/png', byteSize: 1 }, 'preview');
  await completeAttachment(send, '../orders/1#');
  expect(send.mock.calls.map(([path]) => path)).toEqual([
    '/communities/..%2Fme%3F/attachments/init',
    '/attachments/..%2Forders%2F1%23/complete',
  ]);
});

const scanning = { status: 425, code: 'OBJECT_SCAN_PENDING' };

test.each([
  ['ends', [scanning, scanning], 3, 'ready'],
  ['refuses the file', [scanning, { status: 422, code: 'OBJECT_SCAN_REJECTED' }], 2, 422],
  ['goes on for half a minute', Array(20).fill(scanning), 16, 425],
])('a safety check is waited for until it %s', async (_, failures, looks, outcome) => {
  vi.useFakeTimers();
  const send = vi.fn<Send>().mockResolvedValue('ready');
  for (const failure of failures) send.mockRejectedValueOnce(failure);
  const ended = completeScanned(send, 'a').catch(({ status }) => status);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await ended, send.mock.calls.length]).toEqual([outcome, looks]);
  vi.useRealTimers();
});
