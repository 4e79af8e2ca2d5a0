/*
 * Feeds hand-built replies to the readers of growth records and checks what they accept, refuse
 * and put into words. The small wrappers fix the viewer as `me` and the community as `c`, so that
 * every reader becomes a function of the reply alone and fits both `testReader` and the table of
 * refusals. The fixtures are valid as they stand. The refusals spread one of them and spoil it, so
 * a fixture that stopped being valid could make a refusal fail for the wrong reason.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { readContributionPeriods } from '../actions/openBusinessActionForm';
import { readRedemptionTargets } from '../management/managedFields';
import {
  parseContributionRecords,
  parseCreationInventory,
  parseCreationOffer,
  parsePersonalContributionRecords,
} from './communityRecords';
import { parsePersonalHistoryPage, type PersonalHistoryList } from './personalHistory';
import { redemptionInventoryPage } from './redemptionInventoryPage';

const AT = '2026-01-01T00:00:00Z';
/**
 * `more` is spread last and so overrides the defaults: `{ total: 25, page: 3 }` claims a third
 * page of 25 records while still carrying the one item.
 */
const pageOf = (item: object, more = {}) => ({ items: [item], total: 1, page: 1, pageSize: 10, ...more });

const binding = {
  id: 'b',
  userId: 'me',
  source: 'other',
  boundAt: AT,
  communityName: '',
  promoterNickname: '陈',
};
const order = {
  orderId: 'o',
  promoterUserId: 'me',
  subjectTitle: '课',
  orderNo: '1',
  status: 'reversed',
  commissionMinor: -150,
  createdAt: AT,
};
const redemption = {
  id: 'r',
  userId: 'me',
  targetTitle: '课',
  targetType: 'course',
  outcome: 'discount_applied',
  redeemedAt: AT,
};
const event = {
  id: 'e',
  communityId: 'c',
  contributorUserId: 'me',
  description: '图',
  status: 'submitted',
  proposedPoints: 3,
  approvedPoints: null,
  createdAt: AT,
};
const code = { id: 'k', purchaserUserId: 'me', status: 'frozen', createdAt: AT, activatedAt: null };
const offer = { priceMinor: 990, incentiveBps: 250, nonRefundable: true, developmentDefault: false };
/**
 * Two active and one redeemed make exactly the total of 3. The refusal below lowers the total to
 * 2, which the same counts exceed.
 */
const batch = {
  id: 'b',
  communityId: 'c',
  targetTitle: '课',
  totalQuantity: 3,
  activeQuantity: 2,
  redeemedQuantity: 1,
};
const course = { id: 'k', communityId: 'c', title: '课' };

const history = (list: PersonalHistoryList) => (reply: unknown) =>
  parsePersonalHistoryPage(list, 'me', reply).items;
const events = (reply: unknown) => parseContributionRecords(reply, 'me', 'c', false).items;
const ownEvents = (reply: unknown) => parsePersonalContributionRecords(reply, 'me', 'c', 5, 10).items;
const codes = (reply: unknown) => parseCreationInventory(reply, 'me').items;
const inventory = (batchId?: string) => (reply: unknown) =>
  redemptionInventoryPage(reply, 'c', batchId).items;
/**
 * The reply under test is the third of three, behind the community and an empty list.
 */
const targets = (reply: unknown) => readRedemptionTargets([{ id: 'c', name: '社' }, [], reply], 'c');

testReader('bindings', history('bindings'), pageOf(binding));
testReader('promotion orders', history('promotionOrders'), pageOf(order));
testReader('redemptions', history('redemptions'), pageOf(redemption));
testReader('contributions', events, pageOf(event));
testReader('own contributions', ownEvents, pageOf(event, { pageCount: 1 }));
testReader('creation codes', codes, pageOf(code));
testReader('the offer', parseCreationOffer, offer);
testReader('batches', inventory(), pageOf(batch));
testReader('codes of a batch', inventory('b'), pageOf({ id: 'k', batchId: 'b', status: 'active' }));
testReader('periods', readContributionPeriods, [
  { id: 'p', title: '期', publicRule: '规', evidenceRequirement: '据' },
]);
testReader('targets', targets, [{ ...course, tickets: [{ id: 't', name: '票' }] }], [course]);

// Bare arrays are used where the reader also takes a list without a page around it. The promotion
// order keeps a matching `userId`, which shows that ownership goes by `promoterUserId`. The
// repeated contribution comes with a total of 2, so the count agrees and the duplicate id is what
// is refused. An incentive of 10,001 basis points is just over 100%.
test.each<[(reply: unknown) => unknown, unknown, string]>([
  [history('bindings'), [{ ...binding, userId: 'other' }], '记录所属账号不匹配，请重新登录后重试'],
  [history('promotionOrders'), [{ ...order, userId: 'me', promoterUserId: 'other' }], '记录所属账号不匹配'],
  [events, [{ ...event, contributorUserId: 'other' }], '贡献记录超出当前社群授权范围'],
  [events, pageOf(event, { page: null }), '分页格式异常'],
  [ownEvents, pageOf(event, { total: 25, page: 3, pageCount: 3 }), '本人贡献分页格式异常，请重新读取'],
  [
    ownEvents,
    pageOf(event, { items: [event, event], total: 2, pageCount: 1 }),
    '本人贡献记录重复，请重新读取',
  ],
  [codes, [{ ...code, purchaserUserId: 'other' }], '创建码库存不属于当前账号'],
  [parseCreationOffer, { ...offer, incentiveBps: 10_001 }, '奖励比例暂时无法确认'],
  [inventory(), pageOf({ ...batch, totalQuantity: 2 }), '兑换批次数量尚未确认'],
  [inventory('b'), pageOf({ id: 'k', batchId: 'other' }), '兑换码不属于当前批次'],
  [targets, [{ ...course, communityId: 'other' }], '兑换目标不属于当前社群'],
])('a reply that is not the one asked for fails whole (%#)', (read, reply, sentence) => {
  // A string given to `toThrow` needs only to be contained in the message, so some rows hold just
  // the start of a longer sentence.
  expect(() => read(reply)).toThrow(sentence);
});

test('amounts, missing values and unknown states are worded', () => {
  // Amounts are in hundredths: -150 becomes 1.50 with the minus sign ahead of the currency sign.
  expect(history('promotionOrders')([order])[0]!.lines).toContain('记录佣金：-¥1.50（人民币元）');
  // This binding has an empty community name and the source `other`, so both the general title and
  // the wording for an unconfirmed source show up.
  const [bound] = history('bindings')([binding]);
  expect([bound!.title, bound!.lines[1]]).toEqual(['推广绑定记录', '来源：待核对']);
  expect(events([event])[0]!.lines).toContain('申报积分：3 · 核验积分：待核验');
  // Joining the texts lets one pattern check both figures and their order: 990 gives ¥9.90 and 250
  // basis points give 2.50%.
  expect(parseCreationOffer(offer).join()).toMatch(/¥9\.90.*2\.50%/);
});
