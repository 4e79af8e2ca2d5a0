import { isKeyOf, isRecord, recordOf } from '../../core/json';

export type BadgeGlyph = 'enterprise' | 'personal' | 'official' | 'gold' | 'silver' | 'bronze';

/** One badge, ready to be shown. */
export interface PublicBadge {
  key: string;
  glyph: BadgeGlyph;
  label: string;
  /** Whether it says something of the publisher or of the community. */
  scope: 'publisher' | 'community';
  explanation: string;
}

const certifications = {
  enterprise: { glyph: 'enterprise', label: '企业认证' },
  individual: { glyph: 'personal', label: '个人认证' },
  individual_business: { glyph: 'enterprise', label: '个体工商户认证' },
} as const;

const official: PublicBadge = {
  key: 'official',
  glyph: 'official',
  label: '官方认证',
  scope: 'community',
  explanation: '由Zentrova平台认证推荐，不代表政府资质。',
};

/** In the order in which they are shown. */
const rankings = { active: '活跃榜', influence: '影响力榜', bestseller: '畅销榜' };
const medals = new Map<unknown, BadgeGlyph>([
  [1, 'gold'],
  [2, 'silver'],
  [3, 'bronze'],
]);

const ZONED_TIME = /^\d{4}-\d{2}-\d{2}T.*(?:Z|[+-]\d{2}:\d{2})$/;
const BEIJING_MS = 8 * 3_600_000;

const readInstant = (value: unknown): number =>
  typeof value === 'string' && ZONED_TIME.test(value) ? Date.parse(value) : Number.NaN;

/** The `badges` of whatever the server sent; `publicCertificationItems` makes sense of them. */
export const publicBadgesOf = (value: unknown): unknown => recordOf(value).badges;

/** The medal of a place in a ranking; there are three. */
export function communityRankingBadge(kind: unknown, rank: unknown, windowEnd: unknown): PublicBadge | null {
  const glyph = medals.get(rank);
  const end = readInstant(windowEnd);
  if (!isKeyOf(rankings, kind) || !glyph || Number.isNaN(end)) return null;
  const inBeijing = new Date(end + BEIJING_MS).toISOString().slice(0, 16).replace('T', ' ');
  return {
    key: kind,
    glyph,
    label: `${rankings[kind]}第${String(rank)}名`,
    scope: 'community',
    explanation: `统计截至 ${inBeijing}（北京时间）。`,
  };
}

/** The badges of a record that the server has checked, in the order in which they are shown. */
export function publicCertificationItems(badges: unknown): PublicBadge[] {
  if (!isRecord(badges) || Number.isNaN(readInstant(badges.checkedAt))) return [];
  const items: PublicBadge[] = [];
  const { publisherCertification: key } = badges;
  if (isKeyOf(certifications, key)) {
    const explanation = '已核验的发布者身份，不代表社群认证或政府资质。';
    items.push({ key, ...certifications[key], scope: 'publisher', explanation });
  }
  if (badges.communityOfficialRecommended === true) items.push(official);

  const places = Array.isArray(badges.communityRankings) ? badges.communityRankings.filter(isRecord) : [];
  for (const kind of Object.keys(rankings)) {
    const [first, ...others] = places.filter((place) => place.kind === kind);
    // Places that contradict each other say nothing.
    const agree = others.every(
      ({ rank, windowEnd }) => rank === first?.rank && windowEnd === first?.windowEnd,
    );
    const badge = first && agree ? communityRankingBadge(kind, first.rank, first.windowEnd) : null;
    if (badge) items.push(badge);
  }
  return items;
}
