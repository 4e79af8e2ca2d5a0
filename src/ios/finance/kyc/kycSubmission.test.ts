/*
 * Runs the identity application against a sandbox server whose replies get lost, refused or held
 * back, with profiles and files that change meanwhile and with crashes along the way. What the
 * page shows is compared with what the server was sent and what the journal holds, since these
 * must agree on whether a request is open. `prepared` brings a page to the point just before its
 * submission, while the crash tests set up their own state in each life.
 */
import { expect, test, vi } from 'vitest';

import { createSandbox, type Sandbox } from '../../../../sandbox/sandbox';
import { kycContext } from '../../../../sandbox/world/kyc';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { files } from '../../../platform/files';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { entered } from '../../testing/entered';
import { createKycApplication } from './createKycApplication';
import { kycRequestJournal } from './kycRequestJournal';

const SUBMIT = 'POST /me/kyc/submissions';
const LOOK_UP = 'GET /me/kyc/submissions/{requestId}';
const RESOLVE = 'POST /me/kyc/submissions/{requestId}/resolve';
const ON = { protocolEnabled: true, materialUploadsEnabled: true };
const TYPED = { legalName: '周舟', identityReference: '330106199001011234', agreementAccepted: true };
const SCAN = [{ name: '证件.pdf', content: '%PDF-1.7' }];
const SIDES = ['identity_front', 'identity_back'] as const;

/**
 * Without payees the member makes a first application. `preparedChange` leaves them in place and
 * so starts from a verified profile.
 */
function unverified<Server extends Sandbox>(sandbox: Server): Server {
  sandbox.world.payees.length = 0;
  return sandbox;
}

async function prepared(sandbox = unverified(connectSandbox()), more = {}) {
  const scope = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn() };
  const page = await entered(createKycApplication(scope, ON));
  // A verified profile is read-only until a change is requested. For an unverified one the mode is
  // 'application' anyway.
  page.requestChange();
  page.edit({ ...TYPED, ...more });
  for (const kind of SIDES) {
    // The picker's answer has to be set before `choose` asks for it.
    willPickFiles(SCAN);
    await page.choose(kind);
    await page.upload(kind);
  }
  // Comes after the edits, because each edit takes the ready token away.
  await page.check();
  return { ...sandbox, scope, page, journal: kycRequestJournal(scope) };
}

const preparedChange = () =>
  prepared(connectSandbox(), {
    payoutAccount: '6222021234',
    changeReason: '原来的收款账户已经注销了',
    changeConfirmed: true,
  });

test('a change whose reply is lost is found by its id, and holds once it’s approved', async () => {
  const { page, faults, sent, journal, world } = await preparedChange();
  // The server handles the request and only its reply gets lost, so a look-up can find it.
  faults.once(SUBMIT, { lost: 'after' });
  await page.submit();
  expect(page.getSnapshot()).toMatchObject({
    receipt: { state: 'submitted' },
    profile: { changePending: true },
    fields: { legalName: '' },
  });
  // One submission and no resolve: the outcome was learnt by looking it up, and the journal let go
  // of the id.
  expect([sent(SUBMIT).length, sent(RESOLVE).length, await journal.read()]).toEqual([1, 0, null]);
  world.later.decide('kyc review');
  await page.reload();
  expect(page.getSnapshot().profile).toMatchObject({ changePending: false, legalNameMasked: '周**' });
});

// In neither case has the server accepted an application, but the page can't conclude that from a
// lost reply or a conflict, so it has to keep the id.
test.each([
  [{ lost: 'before' }, '原请求结果尚未确认'],
  [{ refuse: 409 }, '平台返回资料冲突'],
] as const)('after %j the request stays open until the member resolves it', async (fault, sentence) => {
  const { page, faults, sent, journal } = await prepared();
  faults.once(SUBMIT, fault);
  await page.submit();
  expect(page.getSnapshot().message).toContain(sentence);
  // A look-up that finds nothing doesn't prove that the request will never arrive. Reloading must
  // therefore neither drop the id nor resolve it unasked.
  await page.reload();
  expect(page.getSnapshot().pendingRequest).toBe(await journal.read());
  expect(sent(RESOLVE)).toEqual([]);

  await page.recover();
  expect(page.getSnapshot()).toMatchObject({ receipt: { state: 'cancelled' }, pendingRequest: null });
  // The count is still one: recovering ends the old request and doesn't send it again.
  expect([sent(SUBMIT).length, await journal.read()]).toEqual([1, null]);
});

test('a submission that hangs can be settled while it runs', async () => {
  const { page, faults, sent } = await prepared();
  const answer = faults.hold(SUBMIT);
  const submitting = page.submit();
  // Makes sure that the submission is under way before `recover` steps in.
  await vi.waitFor(() => expect(sent(SUBMIT)).toHaveLength(1));
  await page.recover();
  // Either receipt state would settle the request, so only the presence of a receipt is asserted.
  const settled = { receipt: expect.any(Object), pendingRequest: null, busy: false };
  expect(page.getSnapshot()).toMatchObject(settled);
  answer();
  await submitting;
  // The late reply must neither replace the receipt nor reopen the request.
  expect(page.getSnapshot()).toMatchObject(settled);
});

