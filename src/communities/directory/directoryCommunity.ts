import { type Community, type CommunityRole, readCommunity, readRole } from '../community';

export interface DirectoryCommunity extends Community {
  /** Null in the public list, which doesn't know who is reading it. */
  currentUserRole: CommunityRole | null;
}

export function readDirectoryCommunity(entry: Record<string, unknown>): DirectoryCommunity | null {
  const community = readCommunity(entry);
  return community && { ...community, currentUserRole: readRole(entry.currentUserRole) };
}

/** Whether a community goes with what was typed into the filter. */
export function matchesFilter({ name, numericId, description }: DirectoryCommunity, typed: string): boolean {
  const filter = typed.trim().toLowerCase();
  return [name, String(numericId ?? ''), description].some((text) => text.toLowerCase().includes(filter));
}

/** In whole yuan. */
export const joinFeeText = (minor: number): string => (minor <= 0 ? '免费' : `¥${Math.round(minor / 100)}`);
