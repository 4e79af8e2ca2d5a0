// One story on one sandbox: each test goes on where the one before it ended.
import { expect, test } from 'vitest';

import { approvedPayee } from '../sandbox/world/payees';
import { LEGAL_OPERATOR_NAME } from '../src/auth/legal/legalBundleFacts';
import { merchantSteps } from './merchantSteps';
import { startPhone } from './phone';
import { commonSteps } from './steps';

const phone = startPhone();
const { button, field, tab, text } = phone;
const steps = { ...commonSteps(phone), ...merchantSteps(phone) };
const { world } = phone.sandbox;

const owner = world.accounts.zhou;
const buyer = world.accounts.register('13900001234', '阿青');
const friend = world.accounts.register('13900005678', '小鹿');

const COMMUNITY = '河边夜跑团';
const MERCHANT = '河边夜跑团工作室';
const POST = '十二周半马计划';
const PLAN = '第一周只跑三次，每次三公里。';
const ACTIVITY = '冬至夜跑十公里';
const COURSE = '跑姿入门';

// All in fen, and a diamond is worth one. No share of these prices comes out even.
const RECHARGE = 20_000;
const POST_PRICE = 16_888;
const TICKET_PRICE = 4_590;
const COURSE_PRICE = 12_999;
const WITHDRAWAL = 12_345;

const typed = (fen: number) => (fen / 100).toFixed(2);
const yuan = (fen: number) => `¥${typed(fen)}`;
const percent = (rate: number, fen: number) => Math.floor((fen * rate * 10) / 1000);

/** What the merchant collects, the newest first. The platform's fee is 5% of each, the channel's 0.6%. */
const SALES = [TICKET_PRICE, COURSE_PRICE, TICKET_PRICE];
const GROSS = SALES.reduce((sum, fen) => sum + fen);
const NET = SALES.reduce((sum, fen) => sum + fen - percent(5, fen) - percent(0.6, fen), 0);
/** Diamonds go to the platform. It owes the author 90%, and holds a tenth of that back for a month. */
const EARNED = percent(90, POST_PRICE);
const RESERVE = percent(10, EARNED);
const TAX = percent(3, WITHDRAWAL);

/** What one side has read on its screen, for the other side to find on theirs. */
const checkinCodes = new Map<string, string>();
const orderNumbers = new Map<string, string>();

async function see(...lines: string[]): Promise<void> {
  for (const line of lines) await text(line).waitFor();
}

const valueOf = async (label: string) =>
  (await text(new RegExp(`^${label}：`)).innerText()).slice(label.length + 1);

/** These lines and no other like them, from the top down. */
const seeOnly = (like: RegExp, lines: string[]) =>
  expect.poll(() => text(like).allInnerTexts()).toEqual(lines);

const declare = (delivery: string) => phone.page.getByRole('radio', { name: delivery }).click();

async function join(): Promise<void> {
  await tab('社群').click();
  await field('输入社群名称、介绍或社群 ID').fill('夜跑团');
  await button(COMMUNITY).click();
  await button('免费加入').click();
  await button('退出社群').waitFor();
}

async function openInCommunity(kind: '图文' | '活动' | '课堂', title: string): Promise<void> {
  await tab('社群').click();
  await tab(kind).click();
  await text(title).click();
}

async function buyTicket(attendee: string): Promise<void> {
  await openInCommunity('活动', ACTIVITY);
  await steps.chooseTicket('标准票', attendee);
  await see(`报名金额：${yuan(TICKET_PRICE)}`);
  await steps.register();
  await steps.payWithWechat();
  checkinCodes.set(attendee, await valueOf('签到码'));
}

test('周一宁 founds a running club, and it becomes a merchant', async () => {
  await phone.signIn(owner);
  await steps.foundCommunity(COMMUNITY, '每周三晚上，沿河五公里。');
  world.later.decide('community review');
  await button('进入我的社群').click();
  await see('共 0 条内容');

  await steps.openMine('社群管理', '收款开通', '填写或补充申请资料');
  await steps.fillApplication('河边夜跑');
  await steps.submitApplication();
  world.later.decide('merchant application');
  await steps.confirm('查询微信最新状态', '当前微信申请：需要完成微信确认');
  await steps.signAtWechat();
});

