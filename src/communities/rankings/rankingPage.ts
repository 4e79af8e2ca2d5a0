import { areDistinct } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { isFilledText } from '../../core/text';

export type RankingKind = 'active' | 'influence' | 'bestseller';

interface RankingKindTraits {
  label: string;
  /** The field that holds what communities are ranked by, and its unit. */
  metric: string;
  unit: string;
}

/** The kinds stand in the order of their tabs. */
export const rankingKinds: Record<RankingKind, RankingKindTraits> = {
  active: { label: '活跃榜', metric: 'qualifiedActivityPoints', unit: '有效活跃分' },
  influence: { label: '影响力榜', metric: 'qualifiedEngagementPoints', unit: '有效互动分' },
  bestseller: { label: '畅销榜', metric: 'qualifiedOrderCount', unit: '笔有效订单' },
};

export interface RankingEntry {
  /** The id of the ranked community. */
  id: string;
  rank: number;
  name: string;
  description: string;
  /** Null where the server leaves it out. */
  memberCount: number | null;
  metric: number;
}

export interface RankingPage {
  kind: RankingKind;
  page: number;
  pageCount: number;
  total: number;
  /** The end of the days that were counted, as the server wrote it. All pages of a ranking share it. */
  windowEnd: string;
  /** There are too few data for a ranking. */
  isColdStart: boolean;
  /** How the ranking is made. */
  summary: string;
  entries: readonly RankingEntry[];
}

export const RANKING_PAGE_SIZE = 10;

/** Refuses a page that isn't the one asked for, or that belongs to another ranking than `windowEnd`. */
export function readRankingPage(
  reply: unknown,
  kind: RankingKind,
  page: number,
  windowEnd?: string,
): RankingPage {
  if (!isRecord(reply)) throw new Error('排行榜暂时无法加载');
  const { items, total, pageCount, methodology } = reply;
  const { endedAt } = recordOf(reply.window);
  const entries = Array.isArray(items) ? items.filter(isRecord) : [];
  const ids = entries.map(communityIdOf);
  if (
    reply.kind !== kind ||
    reply.metricVersion !== 'community-ranking-v1' ||
    reply.page !== page ||
    reply.pageSize !== RANKING_PAGE_SIZE ||
    !isDateTime(endedAt) ||
    (windowEnd !== undefined && endedAt !== windowEnd) ||
    !Array.isArray(items) ||
    entries.length < items.length ||
    entries.some((entry) => entry.kind !== kind) ||
    !ids.every(isFilledText) ||
    !areDistinct(ids) ||
    !isSafeInteger(total, 0) ||
    !isSafeInteger(pageCount, 0)
  ) {
    throw new UserInputError('排行榜已更新，请刷新后查看');
  }
  return {
    kind,
    page,
    pageCount,
    total,
    windowEnd: endedAt,
    isColdStart: reply.coldStart === true,
    summary: isRecord(methodology) && isFilledText(methodology.summary) ? methodology.summary : '',
    entries: entries.map((entry) => readEntry(entry, kind)).filter((entry) => entry !== null),
  };
}

const communityIdOf = ({ community }: JsonRecord) => (isRecord(community) ? community.id : undefined);

/** Null for one that lacks its place, its name or its metric. */
function readEntry({ rank, community, metrics }: JsonRecord, kind: RankingKind): RankingEntry | null {
  const { id, name, description, memberCount } = recordOf(community);
  const metric = isRecord(metrics) ? metrics[rankingKinds[kind].metric] : undefined;
  if (!isFilledText(id) || !isFilledText(name)) return null;
  if (!isSafeInteger(rank, 1) || !isSafeInteger(metric)) return null;
  return {
    id,
    rank,
    name,
    description: isFilledText(description) ? description : '',
    memberCount: isSafeInteger(memberCount) ? memberCount : null,
    metric,
  };
}
