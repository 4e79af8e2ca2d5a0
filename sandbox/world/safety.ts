import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { earlierReports } from './moderation';
import { DAY_MS, timeText } from './time';

/** One member's wish not to meet another. */
export interface Block {
  byId: string;
  userId: string;
  blockedAt: string;
  /** Only for someone whom the world has no account for. */
  nickname?: string;
}

export interface Report {
  id: string;
  /** Null when what was reported belongs to no community. */
  communityId: string | null;
  reporterUserId: string;
  targetType: string;
  targetId: string;
  reason: string;
  detail: string;
  status: 'submitted' | 'reviewing' | 'resolved' | 'rejected';
  createdAt: string;
}

/** Neither sees what the other writes, whoever blocked whom. */
export function hasBlockBetween(world: World, one: string, other: string): boolean {
  return world.blocks.some(
    ({ byId, userId }) => (byId === one && userId === other) || (byId === other && userId === one),
  );
}

/** `chen` has blocked more than a page of advertisers, none of whom writes anything here. */
const ADVERTISERS =
  '户外尾货清仓 低价门票代订 兼职日结小助手 装备回收老王 加我领路线图 包车拼团阿强 每日好物推荐 民宿特价房 涨粉找我 登山鞋工厂店 理财规划小周 代写游记';

const earlierBlocks = ({ accounts, startedAt }: World): Block[] =>
  ADVERTISERS.split(' ').map((nickname, i) => ({
    byId: accounts.chen.id,
    userId: idOf(`advertiser ${nickname}`),
    nickname,
    blockedAt: timeText(startedAt - (i + 1) * 9 * DAY_MS),
  }));

declare module '../world' {
  interface World {
    blocks: Block[];
    reports: Report[];
  }
}

addToWorld('blocks', earlierBlocks);
addToWorld('reports', earlierReports);