test('she publishes a paid post and a run with tickets', async () => {
  await tab('发布').click();
  await steps.writePaidPost({ title: POST, teaser: '从三公里开始。', body: PLAN, yuan: typed(POST_PRICE) });
  await steps.publish();
  await text(/^图文已发布到当前社群/).waitFor();

  await steps.openPublishing('活动');
  await field('活动主题').fill(ACTIVITY);
  await field('活动介绍与参与价值').fill('跑完一起吃饺子。');
  await field('城市、地址与会场').fill('滨江公园南门');
  await field('票价（元）').fill(typed(TICKET_PRICE));
  await declare('线下现实交付');
  await steps.publish();
  await text(/^活动创建结果已确认，当前状态：已发布/).waitFor();
  await steps.startNextCreation();
});

test("the course editor won't publish what has a price, so she does it among the course operations", async () => {
  await steps.openPublishing('课程');
  await field('课程主题').fill('跑姿进阶');
  await field('课程介绍').fill('留到以后再讲。');
  await field('价格（元）').fill(typed(COURSE_PRICE));
  await declare('线上虚拟交付');
  for (const step of ['保存概览并编辑课件', '确认提交', '打开原内容', '放弃并离开'])
    await button(step).click();
  await see('付费课程发布暂未开放；可保存草稿价格和预览，不会启用收费。');
  expect(await button('发布付费课程').isDisabled()).toBe(true);

  // No tap leads to this screen, and no other publishes a course with a price.
  await phone.restart(`#manageCourses/${world.posts.titled(POST).communityId}`);
  await see('课程交付 · 共 1 门');
  await field('课程名称').fill(COURSE);
  await field('课程介绍').fill('跑得轻一点。');
  await field('价格（元）').fill(typed(COURSE_PRICE));
  await declare('线上虚拟交付');
  await field('第一节标题').fill('先学会落地');
  await field('第一节图文正文').fill('脚落在身体的正下方。');
  await button('发布到当前社群').click();
  await see(`1 节 · 0 位学员 · ${yuan(COURSE_PRICE)}`);
});

test('阿青 joins, buys diamonds, and with them the post', async () => {
  await phone.signIn(buyer);
  await join();
  await steps.openMine('钻石账户', `${yuan(RECHARGE)} · ${RECHARGE} 钻`);
  await (await phone.cashierAfter(button('微信充值'))).leaveBy('付款');
  await see('已确认到账');

  await openInCommunity('图文', POST);
  await see(`可用余额：${RECHARGE} 钻`, `当前价格：${POST_PRICE} 钻`);
  expect(await text(PLAN).count()).toBe(0);
  await button('钻石支付').click();
  await button('确认').click();
  await see(PLAN);
});

test('she pays for a ticket and for the course with WeChat', async () => {
  await buyTicket(buyer.nickname);

  await openInCommunity('课堂', COURSE);
  await phone.seeCourse(COURSE);
  await button('微信购买').click();
  await steps.payWithWechat();
  await button('核对原微信订单').waitFor();
});

test('小鹿 joins too, and buys only a ticket', async () => {
  await phone.signIn(friend);
  await join();
  await buyTicket(friend.nickname);
  await openInCommunity('图文', POST);
  await see('可用余额：0 钻');
  expect(await text(PLAN).count()).toBe(0);
});

test("周一宁 checks 阿青 in with the code on her ticket, and not with 小鹿's", async () => {
  await phone.signIn(owner);
  await steps.openMine('社群管理', '活动经营', `管理活动 ${ACTIVITY}`, '报名名单');
  await see('共 2 人 · 已加载 2 人');
  const code = phone.page.getByLabel(`${buyer.nickname}的签到码`);
  const row = phone.page
    .locator('div', { has: code })
    .filter({ has: button('核销') })
    .last();
  const checkIn = row.getByRole('button', { name: '核销' });
  await code.fill(checkinCodes.get(friend.nickname)!);
  await checkIn.click();
  await text('信息未能提交，请检查填写内容后再试').last().waitFor();
  await code.fill(checkinCodes.get(buyer.nickname)!);
  await checkIn.click();
  await see('签到核销成功，已重新读取报名状态');
});

