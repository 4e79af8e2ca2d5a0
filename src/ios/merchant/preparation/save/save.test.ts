/*
 * Tests saving and looking up a draft against the sandbox server, with the journal in device
 * storage as the witness. `ready()` supplies a client whose `save` rests on a context read in
 * advance, so a test can change the server or inject a fault in between. The cases follow the
 * journal's stages and count the requests sent, to show that a doubtful save is looked up and not
 * repeated. The end of the file feeds the two reply readers a valid sample each.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../../../sandbox/sandbox';
import { journeyView } from '../../../../../sandbox/world/merchantJourney';
import type { Fault } from '../../../../../sandbox/faults';
import { securePaymentStorage } from '../../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { testReader } from '../../../../core/testing/replies';
import { beforeApplying, merchantOwner } from '../../../testing/merchantOwner';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { checkedJourney } from '../../onboarding/merchantJourney';
import { checkedMerchantDraftContextV1 } from './draftContext';
import { checkedDraftRecord, checkedMerchantDraftSaveResultV1 } from './draftJournal';
import { API_URL } from '../../../../core/api';

const APPLICATION = '/merchant-payment-profiles/communities/{id}/wechat-partner/application';
const SAVE = `PUT ${APPLICATION}/draft-v1`;
const CONTEXT = `GET ${APPLICATION}/draft-context-v1`;
/**
 * The controller is dropped, so this signal can't abort, and leaving the page is played through
 * `isCurrent` instead.
 */
const { signal } = new AbortController();
const yes = () => true;

/**
 * Imports at call time, so that after a reset of the module registry a new client starts without
 * the old one's memory.
 */
async function clientOf(context: MerchantContext) {
  const { readMerchantJourney } = await import('../../onboarding/merchantJourney');
  const { readMerchantDraftContextV1 } = await import('./draftContext');
  const { merchantDraftV1Journal } = await import('./draftJournal');
  const { recoverMerchantDraftV1, saveMerchantDraftV1 } = await import('./saveMerchantDraftV1');
  const journal = merchantDraftV1Journal(context);
  return {
    journal,
    stage: async () => (await journal.read())?.stage,
    recover: async () => recoverMerchantDraftV1(context, (await journal.read())!, signal, yes),
    /** Checks, and answers the save that may follow. */
    async checked() {
      // The journey and context are read once, and the returned function goes on using them.
      // Anything the server changes afterwards must be noticed by the save itself.
      const journey = await readMerchantJourney(context, signal);
      const read = await readMerchantDraftContextV1(context, journey, signal);
      const draft = {
        expectedDraftRevision: read.draftRevision,
        merchantShortName: '读书会',
        businessScope: 'community_services',
        contactType: 'legal_representative',
        openingIntentConfirmed: true,
        secureApplication: { legalRepresentativeIdNumber: '33010619800101123X' },
      } as const;
      // By default each condition is met, so a test names just the one it breaks.
      return ({ enabled = yes, isCurrent = yes, confirmed = true } = {}) =>
        saveMerchantDraftV1(context, read, journey, draft, signal, isCurrent, enabled, confirmed);
    },
  };
}

async function ready() {
  const sandbox = beforeApplying(await merchantOwner());
  const client = await clientOf(sandbox.context);
  return { ...sandbox, ...client, save: await client.checked() };
}

test('a save is sent once, keeps nothing of the draft, and is history after a later change', async () => {
  const { save, sent, stage, journal, recover, onboarding } = await ready();
  // Not awaited yet, so the second call meets the first in progress and is turned away.
  const first = save();
  await expect(save()).rejects.toThrow('原资料保存正在确认，请勿重复操作。');
  expect(await first).toMatchObject({ outcome: 'saved', matchesCurrentSave: true });
  // The list has one element, which also proves that a single request went out.
  expect(sent(SAVE)).toMatchObject([{ body: { binding: (await journal.read())!.binding } }]);
  expect(await stage()).toBe('saved_current');
  // Looks at the raw stored text, so that the short name or the identity number would be found in
  // whatever field it sat.
  expect(await securePaymentStorage.read(journal.key)).not.toMatch(/读书会|33010619800101123X/);

  // The application has moved on since the save. The receipt remains true but no longer describes
  // the current state.
  onboarding.application!.revision += 1;
  await recover();
  expect(await stage()).toBe('saved_historical');
});

test('nothing is written or sent while saving is shut, unconfirmed, or rests on another scene', async () => {
  const { save, sent, stage, faults } = await ready();
  await expect(save({ enabled: () => false })).rejects.toThrow('平台资料保存暂未开放，草稿已保留。');
  await expect(save({ confirmed: false })).rejects.toThrow('请先明确确认');
  // Each fault stops the save at another point. The changed website is well formed and fails the
  // comparison with the earlier context, the changed number already fails against the journey, and
  // the refusal becomes the sentence for a missing service.
  faults.once(CONTEXT, { change: 'platformSalesScene.websiteUrl', to: 'https://other.example' });
  await expect(save()).rejects.toThrow('原资料或经营场景已变化');
  faults.once(CONTEXT, { change: 'applicationNo', to: 'WX1' });
  await expect(save()).rejects.toThrow('原主体、版本或申请已变化');
  faults.once(CONTEXT, { refuse: 501 });
  await expect(save()).rejects.toThrow('完整资料保存服务暂不可用');
  expect([await stage(), sent(SAVE)]).toEqual([undefined, []]);
});

