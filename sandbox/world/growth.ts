/*
 * Makes the promotion data: who promotes which community, who is bound to which promoter, the
 * orders that earned commission, and the creation codes that were bought. Ids and codes are
 * derived from names, and times count back from the start of the world. The lists are built once,
 * while `configOf` works out a community's settings at each call.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { DAY_MS, timeText } from './time';

/** Capitals and digits that are the same at every start. */
export const codeOf = (name: string, length: number): string =>
  idOf(name).replaceAll('-', '').slice(-length).toUpperCase();

/** The reading club promotes. Lin also promotes for the hikers, and has bought creation codes. */
function createGrowth({ accounts, communities, startedAt }: World) {
  const { lin, chen, zhou } = accounts;
  const { reading, hiking, garden } = communities;
  const ago = (days: number) => timeText(startedAt - days * DAY_MS);

  // `place` only sets the age: place 0 joined 20 days before the start, place 4 joined 56 days
  // before.
  const promoter = (communityId: string, userId: string, place: number, status = 'active') => ({
    id: idOf(`promoter ${communityId} ${userId}`),
    communityId,
    userId,
    status,
    inviteCode: codeOf(`invite ${communityId} ${userId}`, 10),
    createdAt: ago(20 + place * 9),
  });
  // The first member is left out, and places count from the second. Place 4, the one disabled
  // promoter, is thus the sixth of `firstMembers`.
  const promoters = [
    ...reading.firstMembers
      .slice(1)
      .map(({ accountId }, place) =>
        promoter(reading.id, accountId, place, place === 4 ? 'disabled' : 'active'),
      ),
    promoter(hiking.id, lin.id, 0),
  ];

  // `by` is the promoter that the user is bound to. Only the admin's correction carries a reason;
  // the others have null.
  const bindings = (
    [
      [lin, hiking, chen, 'invite_link', null],
      [
        lin,
        garden,
        accounts.named('七楼的番茄'),
        'admin_correction',
        '原推广员已退出社群，经本人同意后改绑。',
      ],
      [zhou, reading, accounts.named('沈砚秋'), 'invite_code', null],
    ] as const
  ).map(([user, community, by, source, correctionReason], place) => ({
    id: idOf(`binding ${place}`),
    userId: user.id,
    communityId: community.id,
    promoterUserId: by.id,
    source,
    correctionReason,
    boundAt: ago(40 + place * 25),
  }));

  // Buyers are taken from the end of the hiking club's first members, so it needs at least four.
  // The commission is a tenth, 1280 of 12_800, in line with the club's rate in `configOf`. Amounts
  // must be multiples of 10 to keep it whole, and the reversed order still shows its commission.
  const orders = (
    [
      ['周末溯溪一日', 'pending_fulfillment', 12_800],
      ['看懂等高线地图', 'pending_settlement', 9900],
      ['秋季两日重装穿越', 'settled', 36_000],
      ['夜爬看日出', 'reversed', 6800],
    ] as const
  ).map(([subjectTitle, status, distributableMinor], place) => ({
    orderId: idOf(`promoted order ${place}`),
    promoterUserId: lin.id,
    communityId: hiking.id,
    buyerUserId: hiking.firstMembers.at(-1 - place)!.accountId,
    subjectTitle,
    orderNo: `ZT${codeOf(`promoted order ${place}`, 12)}`,
    status,
    commissionMinor: distributableMinor / 10,
    distributableMinor,
    createdAt: ago(2 + place * 11),
  }));

  // Only the activated code has an activator, a created community and an incentive. At place 1 it
  // was bought 50 days ago, activated 40 days ago and could be settled from 33 days ago, seven
  // days after activation.
  const creationCodes = ['purchased_unactivated', 'activated', 'frozen', 'voided'].map((status, place) => {
    const isUsed = status === 'activated';
    return {
      id: idOf(`creation code ${place}`),
      purchaserUserId: lin.id,
      purchaseCommunityId: reading.id,
      purchaseOrderId: idOf(`creation code order ${place}`),
      createdCommunityId: isUsed ? hiking.id : null,
      activatedByUserId: isUsed ? chen.id : null,
      code: `CJ${codeOf(`creation code ${place}`, 14)}`,
      status,
      incentiveMinor: isUsed ? 3000 : 0,
      settlementEligibleAt: isUsed ? ago(33) : null,
      activatedAt: isUsed ? ago(40) : null,
      createdAt: ago(5 + place * 45),
    };
  });

  // Rates are in basis points: 1000 is 10 percent and 550 is 5.5. Any community but these two gets
  // zero rates and both switches off, not an error.
  function configOf(communityId: string) {
    const promotes = communityId === reading.id || communityId === hiking.id;
    const rewards = communityId === reading.id;
    return {
      communityId,
      promotionEnabled: promotes,
      promotionBps: promotes ? 1000 : 0,
      contributionEnabled: rewards,
      contributionBps: rewards ? 550 : 0,
      publicRule: promotes
        ? '只奖励直接邀请带来的成交，不设下级。订单完成七天后结算，退款时佣金一并冲回。'
        : '',
      effectiveAt: ago(120),
      updatedAt: ago(121),
    };
  }

  return { promoters, bindings, orders, creationCodes, configOf };
}

declare module '../world' {
  interface World {
    growth: ReturnType<typeof createGrowth>;
  }
}

addToWorld('growth', createGrowth);
