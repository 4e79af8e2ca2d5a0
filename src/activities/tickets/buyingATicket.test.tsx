import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { endRegistration, register } from '../../../sandbox/world/registrations';
import { answer, isEnabled, leaveAndReturn, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { connectWechat } from '../../core/testing/wechat';
import { watchUnsavedEdits } from '../../navigation/testing/watchUnsavedEdits';
import { installNativeModule } from '../../platform/nativeModules.web';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { AndroidActivitiesScreen } from '../page/AndroidActivitiesScreen';
import { ticketOnSale } from '../testing/ticketOnSale';
import { AndroidActivityCashPurchase } from './AndroidActivityCashPurchase';
import { AndroidPaidActivityEntry } from './AndroidPaidActivityEntry';

const REGISTER = 'POST /activities/{id}/register';
const see = (text: string | RegExp) => screen.findByText(text);
const tap = async (text: string) => press(await see(text));

async function setUp() {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const sale = ticketOnSale(sandbox, await sandbox.signIn());
  const { wrapper, asksOn } = watchUnsavedEdits();
  const callbacks = { onOrders: vi.fn(), onMyActivities: vi.fn(), onStored: vi.fn(), onBusyChange: vi.fn() };
  return {
    ...sandbox,
    ...sale,
    props: { ...sale.onPage, ...sale.attendee, ...callbacks, onRefresh: vi.fn(async () => {}) },
    registerElsewhere: () => register(sandbox.world, sale.account, sale.activity),
    asksBeforeLeaving: () => asksOn('activities'),
    showPage() {
      connectWechat();
      render(<AndroidActivitiesScreen {...sale.onPage} navigate={vi.fn()} />, { wrapper });
    },
  };
}

const chooseTicket = async () => press(await screen.findByRole('radio', { name: '学员票' }));

async function askToRegister() {
  await chooseTicket();
  await tap('报名并核对付款');
  await see('请填写参加人姓名和有效手机号');
  type('参加人姓名', '林晓');
  type('参加人手机号', '13912345678');
  await tap('报名并核对付款');
}

async function goToWechat() {
  await tap('查看付款信息');
  await tap('确认并前往微信');
}

test('a registration that was lost is sent again on request, paid, and shows its check-in code', async () => {
  const { showPage, faults, world, sent, activity, asksBeforeLeaving } = await setUp();
  const question = { key: 'dialect', label: '会说的方言', type: 'text', required: true } as const;
  activity.registrationFields = [{ ...question, placeholder: '', options: [] }];
  showPage();
  await chooseTicket();
  type('会说的方言', '吴语');
  await askToRegister();
  faults.once(REGISTER, { lost: 'before' });
  expect(asksBeforeLeaving()).toBe(true);
  await answer('确认报名');
  await see('上次报名结果尚未确认，请查看我的活动；不会自动重报或付款。');
  expect(asksBeforeLeaving()).toBe(false);
  // The page's own card has a button of this name too.
  await press(screen.getAllByText('核对原报名').at(-1)!);
  await tap('恢复同一原报名请求');
  await answer('确认恢复原请求');
  await see('报名状态：待支付');
  world.cashier.next = ['pay'];
  await goToWechat();
  await see(/^签到码：\w+$/);
  expect(world.cashier.payments).toBe(1);
  expect(sent(REGISTER)).toMatchObject(Array(2).fill({ body: { formAnswers: { dialect: '吴语' } } }));
});

test('a yes does not count for a name that has changed under the question', async () => {
  const { showPage, sent, ticket } = await setUp();
  showPage();
  await askToRegister();
  type('参加人姓名', '别人');
  await answer('确认报名');
  expect(isEnabled('报名并核对付款')).toBe(true);

  await tap('报名并核对付款');
  ticket.priceMinor = 5000;
  await answer('确认报名');
  await see('票价已变化，请刷新活动后重新确认');
  expect(sent(REGISTER)).toEqual([]);
});

test('a seat from another phone can still be paid after a look into WeChat', async () => {
  const { showPage, registerElsewhere, world } = await setUp();
  registerElsewhere();
  showPage();
  await see('确认报名后将预留名额，再核对金额和收款方；不会立即扣款。');
  await tap('核对这笔报名');
  world.cashier.next = ['cancel', 'pay'];
  await goToWechat();
  await see('原订单尚未确认付款，可重新核对付款信息；请勿重复下单。');
  await goToWechat();
  await see(/^签到码：\w+$/);
  expect([world.payments.sales.length, world.cashier.payments]).toEqual([1, 1]);
});

test('a seat taken elsewhere under another ticket while this phone asks can be paid here', async () => {
  const { showPage, world, account, activity, ticket } = await setUp();
  const other = { ...ticket, id: crypto.randomUUID(), name: '早鸟票', priceMinor: 3000 };
  activity.tickets.push(other);
  showPage();
  await askToRegister();
  register(world, account, activity, other);
  await answer('确认报名');
  await see('操作未完成，请刷新原记录后重试');
  await leaveAndReturn();
  await see('报名状态：待支付');
  world.cashier.next = ['pay'];
  await goToWechat();
  await see(/^签到码：\w+$/);
});

test('a seat that was taken over and has ended can be cleared away though its ticket has changed', async () => {
  const { showPage, registerElsewhere, world, ticket } = await setUp();
  const held = registerElsewhere();
  showPage();
  await see(/^确认报名后将预留名额/);
  await tap('核对这笔报名');
  await see('继续将创建待付款订单，不会立即扣款。');
  endRegistration(world, held);
  ticket.priceMinor = 5000;
  await leaveAndReturn();
  await chooseTicket();
  await tap('重新选择报名');
  await see('报名并核对付款');
});

test('after such a seat has ended, the member can choose again, also a free ticket', async () => {
  const { showPage, registerElsewhere, world, activity, ticket } = await setUp();
  const held = registerElsewhere();
  activity.tickets.push({ ...ticket, id: crypto.randomUUID(), name: '旁听票', priceMinor: 0 });
  showPage();
  await see(/^确认报名后将预留名额/);
  await tap('核对这笔报名');
  await see('继续将创建待付款订单，不会立即扣款。');
  endRegistration(world, held);
  await leaveAndReturn();
  await chooseTicket();
  await tap('重新选择报名');
  await see('报名并核对付款');
  await press(await screen.findByRole('radio', { name: '旁听票' }));
  expect(isEnabled('确认免费报名')).toBe(true);
});

test('when the page can’t be read again after a reservation, it says so in the place of the panel', async () => {
  const { showPage, faults, world, account, activity } = await setUp();
  showPage();
  await askToRegister();
  faults.once(REGISTER, { lost: 'before' });
  await answer('确认报名');
  await see(/^上次报名结果尚未确认/);
  await press(screen.getAllByText('核对原报名').at(-1)!);
  await tap('恢复同一原报名请求');
  faults.once('GET /me/activities', { refuse: 409 });
  await answer('确认恢复原请求');
  await see('状态或名额已变化，请刷新原记录，勿重复提交');
  expect(screen.queryByText('核对原报名')).toBeNull();
  expect(world.registrations.live(account.id, activity.id)?.status).toBe('pending_payment');
});

test('money for a seat that has gone meanwhile is sent back, and no code shows', async () => {
  const { showPage, registerElsewhere, world } = await setUp();
  const held = registerElsewhere();
  showPage();
  await see(/^确认报名后将预留名额/);
  await tap('核对这笔报名');
  await tap('查看付款信息');
  await see('确认并前往微信');
  const sale = world.payments.sales[0]!;
  const { deliver } = sale;
  // The seat goes while the member is at the cashier; any earlier, the server wouldn't let them pay.
  sale.deliver = (...paid) => {
    endRegistration(world, held);
    deliver(...paid);
  };
  world.cashier.next = ['pay'];
  await tap('确认并前往微信');
  await see('选择票种');
  expect([world.cashier.payments, sale.order.status]).toEqual([1, 'refunded']);
  expect(screen.queryByText(/^签到码/)).toBeNull();
});

test('a paid order is no seat until the server says so', async () => {
  const { props, world } = await setUp();
  connectWechat();
  render(<AndroidActivityCashPurchase {...props} />);
  await tap('报名并核对付款');
  await answer('确认报名');
  await tap('查看付款信息');
  await see('确认并前往微信');
  world.payments.sales[0]!.deliver = () => {};
  world.cashier.next = ['pay'];
  props.onRefresh.mockClear();
  await tap('确认并前往微信');
  await see('原订单已付款，内容暂未刷新，请查看原订单，不要再次付款。');
  expect(props.onRefresh).not.toHaveBeenCalled();
});

test('without WeChat a known seat can only be checked', async () => {
  const { props, registerElsewhere } = await setUp();
  installNativeModule('ZtvWechatAppPay', null);
  props.onRefresh.mockRejectedValueOnce(new Error('offline'));
  render(<AndroidActivityCashPurchase {...props} existingRegistration={registerElsewhere()} />);
  await see('当前版本尚未开放活动微信付款，不会报名或扣款。');
  await tap('核对这笔报名');
  await see('报名记录未刷新成功，请稍后重新核对；不会重新报名或付款。');
  await tap('核对这笔报名');
  await see('报名记录已刷新，请以当前状态为准。');
  expect(screen.queryByText('重新核对活动购买资格')).toBeNull();
});

test('an entry without a runtime only reads, and one without a price shows nothing to press', async () => {
  const { props } = await setUp();
  const { rerender } = render(<AndroidPaidActivityEntry {...props} enabled />);
  await see(/^确认报名后将预留名额/);
  expect(isEnabled('报名并核对付款')).toBe(false);
  rerender(<AndroidPaidActivityEntry {...props} amountMinor={0} />);
  await see('报名资料暂不完整，请刷新活动后再试。');
  expect(screen.queryByRole('button')).toBeNull();
});
