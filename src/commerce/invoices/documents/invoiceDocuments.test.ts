import { expect, test, vi } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { apiRequest } from '../../../core/api';
import { serverNow } from '../../../core/serverClock';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { links, openedUrls } from '../../../platform/links.node';
import { savedFiles, willSave } from '../../../platform/saveDialog.node';
import { createAndroidAfterSalesReadClient } from '../../afterSales/createAndroidAfterSalesReadClient';
import { androidInvoiceNativePort, type InvoiceSavePort } from '../../documents/androidInvoiceNativePort';
import { invoiceScene } from '../../testing/invoiceScene';
import { createAndroidInvoiceDocumentClient } from './createAndroidInvoiceDocumentClient';
import type { InvoiceDocumentTarget } from './invoiceDocumentTarget';
import { readInvoiceGrant } from './invoiceGrant';

const GRANT = 'GET /invoices/documents/invoices/{id}/download';
const NO_ACCESS = '电子票据暂时无法打开，请刷新记录后重试。';
const CHANGED = '票据资料或查看权限已变化，请刷新记录再试。';
const { signal } = new AbortController();

async function start({ paged = true, port = {} }: { paged?: boolean; port?: Partial<InvoiceSavePort> } = {}) {
  const sandbox = connectSandbox();
  const { session, orderId } = invoiceScene(sandbox, await sandbox.signIn(), '初秋溯溪一日');
  const context = { ...session, request: apiRequest };
  const clock = { ahead: 0 };
  const client = createAndroidInvoiceDocumentClient({
    ...context,
    history: createAndroidAfterSalesReadClient({
      ...context,
      sessionId: 's',
      invoicePaginationEnabled: paged,
    }),
    providerDownloadEnabled: true,
    openExternal: links.open,
    nativePort: { ...androidInvoiceNativePort()!, ...port },
    now: () => serverNow() + clock.ahead,
  });
  const invoice = sandbox.world.invoices.ofOrder(orderId)!;
  const target: InvoiceDocumentTarget = {
    kind: 'invoice',
    invoiceId: invoice.id,
    targetId: invoice.id,
    orderId,
    ...(paged && { sourcePage: 1 }),
  };
  const save = (format: 'pdf' | 'ofd' = 'pdf', mode?: 'provider') => {
    willSave('save', { leavesApp: true });
    return client.native!.save(target, format, false, signal, mode);
  };
  return { sandbox, client, invoice, target, save, clock, token: session.token };
}

test.each<[string, Partial<InvoiceDocumentTarget>, Fault | null, string]>([
  ['another order', { orderId: null }, null, CHANGED],
  ['a page that is gone', { sourcePage: 3 }, null, '发票所在页已变化，请刷新原列表再试。'],
  ['no page, though the list has pages', { sourcePage: undefined }, null, NO_ACCESS],
  ['an unknown adjustment', { kind: 'adjustment' }, null, CHANGED],
  [
    'an expired grant',
    {},
    { change: 'expiresAt', to: '2020-01-01T00:00:00Z' },
    '本次票据链接已失效，请重新点击查看。',
  ],
  ['an address for what is not ready', {}, { change: 'available', to: false }, NO_ACCESS],
  ['a local address', {}, { change: 'downloadUrl', to: 'https://192.168.1.1/a.pdf' }, NO_ACCESS],
])('nothing opens for %s', async (_, changes, fault, sentence) => {
  const { sandbox, client, target } = await start();
  if (fault) sandbox.faults.once(GRANT, fault);
  await expect(client.open({ ...target, ...changes }, signal)).rejects.toThrow(sentence);
  expect(openedUrls).toEqual([]);
});

test('the list without pages opens an adjustment, one delivery at a time', async () => {
  const { sandbox, client, target } = await start({ paged: false });
  const { id } = sandbox.world.invoices.adjustments.find(({ invoiceId }) => invoiceId === target.invoiceId)!;
  const first = client.open({ ...target, kind: 'adjustment', targetId: id }, signal);
  await expect(client.open(target, signal)).rejects.toThrow(NO_ACCESS);
  expect(await first).toEqual({ status: 'opened' });
  expect(openedUrls).toEqual([expect.stringContaining(`${id}.pdf`)]);
});

test("a saved file has the server's bytes, in either format", async () => {
  const { sandbox, invoice, save } = await start();
  expect([await save(), await save('ofd', 'provider')]).toEqual(['saved', 'saved']);
  const kept = ['pdf', 'ofd'].map((kind) =>
    sandbox.world.storage.arrived(`tax-invoices/drawn/${invoice.id}.${kind}`)!,
  );
  expect(savedFiles.map(({ bytes }) => bytes)).toEqual(
    await Promise.all(kept.map(async (file) => Buffer.from(await file.read()))),
  );
  expect(invoice.providerDownloads).toBe(1);
});

test.each(['the invoice is taken away', 'a minute passes', 'the provider is switched off'])(
  'nothing is saved when %s after the download',
  async (event) => {
    const stage = vi.fn(async () => {
      if (event === 'a minute passes') clock.ahead = 60_000;
      else if (event === 'the invoice is taken away') invoice.applicantUserId = 'another';
      else client.providerDownloadEnabled = false;
    });
    const commit = vi.fn();
    const { client, invoice, save, clock } = await start({ port: { stage, commit } });
    await expect(save('pdf', 'provider')).rejects.toThrow(
      event === 'the invoice is taken away' ? CHANGED : NO_ACCESS,
    );
    expect(stage).toHaveBeenCalledOnce();
    expect(commit).not.toHaveBeenCalled();
  },
);

test('a grant without expiry opens but does not save', async () => {
  const { sandbox, client, target, save } = await start();
  for (let times = 0; times < 2; times++) sandbox.faults.once(GRANT, { change: 'expiresAt', to: null });
  await expect(save()).rejects.toMatchObject({ reason: 'short_lived_grant_required' });
  expect(await client.open(target, signal)).toEqual({ status: 'opened' });
});

test('a cleanup that fails outweighs the save', async () => {
  const cancel = vi.fn(() => Promise.reject(new Error()));
  const { save } = await start({ port: { cancel } });
  await expect(save()).rejects.toThrow('原票清理未确认，请检查所选保存位置');
  expect(cancel).toHaveBeenCalledWith(expect.any(String), true);
});

const stored = { available: true, downloadUrl: 'https://a.cn/a', expiresAt: '2030-01-01' };
const none = { downloadUrl: null, expiresAt: null };
testReader(
  'a stored grant',
  (reply) => readInvoiceGrant(reply, 'stored'),
  stored,
  { ...none, available: true },
  { ...none, available: false },
);
const provided = { pdfUrl: 'https://a.cn/a', ofdUrl: null, expiresAt: '2030-01-01' };
testReader("a provider's grant", (reply) => readInvoiceGrant(reply, 'provider'), provided, {
  ...provided,
  pdfUrl: null,
});
