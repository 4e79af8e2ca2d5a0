import { setTimeout as pause } from 'node:timers/promises';

import { expect } from 'vitest';

import { idOf } from '../sandbox/ids';
import { createSandbox } from '../sandbox/sandbox';
import { LOOK_MS } from '../src/ui/useSeen';
import { namesOf } from './hands';
import { type Phone, test } from './phone';
import { type Box, withParents } from './views/layOut';
import type { View } from './views/view';

/** To the end of the list, which goes on each time. */
async function readOn(phone: Phone, page: View, times = 3): Promise<void> {
  for (let time = 0; time < times; time++) {
    phone.views.scroll(page, Infinity);
    await phone.rest();
  }
}

test('a decision far down the applications moves none of those above it', async ({ start }) => {
  const sandbox = createSandbox();
  const { joinApplications, accounts, communities } = sandbox.world;
  const waiting = joinApplications.filter(({ status }) => status === 'pending');
  for (let more = 0; more < 15; more++)
    joinApplications.push({ ...waiting[0]!, id: idOf(`application ${more}`) });
  // The newest stand first.
  const [decided, above] = waiting.slice(9).map(({ applicantId }) => accounts.byId(applicantId)!.nickname);

  const phone = start({ sandbox, as: accounts.named('石头哥') });
  await phone.open({ screen: 'joinApplications', entityId: communities.hiking.id });
  const { view } = await phone.pageOf('待审核');
  await readOn(phone, view);
  const placeOf = async (name: string) => (await phone.find(`通过 ${name}`)).top;
  phone.views.scroll(view, 4000);
  await phone.rest();
  const place = await placeOf(above!);
  await phone.press(`查看申请 ${above}`);
  await phone.press('返回申请列表');
  expect(await placeOf(above!)).toBe(place);
  await phone.press(`通过 ${decided}`);
  await phone.press('确认');
  await phone.press('确认提交');
  await phone.find('审核结果已确认');
  await phone.rest();
  expect(await placeOf(above!)).toBe(place);
  expect(phone.shows(`通过 ${decided}`)).toBe(false);
});

test('an application opens in sight, though what has been reviewed stands above it', async ({ start }) => {
  const sandbox = createSandbox();
  const { accounts, communities } = sandbox.world;
  const phone = start({ sandbox, as: accounts.named('石头哥') });
  await phone.open({ screen: 'joinApplications', entityId: communities.hiking.id });
  const next = async () => namesOf((await phone.find(/^通过 /)).view)[0]!.slice(3);
  for (let reviewed = 1; reviewed <= 5; reviewed++) {
    await phone.press(`通过 ${await next()}`);
    await phone.press('确认');
    await phone.press('确认提交');
    await phone.find(`原审核记录（${reviewed}）`);
    await phone.rest();
  }
  const { view } = await phone.pageOf('待审核');
  phone.views.scroll(view, 600);
  await phone.rest();
  const name = await next();
  await phone.press(`查看申请 ${name}`);
  await phone.find(`${name} · 申请详情`);
  expect((await phone.find('返回申请列表')).top).toBeLessThan((await phone.find('广场')).top);
});

test('a reviewer who comes again from the members finds the applications at their top', async ({ start }) => {
  const sandbox = createSandbox();
  const { accounts, communities } = sandbox.world;
  const phone = start({ sandbox, as: accounts.named('石头哥') });
  await phone.open({ screen: 'management', entityId: `${communities.hiking.id}|members` });
  await phone.press('入群申请');
  const filter = await phone.find('待审核');
  const { view } = await phone.pageOf('待审核');
  phone.views.scroll(view, 900);
  await phone.rest();
  await phone.back();
  await phone.press('入群申请');
  expect((await phone.find('待审核')).top).toBe(filter.top);
});

test.for([
  ['核销', '请输入有效的8至64位签到码', 'manageActivities', 'reading', ['管理活动 冬日旧书市集', '报名名单']],
  [/^拒绝 /, '拒绝申请请填写至少两个字的原因', 'joinApplications', 'hiking', []],
] as const)('%s at the end of the window is answered in sight', async (row, { start }) => {
  const [button, reason, screen, community, steps] = row;
  const sandbox = createSandbox();
  const { accounts, communities } = sandbox.world;
  const phone = start({ sandbox, as: community === 'hiking' ? accounts.named('石头哥') : accounts.lin });
  await phone.open({ screen, entityId: communities[community].id });
  for (const step of steps) await phone.press(step);
  const { view } = await phone.pageOf(button);
  await readOn(phone, view);
  const bar = phone.visible().find((box) => box.view.props.testID === 'tab-plaza')!;
  const around = withParents(await phone.find(button));
  const place = around.findIndex((box) => box.view.tag === view.tag);
  const [pressed, content, page] = [around[0]!, around[place - 1]!, around[place]!];
  phone.views.scroll(view, page.top - content.top + pressed.top + pressed.height - bar.top);
  await phone.rest();
  await phone.press(button);
  await pause(LOOK_MS + 100);
  const isInSight = ({ top, height }: Box) => top >= page.top && top + height <= bar.top;
  const seen = phone.visible().filter(isInSight);
  expect(seen.flatMap((box) => namesOf(box.view))).toContain(reason);
});

