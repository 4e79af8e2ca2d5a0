import { expect, test, vi } from 'vitest';

import { pdfOf } from '../../../sandbox/documents/pdf';
import { zipOf } from '../../../sandbox/documents/zip';
import { uuid } from '../../core/ids';
import { setAppState } from '../../platform/appLifecycle.node';
import { files } from '../../platform/files';
import { installNativeModule } from '../../platform/nativeModules.web';
import type { Http } from '../../platform/ports';
import { savedFiles, willSave } from '../../platform/saveDialog.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { androidInvoiceNativePort } from './androidInvoiceNativePort';
import { invoicePreviewPort } from './invoicePreviewPort';
import { readInvoiceFileBytes } from './readInvoiceFileBytes';
import { maximumInvoiceBytes, validateInvoiceBytes } from './validateInvoiceBytes';

const URL = 'https://files.example.com/a.pdf';
const PDF = pdfOf([['发票', '第一页'], ['清单']]);
const { signal } = new AbortController();

function answering(chunk: Uint8Array, headers: Record<string, string> = {}, changes = {}): Http {
  const body = new ReadableStream({ start: (stream) => (stream.enqueue(chunk), stream.close()) });
  const response = new Response(body, { headers: { 'content-type': 'Application/PDF; x=1', ...headers } });
  for (const [name, value] of Object.entries({ url: URL, ...changes })) {
    Object.defineProperty(response, name, { value });
  }
  return { fetch: async () => response };
}

test('the largest download passes, under any spelling of its address, and its chunks are wiped', async () => {
  const chunk = Buffer.alloc(maximumInvoiceBytes, PDF);
  const bytes = await readInvoiceFileBytes(
    answering(chunk),
    'https://FILES.example.com:443/a.pdf',
    'pdf',
    signal,
  );
  expect(Buffer.alloc(maximumInvoiceBytes, PDF).equals(bytes)).toBe(true);
  expect(chunk.equals(Buffer.alloc(maximumInvoiceBytes))).toBe(true);
});

test.each<[string, string, () => Http]>([
  ['refused', '原票下载未完成', () => answering(Buffer.from(PDF), {}, { status: 403 })],
  ['redirected', '原票下载未完成', () => answering(Buffer.from(PDF), {}, { url: `${URL}?b` })],
  ['a web page', '原票文件类型不匹配', () => answering(Buffer.from(PDF), { 'content-type': 'text/html' })],
  [
    'announced too large',
    '原票文件大小超限',
    () => answering(Buffer.from(PDF), { 'content-length': '20971521' }),
  ],
  ['too large', '原票文件大小超限', () => answering(Buffer.alloc(maximumInvoiceBytes + 1, PDF))],
  ['cut short', '原票文件不完整', () => answering(Buffer.alloc(99, PDF), { 'content-length': '100' })],
  ['too short', '原票文件大小无效', () => answering(Buffer.from('%PDF'))],
  ['no PDF', '原票不是PDF文件', () => answering(Buffer.from('<html>'))],
])('a download that is %s: %s', (_, sentence, client) =>
  expect(readInvoiceFileBytes(client(), URL, 'pdf', signal)).rejects.toThrow(sentence),
);

const ofd = (more: Record<string, string> = {}) => zipOf({ 'OFD.xml': '<OFD/>', ...more });
function ofdWith(offset: number, value: number): Buffer {
  const archive = ofd();
  archive.writeUInt32LE(value, archive.indexOf('PK\x01\x02') + offset);
  return archive;
}
const entries = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, at) => [`f${at}`, 'x']));

test('an OFD archive may have 512 entries', () => {
  expect(() => validateInvoiceBytes(ofd(entries(511)), 'ofd')).not.toThrow();
  expect(() => validateInvoiceBytes(ofd(entries(512)), 'ofd')).toThrow('OFD文件目录无效');
});

test.each([
  ['a PDF', '原票不是完整OFD文件', PDF],
  ['a byte behind its end', '原票不是完整OFD文件', Buffer.concat([ofd(), Buffer.of(0)])],
  ['a name that climbs out', 'OFD文件目录无效', ofd({ 'a/../b': 'x' })],
  ['a backslash', 'OFD文件目录无效', ofd({ 'a\\b': 'x' })],
  ['an encrypted entry', 'OFD文件目录无效', ofdWith(8, 1)],
  ['a bomb', 'OFD文件解压大小超限', ofdWith(24, 64 * 1024 * 1024 + 1)],
  ['an empty main document', 'OFD主文档缺失', ofd({ 'OFD.xml': '' })],
  ['the main document in a folder', 'OFD主文档缺失', zipOf({ 'a/OFD.xml': 'x' })],
])('an OFD file with %s: %s', (_, sentence, bytes) => {
  expect(() => validateInvoiceBytes(bytes, 'ofd')).toThrow(sentence);
});