test("阿青's orders, diamonds and notifications say what she has paid", async () => {
  await phone.signIn(buyer);
  await steps.openMine('我的订单');
  const orders = [
    { title: COURSE, amount: yuan(COURSE_PRICE), method: '微信支付', payee: MERCHANT },
    { title: ACTIVITY, amount: yuan(TICKET_PRICE), method: '微信支付', payee: MERCHANT },
    { title: POST, amount: `${POST_PRICE} 钻`, method: '钻石支付', payee: LEGAL_OPERATOR_NAME },
  ];
  for (const { title, amount, method, payee } of orders) {
    await button(/^查看订单/)
      .filter({ hasText: title })
      .click();
    await see(`原订单金额：${amount}`, `支付方式：${method}`, `收款方：${payee}`, '已支付（已记录）');
    orderNumbers.set(title, await valueOf('订单号'));
    await button('返回订单列表').click();
  }
  await expect.poll(() => button(/^查看订单/).count()).toBe(orders.length);

  await steps.openMine('钻石账户');
  await seeOnly(/ · [+-]\d+ 钻$/, [`付费图文解锁 · -${POST_PRICE} 钻`, `钻石充值 · +${RECHARGE} 钻`]);
  await see(`变动后余额：${RECHARGE - POST_PRICE} 钻`);

  await tab('动态').click();
  await see(`「${ACTIVITY}」已签到，祝你玩得开心。`, `「${COURSE}」可以开始学习了。`);
  await tab('交易').click();
  await seeOnly(/已支付/, [
    `「${COURSE}」已支付 ${yuan(COURSE_PRICE)}。`,
    `「${ACTIVITY} · 标准票」已支付 ${yuan(TICKET_PRICE)}。`,
    `「${POST}」已支付 ${POST_PRICE} 钻。`,
    `「钻石充值 ${RECHARGE} 钻」已支付 ${yuan(RECHARGE)}。`,
  ]);
});

test("周一宁's notifications, books and earnings have the same sales, to the fen", async () => {
  await phone.signIn(owner);
  await tab('动态').click();
  await tab('收益').click();
  await seeOnly(/支付了/, [
    `小鹿 为「${ACTIVITY} · 标准票」支付了 ${yuan(TICKET_PRICE)}。`,
    `阿青 为「${COURSE}」支付了 ${yuan(COURSE_PRICE)}。`,
    `阿青 为「${ACTIVITY} · 标准票」支付了 ${yuan(TICKET_PRICE)}。`,
    `阿青 为「${POST}」支付了 ${POST_PRICE} 钻。`,
  ]);

  await steps.openMine('社群管理', '财务与结算');
  await see(MERCHANT, `经营收入：${yuan(GROSS)}`, `待结算：${yuan(NET)}`, '订单 3 · 对账异常 0');
  await see(
    `${COURSE} · ${orderNumbers.get(COURSE)}`,
    `${ACTIVITY} · 标准票 · ${orderNumbers.get(ACTIVITY)}`,
  );
  await seeOnly(
    /^原订单金额/,
    SALES.map((fen) => `原订单金额 ${yuan(fen)} · 已退 ¥0.00`),
  );
  await button('平台服务费').click();
  const fees = SALES.map((fen) => yuan(percent(5, fen)));
  await seeOnly(
    /^服务费 ¥/,
    fees.map((fee) => `服务费 ${fee} · 已冲回 ¥0.00 · 净额 ${fee}`),
  );

  await button('返回社群管理').click();
  await button('经营数据中心').click();
  await see('有效成员：3', '支付订单：3', `净交易额：${yuan(GROSS)}`);
  await see('1 名学员', '2 报名 · 1 到场');

  await steps.openMine('收益与提现记录');
  await see(`待结算：${yuan(EARNED)}`, '可提现余额：¥0.00');
});

test('two weeks later all is settled, and she withdraws', async () => {
  phone.letDaysPass(14);
  // This presentation has no form for a payee's real name: the platform checks it elsewhere.
  world.payees.push(approvedPayee(owner, 'personal', '周一宁', world.now()));
  await phone.restart();
  await steps.openMine('社群管理', '财务与结算');
  await see(`经营收入：${yuan(GROSS)}`, '待结算：¥0.00');

  await steps.openWithdrawal('个人提现');
  await see(`账户可提现余额：${yuan(EARNED - RESERVE)}`, `风险准备金：${yuan(RESERVE)}`);
  await field('税前申请金额（元）').fill(typed(WITHDRAWAL));
  await button('申请个人提现').click();
  await button('确认申请').click();
  await see('待管理员审核');
  world.later.decide('personal withdrawal review');
  world.later.decide('personal withdrawal transfer');
  await button('重新加载原申请').click();
  await see(`预扣税额：${yuan(TAX)}`, `净额：${yuan(WITHDRAWAL - TAX)}`);
  const number = await valueOf('申请编号');

  await phone.back();
  await see(`已提现：${yuan(WITHDRAWAL)}`, `可提现余额：${yuan(EARNED - RESERVE - WITHDRAWAL)}`);
  await tab('动态').click();
  await see('提现已到账', `申请编号 ${number}，可在“收益与提现记录”中查看。`);
});
