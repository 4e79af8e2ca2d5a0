import { freeEntryId } from '../../core/ids';
import { asHex, publishApiOrigin } from '../../core/session/publishStorage';

export interface JoinRecordOwner {
  accountId: string;
  /** The whole API base, with its path. */
  apiUrl: string;
  communityId: string;
}

/** Where the phone keeps one kind of joining record; `refusal` is for an account or server that can't own one. */
export function joinStorageKey(kind: string, owner: JoinRecordOwner, refusal: () => Error): string {
  const { accountId, apiUrl, communityId } = owner;
  const isOwner = /^[A-Za-z0-9_-]{1,100}$/.test(accountId) && publishApiOrigin(apiUrl).startsWith('https://');
  if (!isOwner) throw refusal();
  return `${kind}.${asHex(apiUrl)}.${accountId}.${freeEntryId(communityId)}`;
}
