/*
 * Follows one member through the profile and the settings: a new name and picture, a first
 * password, and feedback that gets an answer. All tests share one phone, one sandbox and the same
 * account. Faults are set just before the press that they should hit, and the results are read
 * from the page or from the sandbox's request log.
 */
import { expect, test } from 'vitest';

import { samplePicture } from '../src/platform/testing/samplePicture';
import { startPhone } from './phone';
import { agreeAsHuman } from './signInHere';

const phone = startPhone();
const { button, field, tab, text } = phone;
const { faults, sent, world } = phone.sandbox;
const { zhou } = world.accounts;

/** The size of the member's uploaded picture, as the page shows it. */
const shownAvatar = () =>
  phone.page
    .locator(`img[src*="avatars/${zhou.id}/"]`)
    .evaluateAll((images: HTMLImageElement[]) =>
      images.map((one) => `${one.naturalWidth}×${one.naturalHeight}`),
    );

/**
 * Starts from the tab bar. A pattern serves for a button whose label goes on after the given
 * words.
 */
async function openSetting(name: string | RegExp): Promise<void> {
  await tab('我的').click();
  await button('设置中心').click();
  await button(name).click();
}

test('a member takes a new name and a cropped picture', async () => {
  await phone.signIn(zhou);
  await tab('我的').click();
  await text('周一宁').click();
  await field('请输入公开昵称').fill('一宁');

  // Keeps the upload open while the app goes to the background and returns, so the picture has to
  // survive that in the middle of its way.
  const stored = faults.hold('PUT /{...key}');
  phone.willPick([samplePicture()]);
  await button('从相册更换头像').click();
  await text('正在安全上传头像…').waitFor();
  await phone.setAppState('background');
  await phone.setAppState('active');
  stored();
  await text('头像已通过安全检测，请保存公开资料。').waitFor();
  await button('保存公开资料').click();
  await text('个人资料已保存，并同步到所有用户端。').waitFor();

  await button('返回').click();
  await button('设置中心').waitFor();
  await text('一宁').waitFor();
  // An image that hasn't loaded yet measures 0×0, so the size is polled until the cropped picture
  // is there.
  await expect.poll(shownAvatar).toContain('200×200');
});

test('a first password whose reply is lost is proved by signing in with it', async () => {
  await phone.signIn(zhou);
  await openSetting(/^登录与安全/);
  await field('新密码至少10位，包含三类字符').fill('Yining-2027');
  // The server has the password although the app never hears so. Signing in with it is then the
  // proof, without a second setup request.
  faults.once('POST /auth/password/setup', { lost: 'after' });
  await button('启用密码登录').click();
  await button('退出并重新登录核验').click();

  await tab('Zentrova通行证登录').click();
  await field('Zentrova通行证，例如 ZTV1001').fill(zhou.publicId);
  await field('登录密码').fill('Yining-2027');
  // The sign-in form needs this again, as the member has just signed out.
  await agreeAsHuman(phone);
  await button('安全登录').click();
  await openSetting(/^登录与安全/);
  // The page now offers to change a password instead of setting a first one, so the server knows
  // of it.
  await text('修改登录密码').waitFor();
  expect(sent('POST /auth/password/setup')).toHaveLength(1);
});

test('feedback with pictures is sent, and its answer comes as a notification', async () => {
  await phone.signIn(zhou);
  await openSetting('意见反馈');
  await field('标题').fill('图片打不开');
  await field('详细说明').fill('点开以后一直是空白。');
  phone.willPick([samplePicture('一.png'), samplePicture('二.png')]);
  await button('选择证据图片（可选，最多 6 张）').click();
  // The label changes once both pictures are chosen; sending earlier could leave them out.
  await button(/^已选择 2 张/).waitFor();
  await button('提交平台受理').click();
  await text('已提交 2 张证据图片').waitFor();

  // Makes the reply happen now, so the test needn't wait for it.
  world.later.decide('feedback reply');
  await tab('动态').click();
  await text('你的反馈有了回复').waitFor();
});
