import { expect, test, vi } from 'vitest';

import type { Send } from '../../core/request/scopedRequest';
import { completeAttachment, initAttachment } from './uploadGrant';

test('an id cannot lead an upload to another path', async () => {
  const send = vi.fn<Send>();
  await initAttachment(send, '../me?', { fileName: 'a.png', mimeType: 'image/png', byteSize: 1 }, 'preview');
  await completeAttachment(send, '../orders/1#');
  expect(send.mock.calls.map(([path]) => path)).toEqual([
    '/communities/..%2Fme%3F/attachments/init',
    '/attachments/..%2Forders%2F1%23/complete',
  ]);
});
