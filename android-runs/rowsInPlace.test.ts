import { expect } from 'vitest';

import { idOf } from '../sandbox/ids';
import { createSandbox } from '../sandbox/sandbox';
import { test } from './phone';
import { withParents } from './views/layOut';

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
  const { view } = withParents(await phone.find('待审核')).find((box) => box.view.name === 'RCTScrollView')!;
  for (let times = 0; times < 3; times++) {
    phone.views.scroll(view, Infinity);
    await phone.rest();
  }
  const placeOf = async (name: string) => (await phone.find(`通过 ${name}`)).top;
  phone.views.scroll(view, 4000);
  await phone.rest();
  const place = await placeOf(above!);
  await phone.press(`通过 ${decided}`);
  await phone.press('确认');
  await phone.press('确认提交');
  await phone.find('审核结果已确认');
  await phone.rest();
  expect(await placeOf(above!)).toBe(place);
  expect(phone.shows(`通过 ${decided}`)).toBe(false);
});

test('a next page of invoices that is lost leaves the last ones in sight', async ({ start }) => {
  const phone = start();
  const { faults } = phone.sandbox;
  faults.once('GET /invoices/me/page', { late: 0 });
  faults.once('GET /invoices/me/page', { refuse: 409 });
  await phone.open({ screen: 'orders', entityId: 'after-sales:invoices' });
  const { view } = withParents(await phone.find('我的发票')).find(
    (box) => box.view.name === 'RCTScrollView',
  )!;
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
  const { view } = withParents(await phone.find('刷新记录')).find(
    (box) => box.view.name === 'RCTScrollView',
  )!;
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
