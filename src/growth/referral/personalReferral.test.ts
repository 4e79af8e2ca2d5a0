import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { files } from '../../platform/files';
import { willShare } from '../../platform/shareSheet.node';
import { createPersonalReferralClient } from './createPersonalReferralClient';
import { formatPersonalReferralTime } from './formatPersonalReferralTime';
import { personalReferralMessage, PersonalReferralRetiredError } from './personalReferralError';
import { personalReferralNative } from './poster/personalReferralNative';
import { personalReferralPoster, posterIn } from './poster/personalReferralPoster';
import { readInvitedUsersPage, readPersonalReferralOverview } from './referralRecords';

const OVERVIEW = 'GET /growth/me/referral';
const INVITED = 'GET /growth/me/invited-users/page';
const NONCE = 'a'.repeat(32);
const IMAGE = 'iVBORw0KGgoA';
const referralCode = `ZTV${'A'.repeat(20)}`;
const referralUrl = `${PRODUCTION_WEB_ORIGIN}/r/${referralCode}`;
const profile = { referralCode, referralUrl, displayName: '林小满', createdAt: '2024-03-04T16:07:00Z' };

async function open(who: 'lin' | 'zhou') {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const told = { onReadFailure: vi.fn(), onAccessDenied: vi.fn(), onSessionExpired: vi.fn() };
  const member = { accountId: account.id, token: await sandbox.signIn(account), request: apiRequest };
  const client = createPersonalReferralClient({
    ...member,
    ...told,
    enabled: () => true,
    isCurrent: () => true,
  });
  return { ...sandbox, ...told, client };
}

test('each overview without a profile allows one opening', async () => {
  const { client, faults, sent } = await open('zhou');
  const refusal = '请先重新查询个人推广，再确认开通';
  await expect(client.ensure()).rejects.toThrow(refusal);
  await client.overview();
  faults.once('POST /growth/me/referral', { lost: 'after' });
  await expect(client.ensure()).rejects.toThrow();
  await expect(client.ensure()).rejects.toThrow(refusal);
  await client.overview();
  await expect(client.ensure()).rejects.toThrow(refusal);
  expect(sent('POST')).toHaveLength(1);
});

test('a newer overview retires what was asked before, without a report', async () => {
  const { client, onReadFailure } = await open('lin');
  const retired = { reason: expect.any(PersonalReferralRetiredError) };
  const answers = await Promise.allSettled([client.invited(), client.overview(), client.overview()]);
  expect(answers).toMatchObject([retired, retired, { status: 'fulfilled' }]);
  expect(onReadFailure).not.toHaveBeenCalled();
});

test.each([
  [401, '登录已失效，请重新登录'],
  [403, '暂时无权使用个人推广'],
  [503, '个人邀请服务暂未开放'],
])('a %i is reported as a denial', async (refuse, sentence) => {
  const { client, faults, onAccessDenied, onSessionExpired } = await open('lin');
  faults.once(OVERVIEW, { refuse });
  expect(await client.overview().catch(personalReferralMessage)).toBe(sentence);
  expect(onAccessDenied).toHaveBeenCalledExactlyOnceWith(refuse);
  expect(onSessionExpired).toHaveBeenCalledTimes(refuse === 401 ? 1 : 0);
});

test.each([
  [OVERVIEW, 'profile.referralUrl', `https://other.example/r/${referralCode}`],
  [OVERVIEW, 'profile.phone', '13800000001'],
  [INVITED, 'pageCount', 9],
  [INVITED, 'page', 2],
])('%s is refused for its %s', async (route, change, to) => {
  const { client, faults } = await open('lin');
  faults.once(route, { change, to });
  await expect(route === OVERVIEW ? client.overview() : client.invited()).rejects.toThrow(
    '推广资料未能确认，请重新查询',
  );
});

test('times are those of Beijing', () => {
  expect([profile.createdAt, '昨天'].map(formatPersonalReferralTime)).toEqual([
    '2024年3月5日 00:07',
    '时间暂不可用',
  ]);
});

test("a member's name can't end the poster's script", () => {
  const page = personalReferralPoster({ ...profile, displayName: '</script><!--\u2028' }, NONCE);
  expect(page).toContain(String.raw`"\u003c/script\u003e\u003c!--\u2028"`);
  expect(() => personalReferralPoster(profile, '"')).toThrow('Poster nonce unavailable');
});

test.each([
  { nonce: 'b'.repeat(32) },
  { code: `ZTV${'B'.repeat(20)}` },
  { url: PRODUCTION_WEB_ORIGIN },
  { base64: 'AAAA' },
  { base64: IMAGE.padEnd(3_000_001, 'A') },
])("only the poster's own message brings its image, case %#", (change) => {
  const own = {
    channel: 'ztv-personal-referral-poster',
    nonce: NONCE,
    url: referralUrl,
    code: referralCode,
    base64: IMAGE,
  };
  expect([own, { ...own, ...change }].map((message) => posterIn(message, profile, NONCE))).toEqual([
    IMAGE,
    null,
  ]);
});

test('a staged poster is released unless its sheet has opened', async () => {
  const native = personalReferralNative();
  const share = (mayContinue?: () => boolean) =>
    native.shareImage(IMAGE, referralCode, NONCE, () => true, mayContinue);
  const staged = () => files.list(files.cacheDirectory()!);

  expect(await share(vi.fn(() => false).mockReturnValueOnce(true))).toBe('cancelled');
  expect(await staged()).toEqual([]);
  willShare(new Error('No app takes pictures.'));
  await expect(share()).rejects.toThrow('No app takes pictures.');
  expect(await staged()).toEqual([]);
  willShare('unknown');
  expect(await share()).toBe('opened');
  expect(await staged()).toHaveLength(1);
  await native.cancelImage(NONCE);
  expect(await staged()).toEqual([]);
});

testReader(
  'the overview',
  readPersonalReferralOverview,
  { profile, invitedRegistrationCount: 1 },
  { profile: null, invitedRegistrationCount: null },
);
testReader('the invited', (reply) => readInvitedUsersPage(reply, 1, 10), {
  page: 1,
  pageSize: 10,
  pageCount: 1,
  total: 1,
  items: [{ publicId: 'ZTV100003', displayName: '周一宁', registeredAt: profile.createdAt }],
});
