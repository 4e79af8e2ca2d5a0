import { freeEntryId, isStorageId } from '../../core/ids';
import { hexUnits } from '../../core/journal/keySpellings';
import { publishApiOrigin } from '../../core/session/publishStorage';

export interface JoinRecordOwner {
  accountId: string;
  /** The whole API base, with its path. */
  apiUrl: string;
  communityId: string;
}

/** Where the phone keeps one kind of joining record; `refusal` is for an account or server that can't own one. */
export function joinStorageKey(kind: string, owner: JoinRecordOwner, refusal: () => Error): string {
  const { accountId, apiUrl, communityId } = owner;
  const isOwner = isStorageId(accountId) && publishApiOrigin(apiUrl).startsWith('https://');
  if (!isOwner) throw refusal();
  return `${kind}.${hexUnits(apiUrl, 2)}.${accountId}.${freeEntryId(communityId)}`;
}
