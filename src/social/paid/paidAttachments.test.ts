/*
 * Checks which attachment records are accepted and when a download may open the browser. A sample
 * post from a sandbox supplies a valid file, and the cases alter it a little at a time. The
 * download tests use a connected sandbox and a spy for the browser, and inject a clock where
 * expiry matters, so they can count what was opened.
 */
import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { postView } from '../../../sandbox/world/posts';
import { apiRequest } from '../../core/api';
import { uuid } from '../../core/ids';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createPaidAttachmentReader, PaidAttachmentAccessError } from './createPaidAttachmentReader';
import { readPaidAttachment, readPaidAttachments } from './paidAttachments';

const TITLE = '整理了读书会两年来读过的二十三本书';
const GRANT = 'GET /posts/{id}/paid-attachments/{fileId}';

const { world: sampleWorld } = createSandbox();
/**
 * Seen through an account for which the paid part is unlocked. The list tests need that, since a
 * locked post reads as having no files.
 */
const { id, communityId, paidContent } = postView(
  sampleWorld,
  sampleWorld.posts.titled(TITLE),
  sampleWorld.accounts.lin,
);
const postWith = (change: object) => ({ id, communityId, paidContent: { ...paidContent, ...change } });
/**
 * Already accepted by the reader under test, so a refusal in the table below comes from the change
 * and not from the sample.
 */
const file = readPaidAttachment(paidContent!.attachments[0]);

testReader(
  'paid attachments',
  readPaidAttachments,
  postWith({ attachments: [file] }),
  postWith({ unlocked: false }),
  { id, communityId },
);

// The limits are inclusive: 180 characters and 52,428,800 bytes (50 × 1024 × 1024) pass, while one
// more of either is refused. The types fail because they no longer suit the rest of the file's
// record.
test.each([
  [{ fileName: '名'.repeat(180), byteSize: 52_428_800 }, true],
  [{ fileName: '名'.repeat(181) }, false],
  [{ fileName: ' a.txt' }, false],
  [{ fileName: '../a.txt' }, false],
  [{ fileName: 'a\\b.txt' }, false],
  [{ byteSize: 52_428_801 }, false],
  [{ mimeType: 'image/png' }, false],
  [{ mimeType: 'text/html' }, false],
  [{ publicUrl: 'https://files.example.com/a' }, false],
])('file %# is taken or refused', (change, isTaken) => {
  const read = () => readPaidAttachment({ ...file, ...change });
  if (isTaken) expect(read()).toMatchObject(change);
  else expect(read).toThrow('附件资料暂时无法确认，请刷新内容');
});

test('a list holds nine different files at most, and counts only once the post is unlocked', () => {
  // Each copy gets its own id, so that only the length can be the cause of the refusal.
  const ten = Array.from({ length: 10 }, () => ({ ...file, id: uuid() }));
  for (const attachments of [null, [file, file], ten]) {
    expect(() => readPaidAttachments(postWith({ attachments }))).toThrow('附件资料暂时无法确认');
    // The same bad lists do no harm on a locked post, because its files are dropped without being
    // read.
    expect(readPaidAttachments(postWith({ attachments, unlocked: false }))?.attachments).toEqual([]);
  }
  expect(readPaidAttachments(postWith({ attachments: ten.slice(1) }))?.attachments).toHaveLength(9);
  // An absent list falls back to an empty one, whereas null, tried above, is refused.
  expect(readPaidAttachments(postWith({ attachments: undefined }))?.attachments).toEqual([]);
});

async function openReader(now?: () => number) {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const openExternal = vi.fn(async () => {});
  const { download } = createPaidAttachmentReader({
    ...readPaidAttachments(postWith({}))!,
    token,
    request: apiRequest,
    isCurrent: () => true,
    openExternal,
    now,
  });
  return { ...sandbox, token, download, openExternal };
}

// The clock stands still at 1e12. A grant may have up to 61,000 ms left; one millisecond more is
// refused, and so is a grant that ends at this very moment.
test.each([
  [61_000, true],
  [61_001, false],
  [0, false],
])('a grant with %i ms left opens the browser: %s', async (left, opens) => {
  const { download, faults, openExternal } = await openReader(() => 1e12);
  faults.once(GRANT, { change: 'expiresAt', to: new Date(1e12 + left).toISOString() });
  const outcome = await download(file).catch((error: Error) => error.message);
  expect(outcome).toEqual(opens ? { opened: true } : '本次附件下载已失效，请重新点击下载');
  expect(openExternal).toHaveBeenCalledTimes(Number(opens));
});

test('nothing is opened for an unsafe address, a second press or a file that has changed', async () => {
  const { download, faults, world, token, openExternal } = await openReader();
  // The address carries the member's own token, which is enough for the download to be refused.
  faults.once(GRANT, { change: 'downloadUrl', to: `https://files.example.com/?t=${token}` });
  // Deliberately not awaited, so that the second press arrives while the first is still being
  // prepared.
  const first = download(file);
  await expect(download(file)).rejects.toThrow('正在准备下载，请勿重复点击');
  await expect(first).rejects.toThrow('附件下载暂不可用，请刷新后重试');
  await expect(download({ ...file, status: 'pending' })).rejects.toThrow('附件尚未准备好');
  // Renames the file on the server after the reader was opened. The grant then no longer agrees
  // with the file that the member pressed.
  world.paidFiles.find((one) => one.id === file.id)!.fileName = '别的.txt';
  await expect(download(file)).rejects.toThrow(PaidAttachmentAccessError);
  expect(openExternal).not.toHaveBeenCalled();
});
