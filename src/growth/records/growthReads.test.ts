import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { batchView, redemptionsOf } from '../../../sandbox/world/redemptions';
import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { GrowthAccessError } from '../growthReadAccess';
import { createGrowthReadClient } from './createGrowthReadClient';
import type { GrowthListKind } from './growthLists';
import { GROWTH_READERS, readGrowthConfig, readGrowthPage } from './growthReplies';

const { world } = createSandbox();
const { growth, contributions } = world;
const communityId = world.communities.reading.id;
const batch = world.redemptions.batches[0]!;
const AT = '2025-03-01T10:20:30+08:00';
const UTC = '2025-03-01 02:20 UTC';
const INCOMPLETE = '记录信息暂不完整，请重新加载';
const CHANGED = '查看权限已变化，请重新进入社群后再试';

const SAMPLES: Record<GrowthListKind, [item: object, lines: string[]]> = {
  promoters: [
    { ...growth.promoters[0], nickname: '何其', inviteCode: 'AB12', createdAt: AT },
    ['已授权', '推广码：AB12', `授权时间：${UTC}`],
  ],
  bindings: [
    { ...growth.bindings[0], correctionReason: '', boundAt: AT },
    ['通过推广链接绑定', `绑定时间：${UTC}`],
  ],
  orders: [
    { ...growth.orders[0], orderNo: 'N1', createdAt: AT },
    ['订单号：N1', '待完成交付', '推广佣金：¥12.80', '可分配净额：¥128.00', UTC],
  ],
  periods: [
    { ...contributions.periods[0], startsAt: AT, endsAt: AT, publicRule: '', evidenceRequirement: '照片' },
    [
      '提交期开放',
      `${UTC} 至 ${UTC}`,
      '本期预算：¥800.00',
      '个人上限：¥200.00',
      '已核定积分：0',
      '',
      '证据要求：照片',
    ],
  ],
  events: [
    { ...contributions.events[2], createdAt: AT },
    ['运营贡献', '已核验', '申报积分：120', '核定积分：100', '按签到时长核定。', UTC],
  ],
  personalEvents: [
    { ...contributions.events[1], createdAt: AT },
    ['运营贡献', '待核验', '申报积分：60', '核定积分：尚未核定', UTC],
  ],
  rewards: [
    { ...contributions.rewards[0], periodId: batch.id, settledAt: AT },
    [
      '已结算',
      '积分：150',
      '奖励总额：¥150.00',
      '保留金额：¥30.00',
      '本条可提金额：¥120.00',
      '已冲回：¥0.00',
      UTC,
    ],
  ],
  creationCodes: [
    { ...growth.creationCodes[1], settlementEligibleAt: null, activatedAt: AT, createdAt: AT },
    ['已激活', '激励金额：¥30.00', '结算资格时间：尚未发生', `激活时间：${UTC}`, `购买时间：${UTC}`],
  ],
  batches: [
    { ...batchView(world, batch), validFrom: AT, validUntil: AT },
    ['课程兑换码', '抵扣比例：30.00%', '总数 24 · 可用 19 · 已兑换 3', `${UTC} 至 ${UTC}`, '沈砚秋'],
  ],
  codes: [batch.codes[1]!, ['订单已占用', '兑换时间：尚未发生']],
  redemptions: [
    { ...redemptionsOf(world, batch)[0], codeMasked: '**12', redeemedAt: AT },
    ['兑换人：何其', '兑换码：**12', '课程', '优惠已用于订单', '抵扣比例：30.00%', UTC],
  ],
};
const viewer = { accountId: world.accounts.lin.id, communityId, owner: true, parentId: batch.id };
const pageOf = (...items: object[]) => ({ items, total: items.length, page: 1, pageSize: 10 });
const readPage = (kind: GrowthListKind, reply: unknown) =>
  readGrowthPage(reply, { kind, page: 1, pageSize: 10 }, viewer).items;

for (const kind of Object.keys(SAMPLES) as GrowthListKind[]) {
  const [item, lines] = SAMPLES[kind];
  test(`${kind} become lines`, () => expect(readPage(kind, pageOf(item))[0]!.lines).toEqual(lines));
  testReader(kind, (reply) => readPage(kind, reply), pageOf(item));
}
testReader('growth rules', (reply) => readGrowthConfig(reply, communityId), growth.configOf(communityId));

