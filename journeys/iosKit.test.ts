/*
 * Checks parts that many screens rely on: the scroll position of each tab, the appearance settings
 * and the embedded verification page. The tests share one phone but each starts with a restart at
 * its own address. Positions and settings are read from the rendered page, and the settings once
 * more after another restart.
 */
import { expect, test } from 'vitest';

import { axeFindings } from './axe';
import { startPhone } from './phone';

const phone = startPhone();

test('a list of the kit comes back to the place of each key', async () => {
  await phone.restart('#gallery?page=ios');
  await phone.tab('社群').click();
  const list = phone.page.getByTestId('virtualized-screen');
  // Finds the list anew at each call, so after a change of tab it reads the list that is then on
  // show.
  const offset = () => list.evaluate(({ scrollTop }) => scrollTop);
  await phone.page.getByText('第 20 条').waitFor();
  await list.evaluate((element) => (element.scrollTop = 1200));
  await phone.tab('我的').click();
  await expect.poll(offset).toBe(0);
  await phone.tab('社群').click();
  await expect.poll(offset).toBe(1200);
});

test('each appearance can be read, and the last choice outlives the app', async () => {
  await phone.signIn();
  await phone.restart('#ios/bench/appearance');
  await phone.text('外观').click();
  for (const style of ['浅色', '暗色', '魔色']) {
    await phone.page.getByRole('radio', { name: style }).click();
    await phone.text('外观保存在此设备').waitFor();
    expect(await axeFindings(phone.page)).toEqual([]);
  }

  const track = (await phone.page.getByRole('slider', { name: '透明度' }).boundingBox())!;
  const { mouse } = phone.page;
  await mouse.move(track.x + track.width / 2, track.y + 20);
  await mouse.down();
  // The value follows the position along the track. On a track 300 wide the drag goes from 150 to
  // 240, and 240 / 300 gives the 80% expected below. It has to appear while the button is still
  // down.
  await mouse.move(track.x + track.width * 0.8, track.y + 20, { steps: 5 });
  await phone.text('透明度 · 80%').waitFor();
  await mouse.up();
  // Uses the width of the first track, so 20% comes out only if both sliders are equally wide.
  await phone.page
    .getByRole('slider', { name: '磨砂强度' })
    .click({ position: { x: track.width * 0.2, y: 20 } });
  await phone.text('磨砂强度 · 20%').waitFor();
  await phone.text('外观保存在此设备').waitFor();

  await phone.restart('#ios/bench/appearance');
  await phone.text('外观').click();
  await phone.text('透明度 · 80%').waitFor();
  await phone.text('磨砂强度 · 20%').waitFor();
});

test('the site’s page verifies, also after a failed load and a lost reply', async () => {
  const { faults, world } = phone.sandbox;
  Object.assign(world.verification.work, { challengeCount: 2, challengeDifficulty: 2 });
  await phone.signIn();
  faults.once('GET /security-verification', { refuse: 503 });
  faults.once('POST /auth/human-verification/verify', { lost: 'after' });
  await phone.restart('#ios/bench/verification');
  // The order matches the two faults. The refused page gives the first message, and the retry
  // loads the page but loses the reply to its verification, which gives the second. The last retry
  // meets no fault.
  for (const failure of ['安全验证连接中断，请重新连接（N01）', '安全验证暂未完成，请重新验证（B01）']) {
    await phone.text(failure).waitFor();
    await phone.text('验证失败，点一下重试').click();
    await phone.page.frameLocator('iframe').getByText('点击完成安全验证').click();
  }
  await phone.text('安全验证已通过').waitFor();
});
