/*
 * Tests the onboarding steps that write: saving the subject, keeping the draft and its journal,
 * and uploading a material. Most run against a sandbox server whose faults are set per route, then
 * compare the stage left on the phone with the requests that went out. The last two replay a whole
 * write with crashes in it and compare what a restart reads with what the server holds.
 * Throughout, an outcome that isn't known must stay open, and one that is known must not be called
 * open.
 */
import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { setAppState } from '../../../platform/appLifecycle.node';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { entered } from '../../testing/entered';
import { beforeApplying, merchantOwner } from '../../testing/merchantOwner';
import { merchantApplicationJournal } from './application/applicationJournal';
import { createOnboardingPage } from './createOnboardingPage';
import { JOURNEY } from '../../../merchant/testing/applicant';
import { communitySlug } from './merchantAccess';
import { emptyMerchantDraft, merchantDraftStorage } from './merchantDraft';
import { emptyMerchantForm, type MerchantForm } from './merchantForm';
import { type MerchantJourney, readMerchantJourney } from './merchantJourney';
import { queryMerchantSubject, saveMerchantSubject } from './subject/subjectClient';
import { merchantSubjectJournal } from './subject/subjectJournal';
import { adoptMerchantSubject, prepareMerchantSubject } from './subject/subjectRules';
import { accountScopedKey } from '../../../core/session/accountKeys';

const SUBJECT = 'PUT /merchant-payment-profiles/communities/{id}';
/**
 * The spaces around the name are deliberate: the first save below must send it trimmed.
 */
const TYPED = {
  ...emptyMerchantForm(),
  legalRepresentativeName: ' 林小满 ',
  businessAddress: '杭州市文三路 218 号',
};
/**
 * The controller isn't kept, so this signal is never aborted, and stops come from the other
 * conditions.
 */
const { signal } = new AbortController();
const yes = () => true;

/**
 * Gives an owner just before applying, with the journey as read and the form already adopted from
 * it. Without a subject the typed name and address remain in the form.
 */
async function applicant({ hasSubject = true } = {}) {
  const sandbox = beforeApplying(await merchantOwner(), { hasSubject });
  const { context } = sandbox;
  const journey = await readMerchantJourney(context, signal);
  const fields = adoptMerchantSubject(journey, context, TYPED);
  return {
    ...sandbox,
    journey,
    fields,
    // Uses the journey read at the start each time, so a second call works on an old basis once a
    // save has gone through.
    save: () => saveMerchantSubject(context, journey, fields, true, signal, yes),
    stage: async () => (await merchantSubjectJournal(context).read())?.stage,
  };
}

// Each row spoils one rule and leaves the earlier ones met, since the first broken rule gives the
// sentence. The government row therefore changes the verification to a company as well, or the
// type rule would speak first.
test.each<[string, (journey: MerchantJourney, fields: MerchantForm) => unknown]>([
  ['请先完成当前账号', (journey) => (journey.merchantVerification!.userId = 'another')],
  ['主体变更仍在审核', (journey) => (journey.merchantVerification!.changePending = true)],
  ['缺少主体资格证件', (journey) => (journey.merchantVerification!.documents.businessLicense = false)],
  ['不允许保存主体资料', (journey) => (journey.allowedActions = [])],
  ['风险状态尚未核实', (journey) => (journey.merchantProfile!.riskStatus = 'suspended')],
  ['原申请已提交', (journey) => (journey.providerApplication.application = { status: 'submitted' })],
  ['主体类型必须', (_, fields) => (fields.subjectType = 'enterprise')],
  [
    '须使用同主体对公账户',
    (journey, fields) => [
      (journey.merchantVerification!.type = 'company'),
      (fields.subjectType = 'government'),
    ],
  ],
  ['请在下方补齐', (_, fields) => (fields.businessAddress = '杭州\n西湖')],
  ['负责人姓名应复用', (_, fields) => (fields.legalRepresentativeName = '别人')],
  ['原主体版本尚未返回', (journey) => (journey.merchantProfile!.draftRevision = '1')],
  ['请确认资料真实有效', () => {}],
])('a subject isn’t prepared: %s', async (sentence, spoil) => {
  const { journey, context, fields } = await applicant();
  spoil(journey, fields);
  // Agreement is false in every row. It is the last rule, so it shows only in the row that spoils
  // nothing.
  expect(() => prepareMerchantSubject(journey, context, fields, false)).toThrow(sentence);
});

test('as shipped a subject is neither noted nor sent', async () => {
  const { save, stage, sent } = await applicant();
  await expect(save()).rejects.toThrow('主体资料保存已停止');
  // An undefined stage means that the journal holds no record, so the refusal came before the
  // intent was written.
  expect([await stage(), sent('PUT')]).toEqual([undefined, []]);
});

