import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../core/json';
import { isFilledText, textOf } from '../core/text';

export type CommunityRole = 'owner' | 'admin' | 'member';

/** What every page shows of a community. */
export interface Community {
  id: string;
  /** The number that members tell each other. */
  numericId: number;
  name: string;
  description: string;
  memberCount: number;
  /** In fen. */
  joinFeeMinor: number;
  /** What the platform has checked about the community; nothing about its owner. */
  badges: JsonRecord | null;
}

/** Null for one that lacks its name or a number. */
export function readCommunity(value: unknown): Community | null {
  const { id, numericId, name, description, memberCount, joinFeeMinor, badges } = recordOf(value);
  if (!isFilledText(id) || !isFilledText(name)) return null;
  if (!isSafeInteger(numericId) || !isSafeInteger(memberCount) || !isSafeInteger(joinFeeMinor)) return null;
  return {
    id,
    numericId,
    name,
    description: textOf(description),
    memberCount,
    joinFeeMinor,
    badges: isRecord(badges) ? { ...badges, publisherCertification: null } : null,
  };
}

/** Null for someone without a role; an unknown role is a member's. */
export function readRole(value: unknown): CommunityRole | null {
  if (value === 'owner' || value === 'admin') return value;
  return isFilledText(value) ? 'member' : null;
}