// Each row gives a fault, the sentence shown and the stage after a look-up. A reply lost after the
// server acted can be proved, whereas a request lost before it or refused leaves nothing to find.
// In the last three rows the save did happen and only its reply was altered.
test.each<[Fault, string, string]>([
  [{ lost: 'after' }, '原保存结果暂未确认', 'saved_current'],
  [{ lost: 'before' }, '原保存结果暂未确认', 'pending'],
  [{ refuse: 405 }, '原保存查询服务暂不可用', 'pending'],
  [{ change: 'requestId', to: '00000000-0000-4000-8000-000000000000' }, '回执无法核对', 'saved_current'],
  [{ change: 'currentApplicationNo', to: 'WX1' }, '回执无法核对', 'saved_current'],
  [{ change: 'receipt', to: null }, '回执无法核对', 'saved_current'],
])('a save that meets %j stays pending until a look-up proves it', async (fault, sentence, after) => {
  const { save, checked, sent, stage, faults, recover } = await ready();
  faults.once(SAVE, fault);
  await expect(save()).rejects.toThrow(sentence);
  // Checks afresh, because the first save may have changed the application on the server. The old
  // context could then fail as changed before reaching the journal.
  await expect((await checked())()).rejects.toThrow('有原资料保存结果尚待确认，请先查询原请求。');
  await recover();
  expect([await stage(), sent(SAVE).length]).toEqual([after, 1]);
});

test('a receipt that comes after the owner has left settles nothing', async () => {
  const { save, sent, stage } = await ready();
  // The owner counts as gone from the moment the request is sent, so the checks before it pass and
  // the one on the reply fails.
  await expect(save({ isCurrent: () => sent(SAVE).length === 0 })).rejects.toThrow('已离开当前资料');
  expect(await stage()).toBe('pending');
});

const clientIn = ({ sandbox, account, token }: Life) =>
  clientOf({ token, accountId: account.id, communityId: sandbox.world.communities.reading.id });

test('a save survives a crash anywhere', () =>
  surviveCrashes({
    sandbox: () => beforeApplying(createSandbox()),
    // Reads the context anew in each life, then saves.
    write: async (life) => (await (await clientIn(life)).checked())(),
    async restart(life) {
      const { stage, recover } = await clientIn(life);
      if (!(await stage())) return 'nothing';
      // A failed look-up is no failure of the test. The stage read next decides what this life
      // reports.
      await recover().catch(() => {});
      return (await stage()) === 'pending' ? 'pending' : 'done';
    },
    // Counts the saves that the server holds, to set against what the device reports.
    effects: ({ world }) => world.merchantDraftSaves.size,
  }));

const { world } = createSandbox();
const communityId = world.communities.reading.id;
const context = { token: 'secret', accountId: 'a', communityId };
const journey = checkedJourney(
  journeyView(world, world.merchantApplications.of(world.communities.reading)),
  communityId,
);
const { id: merchantProfileId, draftRevision } = journey.merchantProfile!;
const { applicationNo } = journey.providerApplication.application!;
const head = { version: 1, communityId, merchantProfileId };

testReader('the draft context', (reply) => checkedMerchantDraftContextV1(reply, context, journey), {
  ...head,
  draftRevision,
  applicationNo,
  platformSalesScene: { scene: 'web', websiteUrl: 'https://shop.example' },
  reuse: { subjectRegistration: true, identityFront: true, identityBack: true, secureApplication: false },
  materialChecklist: [{ code: 'sales_scene', label: '经营场景', ready: true }],
});

const requestId = '00000000-0000-4000-8000-000000000000';
/**
 * The binding expects no application, although the journey has one. That is fine here, because the
 * reader compares the reply with the record and not with the journey.
 */
const expected = { expectedDraftRevision: draftRevision, expectedApplicationNo: null };
const binding = { requestId, expectedMerchantProfileId: merchantProfileId, ...expected };
const record = checkedDraftRecord(
  { version: 1, api: API_URL, accountId: 'a', communityId, binding, stage: 'pending' },
  context,
);

// WX1 is both the saved and the current number, as `matchesCurrentSave` requires.
testReader('the result of a save', (reply) => checkedMerchantDraftSaveResultV1(reply, context, record), {
  ...head,
  requestId,
  outcome: 'saved',
  receipt: {
    ...expected,
    savedApplicationNo: 'WX1',
    savedApplicationRevision: 1,
    savedAt: '2026-05-01T00:00:00Z',
  },
  currentDraftRevision: draftRevision,
  currentApplicationNo: 'WX1',
  matchesCurrentSave: true,
  automaticRetryAllowed: false,
});
