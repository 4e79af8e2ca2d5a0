/*
 * Brings money sales, diamond purchases of posts and invented past orders into one shape, so that
 * callers can list them together. Sales and purchases are read from the world and converted on
 * each call, while the past orders are kept in the world as a ready list. The full list puts the
 * recent orders, sorted, before the past ones, and a member's own orders are a filter on it.
 */
import { LEGAL_OPERATOR_NAME } from '../../src/auth/legal/legalBundleFacts';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import type { BusinessOrder } from './payments';
import type { PostPurchase } from './posts';
import { DAY_MS, timeText } from './time';

/** An order as its buyer gets it, paid with money or with diamonds. */
export interface MemberOrder extends Omit<BusinessOrder, 'medium' | 'paymentChannel'> {
  /**
   * For diamonds the channel is null and the money paid is 0, so the price has to be read from
   * `diamondAmount`.
   */
  medium: 'rmb' | 'diamond';
  paymentChannel: 'wechat' | null;
  diamondAmount?: number;
}

/** What every order says that was paid with diamonds: no money moved, and the platform is the payee. */
export const paidInDiamonds = (diamondAmount: number) =>
  ({
    money: { paidMinor: 0 },
    currency: 'CNY',
    minorUnitScale: 100,
    payee: { type: 'official', displayName: LEGAL_OPERATOR_NAME },
    medium: 'diamond',
    paymentChannel: null,
    diamondAmount,
  }) satisfies Partial<MemberOrder>;

/** What the demo members bought before, the newest first; all of it is over by now. A price is in yuan. */
const PAST: [title: string, subjectType: string, price: string, status: BusinessOrder['status']][] = [
  ['中秋夜游城墙', 'activity_registration', '68', 'closed'],
  ['写给新手的阳台种菜手记', 'paid_post', '500 钻', 'paid'],
  ['初秋溯溪一日', 'activity_registration', '128', 'refunded'],
  ['二十四节气小课·夏', 'course', '99', 'paid'],
  ['暑期亲子共读营', 'activity_registration', '990 钻', 'refunded'],
  ['手机也能拍好的十个瞬间', 'paid_post', '300 钻', 'paid'],
  ['城南旧书市集摊位', 'activity_registration', '30', 'cancelled'],
  ['零基础水彩十二讲（第一期）', 'course', '1280 钻', 'refunded'],
  ['春日徒步装备团购', 'resource_package', '259.9', 'partially_refunded'],
  ['周末木工体验', 'activity_registration', '168', 'paid'],
  ['读懂一首诗（旧版）', 'course', '19.9', 'paid'],
  ['年度会员纪念册', 'resource_package', '39', 'paid'],
];

/**
 * Gives every buyer the same purchases, with ids that include the buyer and so stay distinct.
 */
function createPastOrders(buyers: readonly Account[], now: number): MemberOrder[] {
  return buyers.flatMap(({ id: buyerUserId }) =>
    PAST.map(([subjectTitle, subjectType, price, status], i): MemberOrder => {
      // The orders lie a week apart: the first is 14 days before the given time, the twelfth 91
      // days. This makes the table's order the order by date.
      const time = now - (i + 2) * 7 * DAY_MS;
      // parseFloat stops at the space, so "500 钻" gives 500, and the suffix decides the currency.
      // Yuan become fen by rounding, since 19.9 * 100 falls just short of 1990 in floating point.
      const amount = Number.parseFloat(price);
      const inDiamonds = price.endsWith('钻');
      return {
        id: idOf(`order ${i} of ${buyerUserId}`),
        orderNo: `ZT${time}${i % 10}`,
        subjectType,
        subjectId: idOf(`past ${subjectTitle}`),
        subjectTitle,
        communityId: null,
        buyerUserId,
        status,
        createdAt: timeText(time),
        money: { paidMinor: inDiamonds ? 0 : Math.round(amount * 100) },
        currency: 'CNY',
        minorUnitScale: 100,
        payee: { type: 'official', displayName: LEGAL_OPERATOR_NAME },
        ...(inDiamonds
          ? { medium: 'diamond', paymentChannel: null, diamondAmount: amount }
          : { medium: 'rmb', paymentChannel: 'wechat' }),
      };
    }),
  );
}

