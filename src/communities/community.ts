import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../core/json';
import { isFilledText, textOf } from '../core/text';

export type CommunityRole = 'owner' | 'admin' | 'member';

/** What every page shows of a community. */
export interface Community {
  id: string;
  /** The number that members tell each other; null where the server leaves it out. */
  numericId: number | null;
  name: string;
  description: string;
  memberCount: number | null;
  /** In fen. */
  joinFeeMinor: number;
  /** What the platform has checked about the community; nothing about its owner. */
  badges: JsonRecord | null;
}

/** Null for one that lacks its name or its fee. */
export function readCommunity(value: unknown): Community | null {
  const { id, numericId, name, description, memberCount, joinFeeMinor, badges } = recordOf(value);
  if (!isFilledText(id) || !isFilledText(name) || !isSafeInteger(joinFeeMinor)) return null;
  return {
    id,
    numericId: isSafeInteger(numericId) ? numericId : null,
    name,
    description: textOf(description),
    memberCount: isSafeInteger(memberCount) ? memberCount : null,
    joinFeeMinor,
    badges: isRecord(badges) ? { ...badges, publisherCertification: null } : null,
  };
}

/** One line of what is known: its number, behind what it's called here, its members and something else. */
export const communityFacts = ({ numericId, memberCount }: Community, label: string, other: string): string =>
  [numericId !== null && `${label}${numericId}`, memberCount !== null && `${memberCount} 位成员`, other]
    .filter(Boolean)
    .join(' · ');

/** Null for someone without a role; an unknown role is a member's. */
export function readRole(value: unknown): CommunityRole | null {
  if (value === 'owner' || value === 'admin') return value;
  return isFilledText(value) ? 'member' : null;
}
