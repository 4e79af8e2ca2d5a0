import { freeEntryId } from '../../../core/ids';
import { FreeEntryIntentError } from '../../../core/messages/inputErrors';
import { shutFlag } from '../../../core/release/shutFlag';
import { type JoinRecordOwner, joinStorageKey } from '../joinStorageKey';

/** Joining with a key that the server can be asked about. It isn't open yet. */
export const androidKeyedCommunityJoinEnabled = shutFlag('androidKeyedCommunityJoinEnabled');

export const unverifiableKeyedJoin = () =>
  new FreeEntryIntentError('原入群请求无法核对，记录已保留；不会重复提交');

/** The key under which a keyed request is stored. While there is one, nobody joins that community in the unkeyed way. */
export function keyedCommunityJoinStorageKey({ accountId, ...owner }: JoinRecordOwner): string {
  const hasUuid = /^[\da-f-]{36}$/i.test(accountId);
  return joinStorageKey(
    'community-join-keyed.v3',
    { ...owner, accountId: hasUuid ? freeEntryId(accountId) : accountId },
    unverifiableKeyedJoin,
  );
}
