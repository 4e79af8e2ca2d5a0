/*
 * Tests the reply readers and the native bridge against a mocked poster module. The reader tests
 * start from valid replies and spoil one thing at a time, expecting the sentence of the check that
 * should catch it. The bridge tests open the flag with setOpenPaths, install the module and then
 * look at both the outcome and which operations were called. The last test leaves the flag alone
 * to show that it stops everything.
 */
import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN } from '../../../core/settings';
import { testReader } from '../../../core/testing/replies';
import { setOpenPaths } from '../../../platform/shutPaths';
import { installPosterModule } from '../../testing/posterModule';
import { performReferralCopy, performReferralPosterAction, renderReferralPoster } from './posterBridge';
import {
  invitedRegistrations,
  personalReferralOverview,
  personalReferralPreview,
  personalReferralProfile,
} from './referralReplies';

const createdAt = '2026-01-01T00:00:00Z';
const profileWith = (referralCode: string) => ({
  referralCode,
  referralUrl: `${PRODUCTION_WEB_ORIGIN}/r/${referralCode}`,
  displayName: '林',
  createdAt,
});
/**
 * ZTV and twenty letters make 23 characters, exactly the longest code the reader accepts.
 */
const profile = profileWith(`ZTV${'A'.repeat(20)}`);
const invited = (publicId: string) => ({ publicId, displayName: '周', registeredAt: createdAt });
/**
 * Page 3 of 22 entries at 10 a page has room for 22 - 20 = 2 items, so one or two ids fit and
 * three don't.
 */
const lastPage = (...ids: string[]) => ({
  items: ids.map(invited),
  page: 3,
  pageSize: 10,
  total: 22,
  pageCount: 3,
});
const readLastPage = (reply: unknown) => invitedRegistrations(reply, 3, 10);
const preview = { referralCode: profile.referralCode, inviterDisplayName: '林', description: '来' };
const readPreview = (reply: unknown) => personalReferralPreview(reply, profile.referralCode);

testReader(
  'the overview',
  personalReferralOverview,
  { profile, invitedRegistrationCount: 1 },
  { profile: null, invitedRegistrationCount: null },
);
testReader('invited users', readLastPage, lastPage('ZTV1000'));
testReader('a preview', readPreview, preview);

test.each<[string, string, (reply: unknown) => unknown, unknown]>([
  ['a code with an I', '链接', personalReferralProfile, profileWith(`ZTV${'I'.repeat(20)}`)],
  ['a long code', '资料', personalReferralProfile, profileWith(`ZTV${'A'.repeat(21)}`)],
  [
    'a foreign link',
    '链接',
    personalReferralProfile,
    { ...profile, referralUrl: `https://x.example/r/${profile.referralCode}` },
  ],
  ['a name of two lines', '资料', personalReferralProfile, { ...profile, displayName: '林\n周' }],
  ['a field too many', '资料', personalReferralProfile, { ...profile, phone: '1' }],
  ['no count', '人数', personalReferralOverview, { profile: null }],
  ['more users than the total', '注册记录', readLastPage, lastPage('ZTV1000', 'ZTV1001', 'ZTV1002')],
  ['one user twice', '注册记录', readLastPage, lastPage('ZTV1000', 'ZTV1000')],
  ['a pass code with a zero in front', '注册记录', readLastPage, lastPage('ZTV0100')],
  ['the preview of another code', '已变化', readPreview, { ...preview, referralCode: 'other' }],
])('%s is refused', (_, sentence, read, reply) => {
  expect(() => read(reply)).toThrow(sentence);
});

// Each fault replaces one field of the module's reply. The id 'poster' is no UUID, yet the picture
// must still be released under it.
test.each([
  { height: 1439 },
  { decodedURL: 'https://x.example' },
  { id: 'poster' },
  { uri: 'https://x.example/a.png' },
])('a poster with %j is released and refused', async (fault) => {
  setOpenPaths('all');
  const { release } = installPosterModule(fault);
  await expect(renderReferralPoster(profile)).rejects.toThrow('海报内容未能核对，请重新生成');
  expect(release).toHaveBeenCalledOnce();
});

test('a status that doesn’t belong to the action is no success', async () => {
  setOpenPaths('all');
  // 'shared' is a real status, but of the other action, so only the check per kind can refuse it.
  installPosterModule().save.mockResolvedValue({ status: 'shared' });
  const saving = performReferralPosterAction('save', await renderReferralPoster(profile));
  await expect(saving).rejects.toThrow('操作结果尚未确认，请检查相册或分享记录');
});

test('an abort releases the prepared copy at once, and the late result counts as cancelled', async () => {
  setOpenPaths('all');
  const { copyValue, releaseCopy } = installPosterModule();
  const copying = new AbortController();
  let releasedAtOnce = 0;
  // Aborts while the copy is under way and counts releases before returning. Listeners run
  // synchronously within abort(), so a count of 1 here can't come from the finally block, which
  // runs only after this reply.
  copyValue.mockImplementation(async () => {
    copying.abort();
    releasedAtOnce = releaseCopy.mock.calls.length;
    return { status: 'copied' };
  });
  expect(await performReferralCopy(profile, 'code', copying.signal, () => true)).toBe('cancelled');
  expect(releasedAtOnce).toBe(1);
});

// setOpenPaths isn't called, so the test relies on the flag being shut when it starts.
test('with the switch off nothing reaches the module', async () => {
  const module = installPosterModule();
  await expect(renderReferralPoster(profile)).rejects.toThrow('当前安装包暂不支持邀请海报');
  expect(await performReferralCopy(profile, 'link', new AbortController().signal, () => true)).toBe(
    'cancelled',
  );
  // This includes 'available': the flag is tested before the module is asked even that.
  for (const operation of Object.values(module)) expect(operation).not.toHaveBeenCalled();
});
