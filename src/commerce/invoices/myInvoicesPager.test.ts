import { expect, test } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { openAfterSalesReadClient } from '../orders/openOrderClients';
import { createAndroidMyInvoicesPager } from './createAndroidMyInvoicesPager';
import { invoiceScene } from '../testing/invoiceScene';

const PAGES = 'GET /invoices/me/page';

async function start() {
  const sandbox = connectSandbox();
  const { session } = invoiceScene(sandbox, await sandbox.signIn());
  const { invoicePage } = openAfterSalesReadClient(session);
  const server = { beforeRead: () => {} };
  const pager = createAndroidMyInvoicesPager({
    isCurrent: () => true,
    page: (...asked) => (server.beforeRead(), invoicePage(...asked)),
  });
  await pager.refresh();
  const addInvoice = () =>
    sandbox.world.invoices.add({
      applicantUserId: session.accountId,
      issuerName: '甲',
      itemName: '新的',
      purchaserName: '乙',
      amountMinor: 1,
    });
  return {
    sandbox,
    pager,
    server,
    addInvoice,
    pagesRead: () => sandbox.sent(PAGES).map(({ query }) => Number(new URLSearchParams(query).get('page'))),
  };
}

test('a list that has changed under the next page is read again as a whole', async () => {
  const { pager, addInvoice, pagesRead } = await start();
  const { id } = addInvoice();
  await pager.loadMore();
  const { items, ...counts } = pager.getSnapshot();
  expect(counts).toEqual({ page: 2, pageCount: 2, total: 14, status: 'ready', error: '' });
  expect([items.length, items[0]?.id]).toEqual([14, id]);
  await pager.loadMore();
  await pager.refresh();
  expect(pagesRead()).toEqual([1, 2, 1, 2, 1, 2]);
});

test('a list that keeps changing fails after two attempts and keeps its records; a refusal takes them', async () => {
  const { sandbox, pager, server, addInvoice, pagesRead } = await start();
  const { items } = pager.getSnapshot();
  server.beforeRead = addInvoice;
  await pager.loadMore();
  expect(pager.getSnapshot()).toMatchObject({
    items,
    error: '发票暂时无法核对，已保留此前记录，请重新加载。',
  });
  expect(pagesRead()).toEqual([1, 2, 1, 2, 1, 2]);
  sandbox.faults.once(PAGES, { refuse: 403 });
  await pager.refresh();
  expect(pager.getSnapshot()).toMatchObject({ items: [], page: 0, error: '当前账号无权查看这些发票。' });
});

test('a suspended pager drops what was under way and reads nothing until it is resumed', async () => {
  const { pager } = await start();
  const loading = pager.loadMore();
  pager.suspend();
  await Promise.all([loading, pager.refresh()]);
  expect(pager.getSnapshot()).toMatchObject({ status: 'suspended', page: 1 });
  await pager.resume();
  expect(pager.getSnapshot().status).toBe('ready');
});
