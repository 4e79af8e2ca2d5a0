import { expect, test } from 'vitest';

import { startPhone } from './phone';

const phone = startPhone();
const { button, tab, text } = phone;

test.each([
  ['plaza', 'GET /plaza', () => [tab('广场')]],
  ["community's page", 'GET /communities/{id}/posts/page', () => [tab('社群')]],
  ['directory', 'GET /communities/page', () => [tab('社群'), button('发现更多')]],
])('the end of the %s tells that more could not be loaded, and asks again', async (_, route, way) => {
  const { faults } = phone.sandbox;
  await phone.signIn();
  for (const step of way()) await step.click();
  await phone.rest();
  for (let times = 0; times < 9; times++) faults.once(route, { refuse: 500 });
  const sentence = text('暂时无法加载，请稍后刷新重试');
  await phone.scrollTo(sentence);

  faults.clear();
  await button('重新加载').click();
  await phone.rest();
  expect(await sentence.count()).toBe(0);
});