test('a guest whose code is refused stays in place, and the reason stands beside them', async ({ start }) => {
  const phone = start();
  await phone.open({ screen: 'manageActivities', entityId: phone.sandbox.world.communities.reading.id });
  await phone.press('管理活动 冬日旧书市集');
  await phone.press('报名名单');
  const { view } = await phone.pageOf('报名与签到记录');
  await readOn(phone, view);
  const field = '阿桂的签到码';
  for (const [code, reason, lost] of [
    ['12345', '请输入有效的8至64位签到码'],
    ['12345678', '信息未能提交，请检查填写内容后再试'],
    ['12345678', '网络连接不稳定，请检查网络后重试', 'GET /account/access-context'],
  ] as const) {
    if (lost) phone.sandbox.faults.once(lost, { lost: 'before' });
    await phone.type(field, code);
    const { top } = await phone.find(field);
    await phone.press('核销');
    await pause(LOOK_MS + 100);
    expect((await phone.find(reason)).top).toBeGreaterThan(top);
    expect(Math.abs((await phone.find(field)).top - top)).toBeLessThan(2);
  }
});

test('another kind of withdrawals is chosen at the top of the page, though it has none', async ({
  start,
}) => {
  const phone = start();
  await phone.open({ screen: 'earnings' });
  await phone.find(/^共 13 条/);
  const { view } = await phone.pageOf('收益与提现记录');
  phone.views.scroll(view, (await phone.find('企业提现')).top - 130);
  await phone.rest();
  const { top } = await phone.find('企业提现');
  for (const kind of ['企业提现', '个人提现', '历史记录']) {
    await phone.press(kind);
    expect(Math.abs((await phone.find('企业提现')).top - top)).toBeLessThan(2);
  }
});

test('a next page of invoices that is lost leaves the last ones in sight', async ({ start }) => {
  const phone = start();
  const { faults } = phone.sandbox;
  faults.once('GET /invoices/me/page', { late: 0 });
  faults.once('GET /invoices/me/page', { refuse: 409 });
  await phone.open({ screen: 'orders', entityId: 'after-sales:invoices' });
  const { view } = await phone.pageOf('我的发票');
  const lastAfter = async (offset: number) => {
    phone.views.send(view, 'topScrollBeginDrag', { contentOffset: { x: 0, y: offset } });
    phone.views.scroll(view, offset);
    await phone.rest();
    return (await phone.find(/^FP/)).top;
  };
  for (const offset of [1000, 2000, 3000]) await lastAfter(offset);
  const place = await lastAfter(3700);
  expect(phone.shows('重新加载发票')).toBe(false);
  expect(Math.abs((await lastAfter(4000)) + 300 - place)).toBeLessThan(200);
  expect(phone.shows('重新加载发票')).toBe(true);
});

test('more refunds that can’t be read move none of those above', async ({ start }) => {
  const sandbox = createSandbox();
  const { refunds, accounts } = sandbox.world;
  for (const refund of refunds.ofBuyer(accounts.lin.id))
    refunds.all.push({ ...refund, id: idOf(`again ${refund.id}`) });
  const phone = start({ sandbox });
  await phone.open({ screen: 'orders', entityId: 'after-sales:refunds' });
  const { view } = await phone.pageOf('刷新记录');
  for (const offset of [700, 1400]) {
    phone.views.scroll(view, offset);
    await phone.rest();
  }
  const placeOfLast = async () => (await phone.find(/^RF/)).top;
  const place = await placeOfLast();
  sandbox.faults.once('GET /refunds/mine/page', { refuse: 409 });
  await phone.press('加载更多记录');
  await phone.find(/当前仅保留已加载记录/);
  expect(await placeOfLast()).toBe(place);
});

test('back from an activity, an organiser finds the list where it was', async ({ start }) => {
  const phone = start();
  const { reading } = phone.sandbox.world.communities;
  await phone.open({ screen: 'manageActivities', entityId: reading.id });
  const { view } = await phone.pageOf('活动经营管理');
  await readOn(phone, view);
  const activity = '管理活动 冬日旧书市集';
  const { top } = await phone.find(activity);
  for (const goBack of [phone.back, () => phone.press('返回活动列表')]) {
    await phone.press(activity);
    await goBack();
    expect((await phone.find(activity)).top).toBe(top);
  }
});

