import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../../../sandbox/sandbox';
import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { connectSandbox } from '../../../../core/testing/sandbox';
import { untouchedInvoice } from '../../../../merchant/testing/connectFinance';
import { files } from '../../../../platform/files';
import { addFile } from '../../../../platform/files.node';
import type { MerchantInvoiceDraft } from './manualDraft';

const INVOICE = '/invoices/communities/{id}/invoices/{invoiceId}';
const REVIEW = `POST ${INVOICE}/manual-review`;
const REGISTER = `POST ${INVOICE}/document/init`;
const ISSUE = `POST ${INVOICE}/issue`;
const LOOKUP = `GET ${INVOICE}/manual-operations/{stage}/{key}`;
const { signal } = new AbortController();
const always = () => true;
const invoiceId = untouchedInvoice(createSandbox().world).id;

/** What the panel does, with the code of this life and past the request guard. */
async function desk({ sandbox: { world }, account, token }: Life, enabled = true) {
  const operations = await import('./manualOperations');
  const { inspectMerchantInvoiceFile } = await import('./invoiceFile');
  const { blankDraft } = await import('./manualDraft');
  const { invoiceFingerprint, loadMerchantInvoices } = await import('../merchantInvoices');
  const { unguardedRequest: request } = await import('../../../../core/testing/unguardedRequest');
  const scope = { token, accountId: account.id, communityId: world.communities.reading.id, request };
  const merchantId = world.merchants.of(scope.communityId)!.id;
  const store = (await import('./merchantInvoiceDraftStore')).merchantInvoiceDraftStore(
    scope,
    merchantId,
    invoiceId,
  );
  const persist = (next: MerchantInvoiceDraft) => store.write(next);

  async function draft(): Promise<MerchantInvoiceDraft> {
    const stored = await store.read();
    const typed = { reason: '已核对抬头', number: '24330001', issuedOn: '2026-03-01' };
    if (stored) return { ...stored, ...typed };
    const invoices = await loadMerchantInvoices(scope, merchantId, signal, always);
    return {
      ...blankDraft(merchantId, invoiceId, invoiceFingerprint(invoices.find(({ id }) => id === invoiceId)!)),
      ...typed,
    };
  }

  return {
    store,
    draft,
    review: async () =>
      operations.reviewMerchantInvoice(scope, await draft(), signal, enabled, always, persist),
    async upload(content = '%PDF-1.7 invoice', uri = addFile('发票.pdf', content)) {
      const file = await inspectMerchantInvoiceFile({ name: '发票.pdf', uri });
      return operations.uploadMerchantInvoice(
        scope,
        await draft(),
        file,
        signal,
        enabled,
        always,
        persist,
        () => {},
      );
    },
    issue: async (change = {}) =>
      operations.issueMerchantInvoice(
        scope,
        { ...(await draft()), ...change },
        signal,
        enabled,
        always,
        persist,
      ),
    lookUp: async () =>
      persist(await operations.recoverMerchantInvoice(scope, await draft(), signal, always)),
  };
}

async function open(enabled?: boolean) {
  const sandbox = connectSandbox();
  const life = { sandbox, account: sandbox.world.accounts.lin, token: await sandbox.signIn() };
  return { ...sandbox, ...(await desk(life, enabled)), invoice: sandbox.world.invoices.byId(invoiceId)! };
}

test('switched off, no stage records or sends anything', async () => {
  const { review, upload, issue, store } = await open(false);
  for (const stage of [review, upload, issue]) await expect(stage()).rejects.toThrow(/^本版/);
  expect(await store.read()).toBeNull();
});

test('an invoice is reviewed, uploaded and delivered, and no grant is stored', async () => {
  const { review, upload, issue, store } = await open();
  expect((await review()).stage).toBe('reviewed');
  expect((await upload()).document?.reference).toMatch(/^idoc1\./);
  expect(await store.read()).toMatchObject({ stage: 'uploaded', pending: true, document: null });
  expect(await issue()).toMatchObject({ status: 'issued', invoiceNo: '24330001' });
  expect(await store.read()).toMatchObject({ stage: 'confirmed', pending: false });
});

test('a review that only its lookup proves still lets the PDF follow', async () => {
  const { review, lookUp, upload, faults } = await open();
  faults.once(REVIEW, { lost: 'after' });
  await expect(review()).rejects.toThrow();
  await lookUp();
  expect((await upload()).stage).toBe('uploaded');
});

test('a draft for an invoice that has changed, or an old pending one, registers nothing', async () => {
  const { draft, store, upload, invoice, sent } = await open();
  const prepared = await draft();
  await store.write({ ...prepared, pending: true });
  await expect(upload()).rejects.toThrow('旧办理记录缺少原请求编号');
  await store.write(prepared);
  invoice.version += 1;
  await expect(upload()).rejects.toThrow('原票据已变化');
  expect(sent(REGISTER)).toEqual([]);
});

test('an unsettled request goes again under its own key, with its own content only', async () => {
  const { upload, issue, faults, sent } = await open();
  faults.once(REGISTER, { lost: 'after' });
  await expect(upload()).rejects.toThrow();
  await expect(upload('%PDF-1.7 another')).rejects.toThrow('原请求内容已固定');
  await upload();
  faults.once(ISSUE, { lost: 'before' });
  await expect(issue()).rejects.toThrow();
  await expect(issue({ number: '9' })).rejects.toThrow('原请求内容已固定');
  await issue();
  await issue();
  for (const route of [REGISTER, ISSUE]) {
    const [first, ...others] = sent(route).map(({ key }) => key);
    expect(others).toEqual([first]);
  }
});

test('a PDF that changes while it is registered is never sent', async () => {
  const { upload, faults, sent } = await open();
  const uri = addFile('发票.pdf', '%PDF-1.7 invoice');
  const register = faults.hold(REGISTER);
  const uploading = upload(undefined, uri);
  await vi.waitFor(() => expect(sent(REGISTER)).toHaveLength(1));
  await files.writeText(uri, '%PDF-1.7 another');
  register();
  await expect(uploading).rejects.toThrow('原文件、票据或短期授权已变化');
  expect(sent('PUT')).toEqual([]);
});

test('delivery renews an expired grant, and a rejection frees the stage for a new key', async () => {
  const { upload, issue, invoice, store, faults, sent } = await open();
  await upload();
  faults.once(LOOKUP, { change: 'result.upload.expiresAt', to: '2001-01-01T00:00:00Z' });
  invoice.version += 1;
  await expect(issue()).rejects.toThrow('原请求已明确拒绝');
  expect(sent(REGISTER)).toHaveLength(2);
  expect(await store.read()).toMatchObject({ stage: 'rejected', pending: false });
  invoice.version -= 1;
  await issue();
  expect(new Set(sent(ISSUE).map(({ key }) => key)).size).toBe(2);
});

test('an invoice issued by hand survives a crash anywhere', { timeout: 240_000 }, () =>
  surviveCrashes({
    async write(life) {
      const { store, review, upload, issue } = await desk(life);
      const stored = await store.read();
      if (!stored || stored.stage === 'reviewing') await review();
      if (!stored?.upload) await upload();
      await issue();
    },
    async restart(life) {
      const { store, lookUp } = await desk(life);
      if (!(await store.read())) return 'nothing';
      await lookUp().catch(() => {});
      return (await store.read())?.stage === 'confirmed' ? 'done' : 'pending';
    },
    effects({ world }) {
      const stages = [...world.manualReceipts.values()].map(({ identity }) => identity.stage);
      // A second key for any stage counts as a second effect.
      return new Set(stages).size < stages.length ? 2 : Number(stages.includes('issue'));
    },
  }),
);
