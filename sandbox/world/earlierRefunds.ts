/*
 * Turns short stories into refunds of past orders. Members' stories find their orders by buyer and
 * title, while the communities' stories are dealt out in turn to the first orders of each
 * community. Both ways end in `refundOf`, which derives amounts and times from the order and the
 * status, and the results are merged and sorted by date.
 */
import { idOf } from '../ids';
import type { World } from '../world';
import type { MemberOrder } from './orders';
import type { Refund, RefundStatus } from './refunds';
import { DAY_MS, timeText } from './time';

/** The share is what was asked for of the price, in percent. */
type Story = [status: RefundStatus, share: number, reason: string, decisionReason?: string];

const OF_BOTH: [title: string, ...Story][] = [
  ['初秋溯溪一日', 'succeeded', 100, '当天暴雨，活动取消了。', '全额退回，下次再见。'],
  ['暑期亲子共读营', 'succeeded', 100, '孩子要回老家，没法参加。', '开营前申请，同意退回。'],
  ['零基础水彩十二讲（第一期）', 'succeeded', 100, '第一期停更了。', '很抱歉，全部退回。'],
  ['春日徒步装备团购', 'succeeded', 30, '登山杖缺货，一直没有发。', '按登山杖的价格退回。'],
];

/**
 * The first story concerns the same order as the last of `OF_BOTH`. Refund ids contain the status,
 * so stories about one order need different statuses to keep their ids apart.
 */
const OF_LIN: typeof OF_BOTH = [
  ['春日徒步装备团购', 'platform_rejected', 50, '背包用了两次，不太合身。', '商品已使用，不符合退款条件。'],
  ['周末木工体验', 'owner_rejected', 100, '临时加班，没能到场。', '材料已经备好，开场后不能退款。'],
  ['读懂一首诗（旧版）', 'owner_review', 100, '新版上线后，旧版的音频打不开了。'],
  ['年度会员纪念册', 'closed', 100, '下单时选错了年份。', '已为你换成今年的，申请关闭。'],
];

const OF_CHEN: typeof OF_BOTH = [
  ['二十四节气小课·夏', 'processing', 50, '少了小暑和大暑两讲。', '同意退回一半。'],
  ['周末木工体验', 'platform_review', 100, '场地临时换到了城北。', '改地点没有提前通知，请平台核查。'],
  ['年度会员纪念册', 'failed', 100, '收到时已经受潮。', '同意退款。'],
];

/** What buyers have written to the communities, in turn. Most of it still waits for the owner. */
const OF_BUYERS: Story[] = [
  ['owner_review', 100, '时间和加班撞上了，实在安排不开。'],
  ['owner_review', 100, '手滑买了两次，想退掉一份。'],
  ['owner_review', 50, '内容和介绍的不太一样，希望退一半。'],
  ['owner_rejected', 100, '买完发现不太感兴趣。', '内容已经全部开放，不能退款。'],
  ['owner_review', 100, '家里有事，这个月都不在本地。'],
  ['owner_review', 30, '中途改过一次时间，错过了一部分。'],
  ['processing', 100, '生病住院，没法参加。', '祝早日康复，全额退回。'],
];

/**
 * A failed refund was approved too: it has an approved amount, but its refunded amount stays 0.
 */
const APPROVED: RefundStatus[] = ['processing', 'succeeded', 'failed'];

function refundOf(order: MemberOrder, [status, share, reason, decisionReason]: Story, days: number): Refund {
  const time = Date.parse(order.createdAt) + days * DAY_MS;
  // Orders with a diamond amount are counted in diamonds, others in minor units of money. A 30
  // percent share of 9900 gives 2970.
  const requestedMinor = Math.round(((order.diamondAmount ?? order.money.paidMinor) * share) / 100);
  return {
    id: idOf(`refund ${status} of ${order.id}`),
    refundNo: `RF${time}${requestedMinor % 10}`,
    order,
    status,
    requestedMinor,
    approvedMinor: APPROVED.includes(status) ? requestedMinor : null,
    refundedMinor: status === 'succeeded' ? requestedMinor : 0,
    reason,
    decisionReason: decisionReason ?? null,
    decidedByUserId: null,
    createdAt: timeText(time),
    appealedAt: status.startsWith('platform') ? timeText(time + DAY_MS) : null,
    original: null,
  };
}

/** The refunds that the world begins with, newest first. */
export function earlierRefunds({ accounts, communities, pastOrders }: World): Refund[] {
  // A story's place in the joined list sets how many days after the order it was asked for: 1 to 4
  // for `OF_BOTH`, from 5 on for the member's own. A title without an order yields nothing, and
  // one with two orders yields two refunds.
  const ofMember = (accountId: string, stories: typeof OF_BOTH) =>
    stories.flatMap(([title, ...story], i) =>
      pastOrders
        .filter(({ buyerUserId, subjectTitle }) => buyerUserId === accountId && subjectTitle === title)
        .map((order) => refundOf(order, story, i + 1)),
    );
  // The stories repeat after seven, so orders 6 and 13 both get the last one, `processing`. The
  // reading club's sales invoices count on those two places.
  const ofCommunity = (id: string, count: number) =>
    pastOrders
      .filter(({ communityId }) => communityId === id)
      .slice(0, count)
      .map((order, i) => refundOf(order, OF_BUYERS[i % OF_BUYERS.length]!, 2));

  // The final sort compares the time texts, so it needs `timeText` to write times that sort as
  // text.
  return [
    ...ofMember(accounts.lin.id, [...OF_BOTH, ...OF_LIN]),
    ...ofMember(accounts.chen.id, [...OF_BOTH, ...OF_CHEN]),
    ...ofCommunity(communities.reading.id, 17),
    ...ofCommunity(communities.hiking.id, 2),
  ].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}
