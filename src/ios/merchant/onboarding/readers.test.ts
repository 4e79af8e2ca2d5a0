/*
 * Feeds replies to the readers of the merchant onboarding pages and checks what they accept,
 * refuse and show. A sandbox world supplies one real journey, and the samples are that journey
 * with parts replaced, removed or set to null. The table tests start from a value that passes and
 * change a little of it per row, so a refusal can be traced to that change. The expected sentences
 * are the ones the owner would read, so rewording one in the code means changing it here too.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { journeyView } from '../../../../sandbox/world/merchantJourney';
import { testReader } from '../../../core/testing/replies';
import { addFile } from '../../../platform/files.node';
import { canSaveMerchantApplication, parseMerchantApplication } from './application/merchantApplication';
import { merchantReviewModel } from './application/merchantReviewModel';
import { inspectMerchantMaterial } from './material/inspectMerchantMaterial';
import { readUploadGrant } from './material/uploadMerchantMaterial';
import { checkedCapabilities, directAppPaymentEnabled } from './merchantCapabilities';
import { emptyMerchantForm, type MerchantForm, validateMerchantForm } from './merchantForm';
import { checkedJourney } from './merchantJourney';
import { checkedProfile } from './subject/subjectClient';

const { world } = createSandbox();
const communityId = world.communities.reading.id;
const journey = journeyView(world, world.merchantApplications.of(world.communities.reading));
const provider = journey.providerApplication;
/**
 * The checklist is replaced with one ready entry, because the test of the base draft depends on
 * secure_application being ready.
 */
const application = {
  ...provider.application!,
  materialChecklist: [{ code: 'secure_application', ready: true }],
};
/**
 * Null is passed through as a missing application, while an empty object gives the sample
 * application unchanged.
 */
const withApplication = (changes: object | null) => ({
  ...provider,
  application: changes && { ...application, ...changes },
});
/**
 * The one route that collects directly. It names app and ios exactly once each, and the table
 * below breaks it in one property per row.
 */
const route = {
  channel: 'wechat',
  mode: 'wechat_partner',
  status: 'approved',
  capabilityVersion: 'v1',
  approvalSource: 'provider_api',
  enabledProducts: ['app'],
  appAuthorizedTerminals: ['ios'],
};
const context = { token: 'secret', accountId: 'a', communityId: 'c' };
/**
 * Fits the context above: the object key carries community c and then account a, and the expiry
 * lies far enough ahead not to depend on the clock.
 */
const upload = {
  method: 'PUT',
  uploadUrl: 'https://bucket.aliyuncs.com/x',
  objectKey: 'merchant-onboarding/c/a/x',
  expiresAt: '2999-01-01T00:00:00Z',
  headers: {},
};

const { merchantScope, legalName } = journey.merchantProfile!;
const bare = { communityId, selectedChannel: 'wechat', availableChannels: [], allowedActions: [], steps: [] };
/**
 * Has no application key at all. The samples below add it as null separately, since absent and
 * null are different replies.
 */
const bareProvider = { communityId, blockedReasons: [], policy: provider.policy };
const nulls = { externalMerchantAccountMasked: null, lastSyncedAt: null, wxpaySignRequired: null };
// The samples run from a full journey cut to one step down to one with hardly more than the
// community. Steps appear with and without their own step text, and a profile appears whole, null
// and with three properties.
testReader(
  'the journey',
  (reply) => checkedJourney(reply, communityId),
  { ...journey, ...bare, steps: journey.steps.slice(0, 1), providerApplication: withApplication({}) },
  { ...bare, providerApplication: bareProvider },
  { ...bare, merchantProfile: null, providerApplication: { ...bareProvider, application: null } },
  { ...journey, providerApplication: withApplication({ ...nulls, rejectionReasonMasked: '请补充' }) },
  {
    ...bare,
    steps: [
      { key: 'a', label: '甲' },
      { key: 'b', label: '乙', step: '2' },
    ],
    merchantProfile: { communityId, merchantScope, legalName },
    merchantVerification: {},
    providerApplication: { ...bareProvider, application: {}, route: {} },
  },
);
testReader('the capabilities', (reply) => checkedCapabilities(reply, communityId), {
  communityId,
  routes: [{}],
  policy: provider.policy,
});
// An application that doesn't exist yet is a valid reply, so null stands beside the full sample.
testReader(
  'the application',
  (reply) => parseMerchantApplication(reply, communityId),
  withApplication({}),
  withApplication(null),
);
testReader('the subject', (reply) => checkedProfile(reply, communityId), journey.merchantProfile);
testReader('a grant', (reply) => readUploadGrant(reply, context), { reference: 'r', upload });
// Null is a sample here as well, for a journey on which nothing has been applied for.
testReader(
  'the review',
  merchantReviewModel,
  application,
  { ...application, rejectionReasonMasked: '请补充' },
  null,
);

// Naming ios isn't enough: the list must hold it once and nothing else, so a repeated ios and an
// added web both fail. A mock approval, an empty capability version and a product other than app
// fail too.
test.each([
  [{}, true],
  [{ appAuthorizedTerminals: ['ios', 'ios'] }, false],
  [{ appAuthorizedTerminals: ['android'] }, false],
  [{ appAuthorizedTerminals: ['ios', 'web'] }, false],
  [{ approvalSource: 'mock' }, false],
  [{ capabilityVersion: '' }, false],
  [{ enabledProducts: ['native'] }, false],
])('a route with %j collects directly: %s', (changes, isDirect) => {
  const capabilities = { communityId, routes: [{ ...route, ...changes }] };
  expect(directAppPaymentEnabled(capabilities, checkedJourney(journey, communityId))).toBe(isDirect);
});