test('the first save names the person; a second press is refused, and so is a save on the old basis', async () => {
  setOpenPaths(['merchantSubjectWriteEnabled']);
  const { save, stage, sent, context } = await applicant({ hasSubject: false });
  expect(await queryMerchantSubject(context, signal)).toBeNull();
  // Not awaited on purpose: the second press has to arrive while the first still holds the
  // exclusive lock.
  const first = save();
  await expect(save()).rejects.toThrow('原主体保存正在处理');
  await first;
  // The record is confirmed now and no longer blocks. The refusal comes from the fresh journey,
  // which has a profile that the old one lacks.
  await expect(save()).rejects.toThrow('原认证主体或申请已变化');
  expect(await stage()).toBe('confirmed');
  // Matching the whole array also proves that one request was sent, although save was called three
  // times.
  expect(sent(SUBJECT)).toMatchObject([
    { body: { expectedDraftRevision: null, legalRepresentativeName: '林小满' } },
  ]);
});

// A 409 or 429 is a refusal and proves that nothing was saved, but a 500 doesn't. The altered
// replies come from saves that may have worked, and since their receipts don't fit, they stay
// pending too.
test.each([
  [{ refuse: 409 }, 'rejected'],
  [{ refuse: 429 }, 'rejected'],
  [{ refuse: 500 }, 'pending'],
  [{ change: 'status', to: 'active' }, 'pending'],
  [{ change: 'id', to: 'another' }, 'pending'],
  [{ change: 'draftRevision', to: '2' }, 'pending'],
])('a save that meets %j is %s', async (fault, outcome) => {
  setOpenPaths(['merchantSubjectWriteEnabled']);
  const { save, stage, faults, sent } = await applicant();
  faults.once(SUBJECT, fault);
  await expect(save()).rejects.toThrow();
  expect(await stage()).toBe(outcome);
  // This applicant already has a profile, so the name is left out of the request.
  expect(sent(SUBJECT)[0]?.body).not.toHaveProperty('legalRepresentativeName');
  // The fault strikes once. A rejected save can thus be repeated on the same journey, whereas a
  // pending one is stopped before the server is asked.
  if (outcome === 'pending') await expect(save()).rejects.toThrow('原主体保存结果待核对');
  else await save();
});

// Clearing must not destroy the trace of an open upload or a record that can't be read. The file
// row is one byte over 5 × 1024 × 1024.
test.each([
  [{ reference: 'mdoc1.old' }, '原材料上传尚待核对'],
  [{ expiresAt: 'soon' }, '本机材料记录无法读取'],
  [{ stage: 'done' }, '本机材料阶段无法核实'],
  [{ fileInfo: { fileName: 'a.png', mimeType: 'image/png', byteSize: 5_242_881 } }, '本机材料文件无法核实'],
  [{ merchantProfileId: null }, '本机材料所属主体无法核实'],
])('a draft whose material has %j can’t be cleared, and stays to the byte', async (changes, sentence) => {
  const context = { token: 't', accountId: 'a', communityId: 'c' };
  const key = accountScopedKey(`ios_merchant_${communitySlug(context)}`, 'a');
  const material = { fileName: 'a.png', pending: false, reference: null, expiresAt: null, ...changes };
  const text = JSON.stringify({ ...emptyMerchantDraft(context), material });
  // Written straight to storage, so that the spoiled record gets there without passing the draft's
  // own checks.
  await securePaymentStorage.write(key, text);
  await expect(merchantDraftStorage(context).clear()).rejects.toThrow(sentence);
  expect(await securePaymentStorage.read(key)).toBe(text);
});

// A wrong key leaves the save open, which the refused second begin proves. Once the right key has
// rejected it, a new one may start, and begin answers with the record that was stored.
test('the base draft’s journal holds one open save, which only its own key settles', async () => {
  const journal = merchantApplicationJournal({ token: 't', accountId: 'a', communityId: 'c' });
  const begin = () =>
    journal.begin('WX1', {
      businessScope: 'digital_content',
      contactType: 'legal_representative',
      expectedDraftRevision: 'a'.repeat(64),
      merchantShortName: '读书会',
      openingIntentConfirmed: true,
    });
  const { key } = await begin();
  await expect(journal.finish('another', 'confirmed')).rejects.toThrow('原保存记录已变化');
  await expect(begin()).rejects.toThrow('原保存结果仍待核实');
  await journal.finish(key, 'rejected');
  expect(await begin()).toEqual(await journal.read());
});