test('a preview draws each page until it is closed or expires', async () => {
  const preview = invoicePreviewPort()!;
  expect(await preview.open('a', PDF, Date.now() + 60_000)).toBe(2);
  const [first, second] = [await preview.page('a', 0), await preview.page('a', 1)];
  expect(second).toEqual({
    page: 1,
    width: 1536,
    height: 1025,
    image: expect.stringMatching(/^iVBORw0KGgo/),
  });
  expect({ ...Object(first), page: 1 }).not.toEqual(second);
  await expect(preview.page('a', 2)).rejects.toThrow();
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await expect(preview.page('a', 0)).rejects.toThrow('expired');
  now.mockRestore();
  await preview.close('a');
  await expect(preview.page('a', 0)).rejects.toThrow('closed');
  await expect(preview.open('b', PDF, Date.now())).rejects.toThrow('材料预览授权已失效');
  await expect(preview.open('c', Buffer.from('%PDF-1.4 and no more'), Date.now() + 60_000)).rejects.toThrow();
});

test('a native module that lacks a call gives no port, and one that answers oddly confirms nothing', async () => {
  const odd = async () => 'yes';
  installNativeModule('ZtvCoursePdfPreview', { open: odd, page: odd });
  installNativeModule('ZtvDataExport', { selectInvoice: odd, stageInvoice: odd, commitInvoice: odd });
  expect([invoicePreviewPort(), androidInvoiceNativePort()]).toEqual([undefined, undefined]);
  installNativeModule('ZtvDataExport', {
    selectInvoice: odd,
    stageInvoice: odd,
    commitInvoice: odd,
    cancelInvoice: odd,
  });
  const port = androidInvoiceNativePort()!;
  await expect(port.select('a', uuid(), 'pdf')).rejects.toThrow('保存位置尚未确认');
  await expect(port.stage('a', 'h', 'pdf', PDF)).rejects.toThrow('原票写入尚未确认');
  await expect(port.commit('a', 'h', false)).rejects.toThrow('原票保存结果尚未确认');
  await expect(port.cancel('a')).rejects.toThrow('原票清理未确认');
});

async function staged() {
  const port = androidInvoiceNativePort()!;
  const id = port.operationId();
  willSave('save');
  const handle = (await port.select(id, uuid(), 'pdf'))!;
  await port.stage(id, handle, 'pdf', PDF);
  return { commit: (view: boolean) => port.commit(id, handle, view), cancel: () => port.cancel(id) };
}

test('only a commit writes, and the copy for a viewer goes with the save', async () => {
  const cancelled = await staged();
  await cancelled.cancel();
  await expect(cancelled.commit(false)).rejects.toThrow();
  expect(savedFiles).toHaveLength(0);

  const viewed = await staged();
  willShare('unknown', { leavesApp: true });
  expect(await viewed.commit(true)).toBe('saved_viewer_requested');
  await viewed.cancel();
  expect(savedFiles).toMatchObject([{ mimeType: 'application/pdf', bytes: PDF }]);
  expect(sharedContents).toMatchObject([{ fileText: PDF.toString() }]);
  expect((await files.list(files.cacheDirectory()!)).filter((name) => name.includes('invoice'))).toEqual([]);

  willShare(new Error('No app takes this.'));
  expect(await (await staged()).commit(true)).toBe('saved_no_viewer');
});

test('a save waits for the app to come back, unless it is cancelled', async () => {
  const { foreground } = androidInvoiceNativePort()!;
  setAppState('background');
  const leaving = new AbortController();
  const [left, waiting] = [foreground(leaving.signal), foreground(signal)];
  leaving.abort();
  await expect(left).rejects.toThrow('请返回前台后重新保存');
  setAppState('active');
  await expect(waiting).resolves.toBeUndefined();
  await expect(foreground(leaving.signal)).rejects.toThrow('保存已取消');
});
