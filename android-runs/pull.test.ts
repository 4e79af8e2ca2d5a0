import { expect } from 'vitest';

import { idOf } from '../sandbox/ids';
import { createSandbox } from '../sandbox/sandbox';
import { namesOf } from './hands';
import { test } from './phone';

test.for([
  ['我的订单', { screen: 'orders' }, 'GET /orders/mine/page'],
  ['当前社群的图文、活动与课堂', { screen: 'communities' }, 'GET /communities/{id}/posts/page'],
  ['动态已同步', { screen: 'notifications' }, 'GET /me/notifications/page'],
] as const)(
  'a pull on %s reads one page, however far the member has read',
  async ([title, route, path], { start }) => {
    const sandbox = createSandbox();
    const { accounts, notifications, pastOrders, posts, communities } = sandbox.world;
    const [order] = pastOrders;
    const [post] = posts.of(communities.reading.id);
    for (let more = 0; more < 90; more++) {
      pastOrders.push({ ...order!, id: idOf(`order ${more}`), orderNo: `ZT${more}` });
      posts.all.push({ ...post!, id: idOf(`post ${more}`) });
      notifications.tell(accounts.lin.id, { category: 'system', title: '维护', body: '今晚两点。' });
    }
    const phone = start({ sandbox });
    await phone.open(route);
    await phone.find(title);
    const list = () => phone.visible().findLast((box) => box.view.name === 'RCTScrollView')!.view;
    const reads = () => sandbox.sent(path).length;
    for (let times = 0; times < 20; times++) {
      phone.views.scroll(list(), Infinity);
      await phone.rest();
    }
    phone.views.scroll(list(), 0);
    await phone.rest();
    const before = reads();
    expect(before).toBeGreaterThan(8);
    const refresher = phone.visible().findLast(({ view }) => /Refresh/.test(view.name))!;
    phone.views.send(refresher.view, 'topRefresh');
    await expect.poll(reads).toBeGreaterThan(before);
    await phone.rest();
    expect(reads() - before).toBe(1);
  },
);

test('a category keeps its rows, however many others are newer', async ({ start }) => {
  const phone = start();
  const { notifications, accounts } = phone.sandbox.world;
  const tell = (category: 'transaction' | 'system', title: string) =>
    notifications.tell(accounts.lin.id, { category, title, body: '已原路退回。' });
  tell('transaction', '到账');
  for (let newer = 0; newer < 45; newer++) tell('system', '维护');
  await phone.open({ screen: 'notifications' });
  const list = () => phone.visible().findLast((box) => box.view.name === 'RCTScrollView')!.view;
  for (const offset of [...Array(6).fill(Infinity), 0]) {
    phone.views.scroll(list(), offset);
    await phone.rest();
  }
  // Each card names its category too.
  phone.touch(phone.visible().find(({ view }) => namesOf(view).includes('交易'))!);
  await phone.find('到账');

  await phone.press('社群');
  for (let newer = 0; newer < 12; newer++) tell('system', '维护');
  await phone.press('动态');
  await phone.rest();
  expect(phone.shows('到账')).toBe(true);
  const refresher = phone.visible().findLast(({ view }) => /Refresh/.test(view.name))!;
  phone.views.send(refresher.view, 'topRefresh');
  await phone.rest();
  expect(phone.shows('到账')).toBe(true);
});
