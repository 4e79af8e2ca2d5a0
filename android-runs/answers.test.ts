import { expect } from 'vitest';

import { test } from './phone';

test('the page scrolls up to the answer of a button at its end', async ({ start }) => {
  const phone = start();
  const { id } = phone.sandbox.world.communities.reading;
  await phone.open({ screen: 'communitySettings', entityId: id });
  await phone.type('社群名称', '城南夜读会');
  const page = await phone.pageOf('保存社群设置');
  phone.views.scroll(page.view, Infinity);
  await phone.press('保存社群设置');
  await phone.press('确认保存');
  const answer = /^社群资料和规则已保存/;
  await phone.find(answer);
  await expect.poll(async () => (await phone.find(answer)).top).toBeGreaterThan(page.top);
});

test('the button that asks for more posts in vain stays under the finger', async ({ start }) => {
  const phone = start();
  const page = await phone.pageOf(/^点赞/);
  for (let times = 0; times < 9; times++) phone.sandbox.faults.once('GET /plaza', { refuse: 500 });
  for (const _ of ['to the last post', 'to the button']) {
    await phone.rest();
    phone.views.scroll(page.view, Infinity);
  }
  const { top } = await phone.find('重新加载');
  await phone.press('重新加载');
  expect((await phone.find('重新加载')).top).toBe(top);
});

test('withdrawals whose next page is refused are never called none', async ({ start }) => {
  const phone = start();
  const { faults } = phone.sandbox;
  const PAGE = 'GET /me/withdrawals/page';
  faults.once(PAGE, { late: 0 });
  faults.once(PAGE, { refuse: 403 });
  await phone.open({ screen: 'earnings' });
  const page = await phone.pageOf(/^共 13 条/);
  // The next request has no answer yet when the member comes by the end again.
  const answer = faults.hold(PAGE);
  for (const offset of [2000, 4000, 0, 4000]) {
    phone.views.scroll(page.view, offset);
    await phone.rest();
  }
  await phone.find('未获得授权，请联系管理员或社群主');
  expect(phone.shows('暂无提现记录')).toBe(false);
  answer();
});