// A lost connection or a 503 says nothing about access, so the typed text stays. A 403, a missing
// capability or another merchant profile means that it no longer belongs on this page, and it is
// dropped.
test.each([
  ['GET /account/access-context', { lost: 'before' }, true],
  ['GET /account/access-context', { refuse: 403 }, false],
  ['GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] }, false],
  [JOURNEY, { refuse: 503 }, true],
  [JOURNEY, { change: 'merchantProfile.id', to: 'another' }, false],
] as const)(
  'after %s meets %j, what was typed in a section is still there: %s',
  async (route, fault, stays) => {
    const { context, faults } = await merchantOwner();
    const page = await entered(createOnboardingPage(context, false));
    page.unkeptSections.set('contact', '{}');
    faults.once(route, fault);
    await page.load();
    expect(page.isDirty()).toBe(stays);
    // This load meets no fault. It shows that a kept section survives a good reply and that a
    // dropped one doesn't come back.
    await page.load();
    expect(page.unkeptSections.has('contact')).toBe(stays);
  },
);

/**
 * Picks a file, lets the caller arrange a fault or a change on the server, and starts the upload.
 */
async function uploading(happens: (server: Awaited<ReturnType<typeof merchantOwner>>) => void) {
  const server = beforeApplying(await merchantOwner());
  const page = await entered(createOnboardingPage(server.context, true));
  willPickFiles([{ name: '执照.pdf', content: '%PDF' }]);
  await page.pick();
  happens(server);
  // The promise is wrapped in an object because an async function would otherwise wait for it, and
  // the caller needs to act while the upload runs.
  return { page, sent: page.upload() };
}

test('an upload that the app leaves is interrupted', async () => {
  const { page, sent } = await uploading(({ faults }) => faults.hold('PUT /{...key}'));
  // The request is held, so the stage is sure to be uploading when the app goes to the background.
  await vi.waitFor(() => expect(page.getSnapshot().stage).toBe('uploading'));
  setAppState('background');
  await sent;
  expect(page.getSnapshot().stage).toBe('interrupted');
});

test('a material that has arrived is never called interrupted, even if the phone can’t store it', async () => {
  const { page, sent } = await uploading(() => {});
  const stop = page.subscribe(() => {
    if (page.getSnapshot().stage !== 'awaiting_verification') return;
    // Unsubscribes before setting the trap, so later snapshots don't set it again. The write that
    // fails is the first one after the material has arrived.
    stop();
    vi.spyOn(securePaymentStorage, 'write').mockRejectedValueOnce(new Error('disk full'));
  });
  await sent;
  expect(page.getSnapshot()).toMatchObject({ failed: true, stage: 'awaiting_verification' });
  // Cancelling during a load is another way to end up interrupted, and it must not undo an arrival
  // either.
  void page.load();
  page.cancel();
  expect(page.getSnapshot().stage).toBe('awaiting_verification');
});

const contextOf = ({ token, account, sandbox }: Life) => ({
  token,
  accountId: account.id,
  communityId: sandbox.world.communities.reading.id,
});

// Whatever the moment of the crash, what the journal says after a restart is compared with the
// saves that the platform carried out.
test('a subject’s save survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox: () => beforeApplying(createSandbox()),
    async ports() {
      (await import('../../../platform/shutPaths')).setOpenPaths(['merchantSubjectWriteEnabled']);
    },
    async write(life) {
      const context = contextOf(life);
      const journey = await (await import('./merchantJourney')).readMerchantJourney(context, signal);
      const fields = adoptMerchantSubject(journey, context, TYPED);
      await (
        await import('./subject/subjectClient')
      ).saveMerchantSubject(context, journey, fields, true, signal, yes);
    },
    async restart(life) {
      const record = await (
        await import('./subject/subjectJournal')
      )
        .merchantSubjectJournal(contextOf(life))
        .read();
      // No record at all counts as rejected: the intent is stored before sending, so without it
      // nothing has left the phone.
      return ({ pending: 'pending', confirmed: 'done', rejected: 'nothing' } as const)[
        record?.stage ?? 'rejected'
      ];
    },
    // A revision of 1 counts as no effect and 2 as one save, so a request carried out twice would
    // show as 2.
    effects: ({ world }) =>
      world.merchantApplications.of(world.communities.reading).profile!.draftRevision - 1,
  }),
);

test('a material’s upload survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox: () => beforeApplying(createSandbox()),
    async write(life) {
      const page = await entered(
        (await import('./createOnboardingPage')).createOnboardingPage(contextOf(life), true),
      );
      (await import('../../../platform/documentPicker.node')).willPickFiles([
        { name: '执照.pdf', content: '%PDF' },
      ]);
      await page.pick();
      await page.upload();
    },
    async restart(life) {
      const draft = await (await import('./merchantDraft')).merchantDraftStorage(contextOf(life)).read();
      // Without a draft or a material there is no upload to account for.
      if (!draft?.material) return 'nothing';
      // Any stage other than awaiting_verification is taken as open, since the phone can't tell by
      // itself whether the file arrived.
      return draft.material.stage === 'awaiting_verification' ? 'done' : 'pending';
    },
    // Counts the materials held by the server, so a repeated upload that created a second one
    // would be noticed.
    effects: ({ world }) => world.merchantApplications.materials.size,
  }),
);
