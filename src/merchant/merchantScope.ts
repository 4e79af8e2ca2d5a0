import { nativeEntityId } from '../core/ids';
import { hexUnits } from '../core/journal/keySpellings';
import { publishApiOrigin } from '../core/session/publishStorage';
import { is } from '../core/shape';

/** What a merchant's record on this phone belongs to. */
export interface MerchantScope {
  accountId: string;
  communityId: string;
  origin: string;
  /** The three in one text, for locks and storage keys. */
  scopeText: string;
}

/** Refuses an id that is no UUID and an odd API base. The ids keep the case in which they were given. */
export function merchantScope(ports: {
  accountId: string;
  communityId: string;
  apiUrl: string;
}): MerchantScope {
  const communityId = nativeEntityId(ports.communityId);
  const accountId = nativeEntityId(ports.accountId);
  const origin = publishApiOrigin(ports.apiUrl);
  return { accountId, communityId, origin, scopeText: `${origin}:${accountId}:${communityId}` };
}

/** The storage key of a record, such as "merchant-operations.v1." and the scope's text in hexadecimal. */
export const merchantRecordKey = (prefix: string, scopeText: string): string =>
  prefix + hexUnits(scopeText, 1);

/** The fields by which a stored record says whose it is. */
export const ownerFields = ({ origin, accountId, communityId }: MerchantScope) => ({
  origin: is.equal(origin),
  accountId: is.equal(accountId),
  communityId: is.equal(communityId),
});
