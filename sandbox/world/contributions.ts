/*
 * Sets up a scene of contribution periods for one community: one open, one closed and one settled.
 * The events are built first, because the periods add up their verified points and the rewards are
 * worked out from the last period's events. Everything is dated back from the world's start.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { DAY_MS, timeText } from './time';

/**
 * The place in this list ties things together: it's the first column of the events, it goes into
 * the period's id, and the rewards look for place 2.
 */
const PERIODS = [
  ['《河流记》共读期', 'open'],
  ['旧书市集筹备期', 'closed'],
  ['两周年活动期', 'settled'],
] as const;

/** Period, who, type, what, status, points claimed, points given, and why. */
const EVENTS = [
  [0, '周一宁', 'content', '整理了前三章的人物关系图', 'submitted', 80, null, null],
  [0, '林小满', 'operations', '主持第一次线上共读', 'submitted', 60, null, null],
  [1, '何其', 'operations', '市集当天布置摊位并收尾', 'verified', 120, 100, '按签到时长核定。'],
  [1, '周一宁', 'sale', '邀请两位同事报名诗歌课', 'rejected', 200, null, '这两笔订单已计入推广佣金。'],
  [2, '林小满', 'content', '写了两周年回顾长文', 'verified', 150, 150, null],
  [2, '老季', 'content', '口述船厂往事，供共读参考', 'verified', 100, 100, null],
  [2, '许多多', 'content', '转载了一份年度书单', 'revoked', 50, 50, '并非本人原创，已撤销。'],
] as const;

interface Contribution {
  id: string;
  communityId: string;
  periodId: string;
  contributorUserId: string;
  type: string;
  description: string;
  evidenceUrl: string;
  status: 'submitted' | 'verified' | 'rejected' | 'revoked';
  proposedPoints: number;
  approvedPoints: number | null;
  decisionReason: string | null;
  createdAt: string;
}

/**
 * This has to agree with the public rule below, which promises one yuan for each point.
 */
const FEN_PER_POINT = 100;

/** Three periods of the reading club, with what members claimed and what the last one paid. */
function createContributions({ accounts, communities, startedAt }: World) {
  const communityId = communities.reading.id;
  // Negative days lie in the future, which lets the open period end after the start.
  const ago = (days: number) => timeText(startedAt - days * DAY_MS);
  const periodId = (place: number) => idOf(`contribution period ${place}`);

  // Ids come from the descriptions, so no two may be alike. The dates fall within their periods:
  // place 2 in period 1 is 30 + 2 + 1 = 33 days ago, and that period ran from 45 to 15 days ago.
  const events: Contribution[] = EVENTS.map(
    ([period, who, type, description, status, proposedPoints, approvedPoints, decisionReason], place) => ({
      id: idOf(`contribution ${description}`),
      communityId,
      periodId: periodId(period),
      contributorUserId: accounts.named(who).id,
      type,
      description,
      evidenceUrl: '见社群内同名图文',
      status,
      proposedPoints,
      approvedPoints,
      decisionReason,
      createdAt: ago(period * 30 + place + 1),
    }),
  );

  // Periods are 30 days long, each ending where the next newer one begins. Only verified points
  // count: the settled period has 150 + 100 = 250, without the revoked 50.
  const periods = PERIODS.map(([title, status], place) => ({
    id: periodId(place),
    communityId,
    title,
    status,
    startsAt: ago(place * 30 + 15),
    endsAt: ago(place * 30 - 15),
    budgetMinor: 80_000,
    personalCapMinor: 20_000,
    totalVerifiedPoints: events
      .filter((event) => event.periodId === periodId(place) && event.status === 'verified')
      .reduce((sum, event) => sum + (event.approvedPoints ?? 0), 0),
    publicRule: '每核定一分奖励一元，其中两成保留三十天。',
    evidenceRequirement: '社群内的图文链接，或现场照片。',
  }));

  // Only the settled period pays; its rewards are dated 40 days ago, five days after it ended.
  const rewards = events
    .filter((event) => event.periodId === periodId(2))
    .map(({ id, contributorUserId, approvedPoints, status }) => {
      const grossRewardMinor = (approvedPoints ?? 0) * FEN_PER_POINT;
      // 150 points gross 15000, of which a fifth, 3000, is held in reserve and 12000 can be
      // withdrawn. The revoked 50 points keep nothing, so their whole 5000 shows as reversed.
      const kept = status === 'revoked' ? 0 : grossRewardMinor;
      return {
        id: idOf(`reward for ${id}`),
        periodId: periodId(2),
        contributorUserId,
        status: kept ? 'settled' : 'reversed',
        points: approvedPoints,
        grossRewardMinor,
        reserveMinor: kept / 5,
        withdrawableMinor: kept - kept / 5,
        reversedMinor: grossRewardMinor - kept,
        settledAt: ago(40),
      };
    });

  return { periods, events, rewards };
}

declare module '../world' {
  interface World {
    contributions: ReturnType<typeof createContributions>;
  }
}

addToWorld('contributions', createContributions);
