/*
 * Runs the two merchant pickers and their uploads against a sandbox server and a faked document
 * picker. Refusals at picking come first; the uploads then start from a granted address and a
 * picked PDF. They cover a replaced file, a screen that has gone, a refusal by the storage and a
 * request that never ends.
 */
import { createHash } from 'node:crypto';

import { expect, onTestFinished, test, vi } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { type ChosenFile, documentRequests, willPickFiles } from '../../platform/documentPicker.node';
import { addFile } from '../../platform/files.node';
import { merchantApplicationPorts } from './merchantApplicationPorts';
import { pickMerchantInvoice, uploadMerchantInvoice } from './merchantInvoiceFile';
import { pickMerchantMaterial } from './merchantMaterial';

const { signal } = new AbortController();
/**
 * One byte over the limit of 20 × 1024 × 1024 = 20,971,520, and filled with the PDF mark from the
 * start, so its size is the only ground for refusing it.
 */
const TOO_LARGE = Buffer.alloc(20_971_521, '%PDF-');
const pickers = { material: pickMerchantMaterial, invoice: pickMerchantInvoice };

// toThrow looks for the text anywhere in the message, so a row may give just the start of its
// sentence. The row with a reported size of 2 fails because the file holds one byte.
test.each<[keyof typeof pickers, ChosenFile, string]>([
  ['material', { name: 'a.gif', content: 'GIF' }, '请选择原始图片或PDF，不会复制证件到应用缓存'],
  ['material', { name: 'a.png', content: 'x', reported: { uri: 'https://a.cn/a' } }, '请选择原始图片或PDF'],
  ['material', { name: 'a.png', content: '' }, '材料不可读取或超过20MB，请重新选择'],
  ['material', { name: 'a.png', content: 'x', reported: { size: 2 } }, '材料不可读取或超过20MB'],
  ['material', { name: 'a.pdf', content: TOO_LARGE }, '材料不可读取或超过20MB'],
  ['invoice', { name: 'a.png', content: '%PDF-' }, '请选择原始PDF票据，不复制到应用缓存'],
  ['invoice', { name: 'a.pdf', content: '%PDF' }, '请选择20MB以内的真实PDF票据'],
  ['invoice', { name: 'a.pdf', content: TOO_LARGE }, '请选择20MB以内的真实PDF票据'],
])('a wrong %s is refused (%#)', async (picker, file, sentence) => {
  willPickFiles([file]);
  await expect(pickers[picker]()).rejects.toThrow(sentence);
});

/**
 * byteSize 6 is the length of '%PDF-1', so the grant fits the file that is put in the picker.
 */
function granted() {
  const sandbox = connectSandbox();
  const { storage } = sandbox.world;
  const { uploadUrl: url, headers } = storage.grant({
    objectKey: 'a',
    mimeType: 'application/pdf',
    byteSize: 6,
  });
  willPickFiles([{ name: 'a.pdf', content: '%PDF-1' }]);
  return { sandbox, lease: { url, headers }, arrived: () => storage.arrived('a') };
}

test('an invoice arrives as it was picked, and one that was replaced is not sent', async () => {
  const { sandbox, lease, arrived } = granted();
  const picked = (await pickMerchantInvoice())!;
  expect(documentRequests).toEqual([{ types: ['application/pdf'], multiple: false, copyToCache: false }]);
  expect(picked.sha256).toBe(createHash('sha256').update('%PDF-1').digest('hex'));
  // Also six bytes long, so the length still matches and only the digest tells the two files
  // apart.
  const replaced = { ...picked, uri: addFile('b.pdf', '%PDF-2') };
  await expect(uploadMerchantInvoice(replaced, lease, () => true, signal)).rejects.toThrow(
    '票据文件已变化，请重新选择',
  );
  await expect(uploadMerchantInvoice(picked, lease, () => false, signal)).rejects.toThrow('票据上传已取消');
  expect(sandbox.sent('PUT')).toEqual([]);
  await uploadMerchantInvoice(picked, lease, () => true, signal);
  expect(arrived()?.sha256).toBe(picked.sha256);
});

test('an upload that hangs is given up after two minutes', async () => {
  const { sandbox, lease } = granted();
  const picked = (await pickMerchantInvoice())!;
  sandbox.faults.hold('PUT /{...key}');
  // Faked before the upload starts, so that its time limit runs on this clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const failed = vi.fn();
  const upload = uploadMerchantInvoice(picked, lease, () => true, signal).catch(failed);
  await vi.waitFor(() => expect(sandbox.sent('PUT')).toHaveLength(1));
  // Polling in waitFor moves faked timers on a little, so 115 s leaves room before the limit; 115
  // + 5 then reaches the full 120 s.
  await vi.advanceTimersByTimeAsync(115_000);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(5000);
  await upload;
  expect(failed).toHaveBeenCalledOnce();
});

test('a material counts as sent only when the storage took it and its screen is still there', async () => {
  const { sandbox, lease, arrived } = granted();
  const material = (await pickMerchantMaterial())!;
  const send = (isCurrent: () => boolean) =>
    merchantApplicationPorts({ accountId: 'a', communityId: 'c', token: 't', isCurrent }).transfer(
      material,
      lease.url,
      lease.headers,
      signal,
    );
  sandbox.faults.once('PUT /{...key}', { refuse: 403 });
  await expect(send(() => true)).rejects.toThrow('上传结果未确认，请重新核对材料');
  // The screen goes away the moment the file has arrived, so the checks before the request pass
  // and the one after it refuses.
  await expect(send(() => !arrived())).rejects.toThrow('上传结果未确认，请重新核对材料');
  await expect(send(() => true)).resolves.toBeUndefined();
});
