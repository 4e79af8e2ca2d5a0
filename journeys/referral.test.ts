/*
 * Opens a member's promotion, then follows its link through the clipboard, a saved poster and a
 * shared one. The code is taken from the sandbox's world, and the link built from it is what the
 * clipboard and the scanned poster must both give. Saving and sharing are prepared on the phone
 * before the buttons are pressed, and the saved file is read back in the page.
 */
import jsQR from 'jsqr';
import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN } from '../src/core/settings';
import { startPhone } from './phone';

const phone = startPhone();
const { button, tab, text } = phone;

/** A saved poster in a quarter of its size, as a camera would see it. */
const pixelsOf = (name: string) =>
  phone.page.evaluate(async (fileName) => {
    const file = await (await (await navigator.storage.getDirectory()).getFileHandle(fileName)).getFile();
    const poster = await createImageBitmap(file);
    // A quarter of 1080×1440 on each side. The decoder below has to be given the same width and
    // height.
    const pen = new OffscreenCanvas(270, 360).getContext('2d')!;
    pen.drawImage(poster, 0, 0, 270, 360);
    // Joined, the 388,800 channel values leave the page as one string; the test splits them again.
    return { size: [poster.width, poster.height], pixels: pen.getImageData(0, 0, 270, 360).data.join() };
  }, name);

test('a member opens their promotion though its reply is lost, and saves a poster that scans', async () => {
  const { faults, sent, world } = phone.sandbox;
  const { zhou } = world.accounts;
  // Set before the sign-in, so the app gets a name that would end an inline script if it were put
  // there unescaped.
  zhou.nickname = '周</script>一宁';
  await phone.signIn(zhou);
  await phone.willSave();
  await tab('我的').click();
  await button('我的推广').click();

  faults.once('POST /growth/me/referral', { lost: 'after' });
  await button('开通我的推广').click();
  await text('操作未完成，请重新查询；不会自动重试开通').waitFor();
  await button('重新查询').click();
  await text('暂无邀请注册记录').waitFor();
  expect(sent('POST /growth/me/referral')).toHaveLength(1);
  const { code } = world.referrals.get(zhou.id)!;
  const link = `${PRODUCTION_WEB_ORIGIN}/r/${code}`;

  await button('复制邀请链接').click();
  await text('已复制邀请链接').waitFor();
  expect(await phone.copiedText()).toBe(link);

  await button('保存海报到相册').click();
  await text('已保存海报到相册').waitFor();
  const { size, pixels } = await pixelsOf(`zentrova-${code}.png`);
  expect(size).toEqual([1080, 1440]);
  expect(jsQR(Uint8ClampedArray.from(pixels.split(','), Number), 270, 360)?.data).toBe(link);

  await phone.willShare('shared');
  await button('分享海报').click();
  await text('已打开海报分享，是否发送以系统结果为准').waitFor();
  // A PNG starts with one byte that isn't a letter, then "PNG"; the dot stands for that byte.
  expect(await phone.sharedTexts()).toEqual([expect.stringMatching(/^.PNG/)]);
});