test('a request can be settled while the page still looks it up by itself', async () => {
  const { page, faults, sent } = await prepared();
  faults.once(SUBMIT, { lost: 'before' });
  await page.submit();
  faults.hold(LOOK_UP);
  // Counted from here, since the submission may already have looked the request up.
  const before = sent(LOOK_UP).length;
  // Not awaited, because its look-up is held and this test never lets it go.
  void page.reload();
  await vi.waitFor(() => expect(sent(LOOK_UP)).toHaveLength(before + 1));
  await page.recover();
  expect(page.getSnapshot()).toMatchObject({ receipt: { state: 'cancelled' }, pendingRequest: null });
});

test.each(['check', 'submit'] as const)(
  'a profile that changed before the %s keeps the input, not the consent',
  async (step) => {
    const { page, world, sent, journal } = await preparedChange();
    // Changes the profile on the server only, so the page goes on with the token of the older
    // version.
    for (const payee of world.payees) payee.payoutAccountMasked = '****9999';
    await page[step]();
    expect(page.getSnapshot()).toMatchObject({
      message: expect.stringContaining('实名状态或资料版本已变化'),
      fields: { legalName: '周舟', agreementAccepted: false, changeConfirmed: false },
      readyToken: null,
    });
    // Nothing was sent and no id is left behind, so the member can go on without having to recover
    // a request.
    expect([sent(SUBMIT), await journal.read()]).toEqual([[], null]);
  },
);

test('a scan that was changed since it was picked is never uploaded', async () => {
  // This side has been uploaded once already. That it's undefined at the end shows that the old
  // upload doesn't stand in for the new choice.
  const { page, sent } = await prepared();
  willPickFiles(SCAN);
  await page.choose('identity_front');
  const before = sent('POST').length;
  // The text still begins with `%PDF-`, so the signature fits. The size gives it away: 16 bytes
  // instead of 8.
  await files.writeText(page.getSnapshot().selected.identity_front!.uri, '%PDF-1.7 changed');
  await page.upload('identity_front');
  expect(page.getSnapshot()).toMatchObject({ failed: true, uploads: { identity_front: undefined } });
  expect(sent('POST')).toHaveLength(before);
});

test('a damaged journal stops the submission and stays as it is', async () => {
  const { page, sent, journal } = await prepared();
  // This isn't a valid id, so loading the journal throws before a new id can be written over it.
  await securePaymentStorage.write(journal.key, 'no id');
  await page.submit();
  expect(page.getSnapshot()).toMatchObject({ storageReady: false, failed: true });
  expect([sent(SUBMIT), await securePaymentStorage.read(journal.key)]).toEqual([[], 'no id']);
});

const scopeOf = ({ account, token }: Life) => ({ accountId: account.id, token });
/**
 * Loaded inside the life and not at the top of the file, so that a restart can begin with modules
 * that hold nothing from before the crash.
 */
const openInLife = async (life: Life) =>
  entered((await import('./createKycApplication')).createKycApplication(scopeOf(life), ON));

test('a material’s upload survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox: () => unverified(createSandbox()),
    async write(life) {
      const page = await openInLife(life);
      page.edit(TYPED);
      (await import('../../../platform/documentPicker.node')).willPickFiles(SCAN);
      await page.choose('identity_front');
      await page.upload('identity_front');
    },
    // A doubt that is still stored means 'pending': the material may have reached the server, and
    // the phone alone can't tell.
    async restart(life) {
      const kept = await (await import('./kycMetadataStore')).kycMetadataStore(scopeOf(life)).read();
      if (!kept) return 'nothing';
      return kept.materialUncertain.length > 0 ? 'pending' : 'done';
    },
    effects: ({ world }) => world.kyc.materials.size,
  }),
);

test('a submission survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox() {
      // The materials are put straight into the sandbox, so the crashes fall into the submission
      // and not into the uploads.
      const sandbox = unverified(createSandbox());
      const { kyc, storage, accounts } = sandbox.world;
      for (const kind of SIDES) {
        const objectKey = `kyc/${accounts.lin.id}/${kind}/scan.pdf`;
        kyc.materials.set(kind, objectKey);
        storage.keep({ objectKey, mimeType: 'application/pdf' }, Buffer.from('%PDF-'));
      }
      return sandbox;
    },
    async write(life) {
      const { submitKycApplication } = await import('./kycSubmission');
      // The sandbox files its materials under their kind here, so the kinds themselves serve as
      // references. `prepareKycBody`, which would ask for the `kdoc1.` form, isn't called.
      const references = { identityFrontReference: SIDES[0], identityBackReference: SIDES[1] };
      const body = { ...TYPED, ...references, type: 'personal', identityOnly: true } as const;
      // Taken from the server's present state, so the submission isn't turned away for an outdated
      // profile.
      const { profileToken } = kycContext(life.sandbox.world, life.account.id);
      const submission = { body, profileToken, agreementAccepted: true };
      await submitKycApplication(scopeOf(life), submission, new AbortController().signal, () => true, true);
    },
    async restart(life) {
      // Opening the page is enough, as it looks up an open request by itself. A receipt means that
      // the outcome is known; an id without one is still open.
      const { pendingRequest, receipt } = (await openInLife(life)).getSnapshot();
      if (receipt) return 'done';
      return pendingRequest ? 'pending' : 'nothing';
    },
    effects: ({ sent }) => sent(SUBMIT).length,
  }),
);