test('a look at another app leaves a form and a list where they were', async ({ start }) => {
  const phone = start();
  const { id } = phone.sandbox.world.activities.titled('北坡环线新手队');
  for (const [route, step, name] of [
    [{ screen: 'activities', entityId: id }, '名额', '紧急联系人'],
    [{ screen: 'orders', entityId: 'after-sales:refunds' }, '刷新记录', /^申请时间/],
  ] as const) {
    await phone.open(route);
    await phone.press(step);
    const { view } = await phone.pageOf(name);
    phone.views.scroll(view, 700);
    await phone.rest();
    const { top } = await phone.find(name);
    await phone.setAppState('background');
    await phone.setAppState('active');
    expect((await phone.find(name)).top).toBe(top);
  }
});

test.for([
  ['a write is under way', 'DELETE /users/{id}/block'],
  ['its outcome is read', 'GET /me/blocked-users'],
] as const)(
  'what has come of a press is in sight, though the member left while %s',
  async ([, route], { start }) => {
    const sandbox = createSandbox();
    const { faults, sent, world } = sandbox;
    const phone = start({ sandbox, as: world.accounts.chen });
    await phone.open({ screen: 'settings', entityId: 'blocked-users' });
    const { view } = await phone.pageOf('解除屏蔽');
    phone.views.scroll(view, Infinity);
    await phone.press('解除屏蔽');
    const before = sent(route).length;
    faults.hold(route);
    void phone.press('解除屏蔽');
    await expect.poll(() => sent(route)).toHaveLength(before + 1);
    await phone.setAppState('background');
    await phone.setAppState('active');
    await phone.rest();
    const answer = await phone.find(/^已.*。$/);
    expect(answer.top).toBeGreaterThan(0);
  },
);

test('a notification that is deleted under another category moves none of the others', async ({ start }) => {
  const phone = start();
  const { notifications, accounts } = phone.sandbox.world;
  for (let place = 0; place < 9; place++)
    notifications.tell(accounts.lin.id, {
      category: 'transaction',
      title: `到账 ${place}`,
      body: '已原路退回。',
    });
  await phone.open({ screen: 'notifications' });
  await phone.find('到账 4');
  // Each card names its category too.
  phone.touch(phone.visible().find(({ view }) => namesOf(view).includes('交易'))!);
  await phone.rest();
  const { view } = await phone.pageOf('动态已同步');
  phone.views.scroll(view, 900);
  await phone.rest();
  const { top } = await phone.find('到账 4');
  await phone.press('删除');
  await phone.press('删除');
  await phone.find('动态已从你的列表中删除。');
  await phone.rest();
  expect((await phone.find('到账 4')).top).toBe(top);
  phone.touch(phone.visible().find(({ view }) => namesOf(view).includes('全部'))!);
  await phone.rest();
  phone.views.scroll(view, 900);
  await phone.rest();
  const before = (await phone.find('到账 4')).top;
  await phone.press('标为已读');
  await phone.rest();
  expect(phone.shows('动态已从你的列表中删除。')).toBe(false);
  expect((await phone.find('到账 4')).top).toBe(before);
});

test('posts that a swipe has left far down are still there after a look at another app', async ({
  start,
}) => {
  const sandbox = createSandbox();
  const { posts, communities } = sandbox.world;
  const [post] = posts.of(communities.reading.id);
  const add = (title: string) => posts.all.unshift({ ...post!, id: idOf(title), title });
  for (let place = 10; place < 50; place++) add(`第${place}篇`);
  const phone = start({ sandbox });
  await phone.open({ screen: 'communities' });
  const { view } = await phone.pageOf('当前社群的图文、活动与课堂');
  await readOn(phone, view, 2);
  async function swipe(from: number, to: number): Promise<void> {
    for (const [name, pageX] of Object.entries({ Start: from, Move: to, End: to })) {
      const finger = { pageX, pageY: 400, identifier: 0, target: view.tag, timestamp: Date.now() };
      const touches = name === 'End' ? [] : [finger];
      phone.views.send(view, `topTouch${name}`, { ...finger, touches, changedTouches: [finger] });
    }
    await phone.rest();
  }
  const { top } = await phone.find('第30篇');
  await swipe(300, 100);
  expect(phone.shows('第30篇')).toBe(false);
  add('刚写好的一篇');
  await phone.setAppState('background');
  await phone.setAppState('active');
  await swipe(100, 300);
  expect((await phone.find('第30篇')).top).toBe(top);
});