// The route is the one that passes above. Only the account reference in the application differs,
// so this shows that the two are compared.
test('an approval for another merchant number confirms nothing', () => {
  const other = {
    ...journey,
    providerApplication: withApplication({ externalMerchantAccountReference: '1' }),
  };
  expect(directAppPaymentEnabled({ communityId, routes: [route] }, checkedJourney(other, communityId))).toBe(
    false,
  );
});

// Being a draft isn't enough, as the third row shows: the same status with secure_application not
// ready can't be saved.
test.each([
  [{ status: 'draft' }, true],
  [{ status: 'submitted' }, false],
  [{ status: 'draft', materialChecklist: [{ code: 'secure_application', ready: false }] }, false],
  [null, false],
])('the base draft of %j can be saved: %s', (changes, canSave) => {
  expect(canSaveMerchantApplication(parseMerchantApplication(withApplication(changes), communityId))).toBe(
    canSave,
  );
});

// The second host ends in the right letters but lacks the dot before aliyuncs.com, so a plain
// comparison of endings would let it pass. The third key names account b instead of a. The last
// two rows are refused for a header's name and for a header value that contains the context's
// token.
test.each([
  [{ uploadUrl: 'https://bucket.aliyuncs.com/x#y' }, '材料上传地址暂不可用'],
  [{ uploadUrl: 'https://evilaliyuncs.com/x' }, '材料上传地址暂不可用'],
  [{ objectKey: 'merchant-onboarding/c/b/x' }, '材料上传未确认'],
  [{ expiresAt: '2020-01-01T00:00:00Z' }, '材料上传未确认'],
  [{ headers: { 'X-Authorization': 'x' } }, '材料传送授权不安全'],
  [{ headers: { 'x-oss-meta': 'a secret' } }, '材料传送授权不安全'],
])('a grant with %j is refused', (changes, sentence) => {
  expect(() => readUploadGrant({ reference: 'r', upload: { ...upload, ...changes } }, context)).toThrow(
    sentence,
  );
});

test('the review shows no more than four digits of a merchant number, and no technical feedback', () => {
  const shown = (changes: object) => merchantReviewModel({ ...application, ...changes });
  // Non-digits are dropped before the last four are taken: 16**8821-90 becomes 16882190, which
  // shows as 2190.
  expect(shown({ externalMerchantAccountMasked: '16**8821-90' })?.merchant).toBe('****2190');
  // Three digits are fewer than the four to be shown, so the number counts as not provided.
  expect(shown({ externalMerchantAccountMasked: '***190' })?.merchant).toBe('尚未提供');
  expect(shown({ rejectionReasonMasked: 'SQLSTATE 23' })?.feedback).toBe('请核对支付机构的审核反馈');
  // An undefined property throws instead of leaving a gap on the screen.
  expect(() => shown({ wxpaySignRequired: undefined })).toThrow('审核资料暂不完整');
});

// The first name is one character once trimmed, which is too short. An address with a user name
// before the host fails like one without a scheme, and the last APPID ends in g, which is no
// hexadecimal digit.
test.each<[Partial<MerchantForm>, string]>([
  [{ legalRepresentativeName: ' 林 ' }, '请选择实际经营范围'],
  [{ businessScope: '' }, '请选择实际经营范围'],
  [{ websiteUrl: 'https://lin@du.example' }, 'HTTPS 地址'],
  [{ websiteUrl: 'du.example' }, 'HTTPS 地址'],
  [{ appAppId: 'wx0123456789abcdeg' }, '微信 APPID'],
])('a base form with %j is refused', (changes, sentence) => {
  const texts = { legalRepresentativeName: '小满', businessAddress: '杭', merchantShortName: '读' };
  const form = { ...emptyMerchantForm(), ...texts, businessScope: 'digital_content' } as const;
  // The unspoiled form has to pass first, or a row could be refused for a reason other than its
  // change. It also shows that an APPID in capitals is accepted.
  validateMerchantForm({ ...form, appAppId: 'WX0123456789ABCDEF' });
  expect(() => validateMerchantForm({ ...form, ...changes })).toThrow(sentence);
});

// A PDF may have 7,864,320 bytes, which is 7.5 × 1024 × 1024, and one byte more is refused. Images
// stop at 5 × 1024 × 1024 = 5,242,880. A reported size that differs from the bytes is refused even
// when both are small, and a generic type gives way to the one that the name's ending implies.
test.each([
  ['证.PDF', 7_864_320, {}, 'application/pdf'],
  ['证.bmp', 1, { mimeType: 'application/octet-stream' }, 'image/bmp'],
  ['证.pdf', 7_864_321, {}, '图片不能超过5MB'],
  ['证.jpg', 5_242_881, {}, '图片不能超过5MB'],
  ['证.jpg', 2, { size: 3 }, '图片不能超过5MB'],
  ['证.jpg', 2, { mimeType: 'image/png' }, '请选择原始'],
  ['证.jpg', 2, { uri: 'file://host/证.jpg' }, '请选择原始'],
])('the material %s of %i bytes, reported as %j: %s', async (name, size, reported, outcome) => {
  // What is reported is spread last, so a row can replace the address of the stored file with
  // another.
  const picked = { name, uri: addFile(name, new Uint8Array(size)), ...reported };
  // Success gives the type and failure gives the error as text, so one expectation serves both
  // kinds of row.
  const result = inspectMerchantMaterial(picked).then(({ mimeType }) => mimeType, String);
  expect(await result).toContain(outcome);
});
