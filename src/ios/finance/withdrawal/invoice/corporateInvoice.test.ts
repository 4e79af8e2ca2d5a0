/*
 * Tests the invoice path from typed fields to a submitted application, against a sandbox server
 * whose state can be inspected. The helpers reduce the sandbox to one withdrawal that waits for
 * its invoice, build the subject for it and open a preparation with fields typed and a PDF picked.
 * On top of these, the tests check refused fields, the stages left behind by an upload that didn't
 * finish, and a run that is crashed and restarted. They count the requests sent as well as the
 * final state, because a repeated upload or submission is what the stages must prevent.
 */
import { expect, test } from 'vitest';

import { createSandbox, type Sandbox } from '../../../../../sandbox/sandbox';
import { corporateWithdrawalView } from '../../../../../sandbox/world/corporateWithdrawals';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { connectSandbox } from '../../../../core/testing/sandbox';
import { unguardedRequest } from '../../../../core/testing/unguardedRequest';
import { willPickFiles } from '../../../../platform/documentPicker.node';
import { entered } from '../../../testing/entered';
import { createInvoicePreparation } from './createInvoicePreparation';
import { initialInvoiceFields, invoiceInput } from './invoiceFields';

/**
 * The buyer's tax identity and the amount are missing because they come from the withdrawal, and
 * an empty invoice code is valid.
 */
const TYPED = { number: '26332000000000418899', sellerTaxIdentity: '91330106MA2SHANYE8' };
/**
 * The upper-case ending exercises the case-insensitive name check in `inspectInvoiceFile`.
 */
const PDF = [{ name: '发票.PDF', content: '%PDF-1.7' }];

/** Gives `lin` one withdrawal that waits for its invoice. */
function awaitingInvoice<Server extends Sandbox>(sandbox: Server): Server {
  const { corporateWithdrawals: all, accounts } = sandbox.world;
  const waiting = all.find(({ state }) => state === 'awaiting_invoice')!;
  // `splice` changes the world's own array in place, so that the server sees the change and index
  // 0 is the one withdrawal that the tests read.
  all.splice(0, all.length, { ...waiting, userId: accounts.lin.id });
  return sandbox;
}

function subjectOf({ world }: Sandbox, scope: FinancialSession) {
  const row = corporateWithdrawalView(world.corporateWithdrawals[0]!);
  const { id: withdrawalId, amountMinor, createdAt: requestedAt } = row;
  return {
    scope,
    row,
    enabled: true,
    pending: { idempotencyKey: 'a-first-key', amountMinor, withdrawalId, requestedAt },
  };
}

/**
 * `reopen` builds a new preparation over the same sandbox and session, so it knows what was stored
 * on the device but nothing that was only in memory.
 */
async function openWithPdf(request?: FinancialSession['request']) {
  const sandbox = awaitingInvoice(connectSandbox());
  const scope = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn(), request };
  const reopen = () => entered(createInvoicePreparation(subjectOf(sandbox, scope)));
  const page = await reopen();
  page.type(TYPED);
  willPickFiles(PDF);
  await page.pick();
  return { ...sandbox, page, reopen };
}

// Each row breaks one rule: 11 digits fall between the allowed code lengths of 10 and 12, 7 digits
// are one short for a number, and 100.01 yuan is 10_001 against the withdrawal's 10_000. The last
// buyer is well formed but isn't the withdrawal's.
test.each([
  [{ code: '12345678901' }, '有效发票号码'],
  [{ number: '1234567' }, '有效发票号码'],
  [{ sellerTaxIdentity: TYPED.sellerTaxIdentity.toLowerCase() }, '18位企业税号'],
  [{ amount: '100.01' }, '与原提现单不一致'],
  [{ buyerTaxIdentity: TYPED.sellerTaxIdentity }, '与原提现单不一致'],
])('an invoice with %j is refused', (wrong, sentence) => {
  const withdrawal = { id: '', amountMinor: 10_000, platformInvoiceTitle: { taxIdentity: 'A'.repeat(18) } };
  const fields = { ...initialInvoiceFields(withdrawal), ...TYPED, ...wrong };
  expect(() => invoiceInput(fields, withdrawal)).toThrow(sentence);
});

test('whoever picks another PDF confirms it anew; wrong fields begin no upload, and this build refuses the upload of right ones unsent', async () => {
  const { page, sent } = await openWithPdf();
  page.toggle();
  willPickFiles(PDF);
  await page.pick();
  expect(page.getSnapshot().confirmed).toBe(false);
  // The invalid number makes `invoiceInput` throw before the first stage is written, so no upload
  // record appears.
  page.type({ number: '1' });
  await page.upload();
  expect(page.getSnapshot().form.upload).toBeNull();
  page.type(TYPED);
  await page.upload();
  // The record is written before the grant is requested. It therefore stays, without a document
  // id, although no POST went out.
  expect(page.getSnapshot()).toMatchObject({
    saved: { upload: { stage: 'initializing', documentId: null } },
    message: '票据处理结果尚未确认，请查询原申请，不要重复上传或提交',
  });
  expect(sent('POST')).toEqual([]);
});

test.each([
  ['after', 'pending_review'],
  ['before', 'awaiting_invoice'],
] as const)(
  'a PDF lost %s it arrived leaves the withdrawal %s, once it’s asked about',
  async (lost, state) => {
    const { page, reopen, faults, sent, world } = await openWithPdf(unguardedRequest);
    faults.once('PUT /{...key}', { lost });
    await page.upload();
    // The second call must do nothing, because the form already carries an upload record; the
    // single PUT counted at the end depends on it.
    await page.upload();

    const again = await reopen();
    // The record was left at 'initializing' with a document id. If the PDF arrived, this moves it
    // to 'transferred' and the submission goes through; if not, the stage stays and `submit`
    // returns without a request.
    await again.verify();
    again.toggle();
    await again.submit();
    expect(world.corporateWithdrawals[0]?.state).toBe(state);
    expect(sent('PUT')).toHaveLength(1);
  },
);

async function openInLife({ sandbox, account, token }: Life) {
  const { unguardedRequest: request } = await import('../../../../core/testing/unguardedRequest');
  const code = await import('./createInvoicePreparation');
  return entered(
    code.createInvoicePreparation(subjectOf(sandbox, { accountId: account.id, token, request })),
  );
}

test('an invoice survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox: () => awaitingInvoice(createSandbox()),
    async write(life) {
      const page = await openInLife(life);
      page.type(TYPED);
      (await import('../../../../platform/documentPicker.node')).willPickFiles(PDF);
      await page.pick();
      await page.upload();
      page.toggle();
      await page.submit();
    },
    // The server's state is asked first, since a submission may have arrived although the device
    // never learned of it. Otherwise an upload record means unfinished work.
    async restart(life) {
      const { withdrawal, form } = (await openInLife(life)).getSnapshot();
      if (withdrawal?.state === 'pending_review') return 'done';
      return form.upload ? 'pending' : 'nothing';
    },
    // One grant and one submission give 1, one grant without a submission gives 0, and two grants
    // give 2 whatever was submitted.
    effects({ world, sent }) {
      const submissions = sent('POST /me/corporate-withdrawals/{id}/invoice').length;
      const grants = world.corporateWithdrawals[0]?.uploads.size ?? 0;
      // A second grant counts as a second effect.
      return grants > 1 ? grants : submissions;
    },
  }),
);
