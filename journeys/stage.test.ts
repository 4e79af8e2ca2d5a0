import { expect, test } from 'vitest';

import { axeFindings } from './axe';
import { startPhone } from './phone';

const phone = startPhone();
const { world } = phone.sandbox;

test('each tab keeps its stack, and a link opens in its own tab', async () => {
  await phone.signIn();
  await phone.restart('#ios/profile');
  await phone.heading('个人资料').first().waitFor();
  await phone.openLink(`communities/${world.communities.reading.id}`);
  await phone.heading('社群内容').waitFor();
  await phone.tab('我的').click();
  await phone.heading('个人资料').first().waitFor();
  await phone.tab('社群').click();
  await phone.sceneBack().click();
  await phone.button('发现更多').waitFor();
});

test('leaving unsaved text asks first', async () => {
  await phone.restart('#ios/bench/scene');
  await phone.field('useIOSUnsavedChanges').fill('还没写完');
  await phone.sceneBack().click();
  await phone.button('继续编辑').click();
  expect(await phone.field('useIOSUnsavedChanges').inputValue()).toBe('还没写完');
  await phone.sceneBack().click();
  await phone.button('放弃修改').click();
  await phone.communitySwitcher().waitFor();
});

test('the widgets change their appearance together with the iOS texts', async () => {
  await phone.restart('#ios/bench/scene');
  await phone.text('浅色').click();
  const colourOf = (text: string) => phone.text(text).evaluate((shown) => getComputedStyle(shown).color);
  await expect.poll(() => colourOf('theme.colors.text')).toBe('rgb(27, 37, 33)');
  expect(await colourOf('useIOSDesign')).toBe('rgb(23, 33, 39)');
  expect(await axeFindings(phone.page)).toEqual([]);
});