const other = world.accounts.chen.id;
test.each<[GrowthListKind, object, string]>([
  ['promoters', { communityId: other }, INCOMPLETE],
  ['promoters', { id: 'abc' }, '内容标识无效，请重新进入'],
  ['promoters', { id: '' }, INCOMPLETE],
  ['promoters', { createdAt: '2025-03-01 10:20' }, INCOMPLETE],
  ['bindings', { userId: other }, INCOMPLETE],
  ['orders', { promoterUserId: other }, INCOMPLETE],
  ['events', { approvedPoints: undefined }, INCOMPLETE],
  ['personalEvents', { contributorUserId: other }, INCOMPLETE],
  ['rewards', { periodId: other }, INCOMPLETE],
  ['creationCodes', { purchaserUserId: other }, INCOMPLETE],
  ['batches', { totalQuantity: 21 }, INCOMPLETE],
  ['codes', { batchId: other }, INCOMPLETE],
])('%s with %o are refused', (kind, change, sentence) => {
  expect(() => readPage(kind, pageOf({ ...SAMPLES[kind][0], ...change }))).toThrow(sentence);
});

test("only the owner is shown other people's contributions", () => {
  expect(() => GROWTH_READERS.events(SAMPLES.events[0], { ...viewer, owner: false })).toThrow(INCOMPLETE);
});

const [code] = SAMPLES.codes;
test.each([
  ['a bare list', [code]],
  ['another page', { ...pageOf(code), page: 2 }],
  ['another size', { ...pageOf(code), pageSize: 20 }],
  ['an id twice', pageOf(code, code)],
])('%s is no page', (_, reply) => expect(() => readPage('codes', reply)).toThrow(INCOMPLETE));

async function signedIn(who: 'lin' | 'zhou') {
  const sandbox = connectSandbox();
  const account = sandbox.world.accounts[who];
  const scope = { accountId: account.id, token: await sandbox.signIn(account), request: apiRequest };
  return { ...sandbox, client: createGrowthReadClient({ ...scope, isCurrent: () => true }, communityId) };
}

test.each<[GrowthListKind, string]>([
  ['promoters', '此记录仅向当前社群主开放'],
  ['batches', '未获得查看权限，请联系管理员或社群主'],
  ['redemptions', '未获得查看权限，请联系管理员或社群主'],
])("a member's read of %s ends at the access context", async (kind, sentence) => {
  const { client, log } = await signedIn('zhou');
  await expect(client.list(kind, 1, 10)).rejects.toEqual(new GrowthAccessError(sentence));
  expect(log.map(({ route }) => route)).toEqual(['GET /account/access-context']);
});

test('bad arguments send nothing', async () => {
  const { client, log } = await signedIn('lin');
  await expect(client.list('codes', 1, 10)).rejects.toThrow(INCOMPLETE);
  await expect(client.list('codes', 1, 10, '../records')).rejects.toThrow('内容标识无效，请重新进入');
  await expect(client.list('batches', 0, 10)).rejects.toThrow(INCOMPLETE);
  expect(log).toEqual([]);
});

test("a 401 leads to sign-in, except on the member's own contributions", async () => {
  const { client, faults } = await signedIn('lin');
  const expired = watchSessionExpiry();
  faults.once('GET /account/access-context', { refuse: 401 });
  await expect(client.list('personalEvents', 1, 10)).rejects.toThrow(CHANGED);
  expect(expired).not.toHaveBeenCalled();
  faults.once('GET /account/access-context', { refuse: 401 });
  await expect(client.list('events', 1, 10)).rejects.toThrow(CHANGED);
  expect(expired).toHaveBeenCalledOnce();
});

test('own contributions are dropped when the context is another afterwards', async () => {
  const { client, faults } = await signedIn('lin');
  faults.once('GET /account/access-context', { late: 0 });
  faults.once('GET /account/access-context', { change: 'userId', to: other });
  await expect(client.list('personalEvents', 1, 10)).rejects.toThrow(CHANGED);
});
