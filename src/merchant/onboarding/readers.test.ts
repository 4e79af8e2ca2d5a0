import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { journeyView } from '../../../sandbox/world/merchantJourney';
import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { readApplicationSnapshot } from './application/applicationSnapshot';
import { readMaterialGrant } from './application/materialGrant';
import { createAndroidMerchantOnboardingReadClient } from './journey/createAndroidMerchantOnboardingReadClient';
import { readAndroidMerchantJourney } from './journey/merchantJourney';
import { connectApplicant, JOURNEY } from '../testing/applicant';

const { world } = createSandbox();
const communityId = world.communities.reading.id;
const accountId = world.accounts.lin.id;
const onboarding = world.merchantApplications.of(world.communities.reading);
const replies = [
  journeyView(world, onboarding),
  journeyView(world, { ...onboarding, profile: null, application: null, accountChanges: [] }),
  journeyView(world, {
    ...onboarding,
    application: { ...onboarding.application!, lastSyncedAt: null, sceneFields: {} },
  }),
] as const;

testReader('the journey', (reply) => readAndroidMerchantJourney(reply, communityId), ...replies);
testReader(
  'the application',
  (reply) => {
    const { draft, ...snapshot } = readApplicationSnapshot(reply, communityId, {
      userId: accountId,
      role: 'owner',
    });
    // Any saved text may be missing, but none may be anything else.
    return {
      ...snapshot,
      texts: Object.values({ ...draft.profile, ...draft.application }),
      scenes: draft.scenes,
    };
  },
  ...replies,
);
testReader(
  'the grant of a material',
  (reply) => {
    const grant = readMaterialGrant(reply, { accountId, communityId });
    return { ...grant, headers: Object.values(grant.headers) };
  },
  {
    reference: 'mdoc1.material0',
    upload: world.storage.grant({
      objectKey: `merchant-onboarding/${communityId}/${accountId}/1.png`,
      mimeType: 'image/png',
      byteSize: 3,
    }),
  },
);

async function open() {
  const sandbox = await connectApplicant();
  const ports = { ...sandbox.session, request: apiRequest, isCurrent: () => true };
  return { ...sandbox, client: createAndroidMerchantOnboardingReadClient(ports) };
}

const UNREADABLE = '商户办理信息暂时无法确认，请刷新或联系管理员';
const [wechat] = replies[0].availableChannels;
const [change] = replies[0].settlementAccountChanges;

test.each<[string, unknown, string]>([
  ['availableChannels', [wechat, wechat], UNREADABLE],
  ['steps.1.key', 'provider_onboarding', UNREADABLE],
  ['merchantProfile', null, UNREADABLE],
  ['settlementAccountChanges', [change, change], UNREADABLE],
  ['settlementAccountChanges.0.id', '7', '内容标识无效，请重新进入'],
  ['settlementCapability', null, UNREADABLE],
  ['settlementCapability.status', 'ready', UNREADABLE],
  ['providerApplication.application.materialChecklist.1.code', 'subject_qualification', UNREADABLE],
  ['providerApplication.policy.productionFailClosed', 1, '商户安全信息不完整，暂不能继续办理'],
])('a journey whose %s is odd is refused', async (field, to, sentence) => {
  const { faults, client } = await open();
  faults.once(JOURNEY, { change: field, to });
  await expect(client.load()).rejects.toThrow(sentence);
});

test.each<[string, unknown, object]>([
  ['availableChannels', [{ channel: 'alipay' }], { newApplicationsAvailable: false }],
  ['configuration.configured', false, { newApplicationsAvailable: false, productionRoute: true }],
  [
    'providerApplication.route.mode',
    'mock_isolated',
    { newApplicationsAvailable: true, productionRoute: false },
  ],
  [
    'providerApplication.application.materialChecklist',
    [{ code: 'secure_application', ready: true }],
    {
      application: {
        materials: [...Array(9).fill({ ready: false }), { label: '完整安全进件资料', ready: true }],
      },
    },
  ],
])('what a journey says follows its %s', async (field, to, expected) => {
  const { faults, client } = await open();
  faults.once(JOURNEY, { change: field, to });
  expect(await client.load()).toMatchObject(expected);
});

test('callers share a load, unless the first has given it up', async () => {
  const { client, sent } = await open();
  const first = new AbortController();
  const given = client.load(first.signal);
  expect(client.load()).toBe(given);
  first.abort();
  const afresh = client.load();
  await expect(given).rejects.toThrow();
  expect(client.load()).toBe(afresh);
  await afresh;
  expect(sent(JOURNEY)).toHaveLength(1);
});