/** What the communities of the demo members have sold to others. A price is in yuan. */
const SOLD: Record<'reading' | 'hiking', [title: string, subjectType: string, price: number][]> = {
  reading: [
    ['秋季共读营', 'course', 199],
    ['作者见面会 · 前排票', 'activity_registration', 88],
    ['一年读完的五十本书', 'paid_post', 12],
  ],
  hiking: [['雪山入门两日', 'activity_registration', 680]],
};

/**
 * Each remaining first member buys each item on the community's list once.
 */
function createSoldOrders({ accounts, communities, startedAt }: World, key: keyof typeof SOLD) {
  const community = communities[key];
  // The demo members are left out as buyers, so these sales don't turn up among their own orders.
  const demoIds = [accounts.lin.id, accounts.chen.id, accounts.zhou.id];
  const buyers = community.firstMembers.filter(({ accountId }) => !demoIds.includes(accountId));
  return buyers
    .flatMap(({ accountId }) => SOLD[key].map((sold) => ({ accountId, sold })))
    .map(({ accountId, sold: [subjectTitle, subjectType, price] }, i): MemberOrder => {
      // The index runs on across buyers and items, so each order is about a day older than the one
      // before. The price, taken as minutes, varies the time of day: the first one, at 199 yuan,
      // is 3 days, 3 hours and 19 minutes before the start.
      const time = startedAt - (i + 3) * DAY_MS - price * 60_000;
      return {
        id: idOf(`order of ${subjectTitle} by ${accountId}`),
        orderNo: `ZT${time}${i % 10}`,
        subjectType,
        subjectId: idOf(`past ${subjectTitle}`),
        subjectTitle,
        communityId: community.id,
        buyerUserId: accountId,
        status: 'paid',
        createdAt: timeText(time),
        money: { paidMinor: price * 100 },
        currency: 'CNY',
        minorUnitScale: 100,
        payee: { type: 'merchant', displayName: `${community.name}工作室` },
        medium: 'rmb',
        paymentChannel: 'wechat',
      };
    });
}

/** The platform collects the diamonds for a post, and owes its author a share. */
function orderOfPost({ posts }: World, purchase: PostPurchase, place: number): MemberOrder {
  // Any status other than paid is shown as refunded. The post may be gone, in which case the order
  // keeps a generic title and has no community.
  const { id, userId, postId, diamondAmount, status, paidAt } = purchase;
  const post = posts.byId(postId);
  return {
    id,
    orderNo: `ZT${Date.parse(paidAt)}0${place % 10}`,
    subjectType: 'paid_post',
    subjectId: postId,
    subjectTitle: post?.title || '付费图文',
    communityId: post?.communityId ?? null,
    buyerUserId: userId,
    status: status === 'paid' ? 'paid' : 'refunded',
    createdAt: paidAt,
    ...paidInDiamonds(diamondAmount),
  };
}

/** Everybody's orders; those of one community come newest first. */
export function allOrders(world: World): MemberOrder[] {
  // The place is taken before the list is reversed, so a purchase keeps its order number when
  // others are appended. Reversing puts the later of two purchases with the same time first, and
  // the stable sort below preserves that.
  const recent: MemberOrder[] = [
    ...world.payments.sales.map(({ order }) => order),
    ...world.postPurchases.map((purchase, place) => orderOfPost(world, purchase, place)).toReversed(),
  ];
  // Times are compared as text, which works as long as they share one format. The past orders are
  // appended unsorted.
  return [...recent.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt)), ...world.pastOrders];
}

export const ordersOf = (world: World, account: Account): MemberOrder[] =>
  allOrders(world).filter(({ buyerUserId }) => buyerUserId === account.id);

declare module '../world' {
  interface World {
    pastOrders: MemberOrder[];
  }
}

// The blocks simply follow one another, and nothing sorts them later, so each has to be built with
// its newest order first.
addToWorld('pastOrders', (world) => [
  ...createPastOrders([world.accounts.lin, world.accounts.chen], world.startedAt),
  ...createSoldOrders(world, 'reading'),
  ...createSoldOrders(world, 'hiking'),
]);
