/*
 * Checks the parts that name one account's registration and spells them as one storage key. The
 * server's address and the environment go in as hexadecimal units, so neither can bring a dot of
 * its own. The dots of a key therefore part it without doubt, and an owner's key can be cut from
 * an original's without decoding it.
 */
import { isLookupKey, isLowerCaseUuid } from '../../core/ids';
import { hexUnits } from '../../core/journal/keySpellings';
import { type Checked, is } from '../../core/shape';
import { parseUrl } from '../../core/url';

/** One server has one spelling, since the text becomes a part of storage keys. */
function isCanonicalApiBase(text: string): boolean {
  const url = /[\s\\?#]/.test(text) ? null : parseUrl(text);
  return url?.protocol === 'https:' && url.origin + url.pathname.replace(/\/+$/, '') === text;
}

export const serverFields = {
  apiBaseUrl: is.string.where(isCanonicalApiBase),
  environment: is.matching(/^[a-z0-9][a-z0-9._-]{0,63}$/),
};
const ownerFields = { ...serverFields, accountId: isLowerCaseUuid };
export const scopeFields = { ...ownerFields, communityId: isLowerCaseUuid, activityId: isLowerCaseUuid };

export const registrationOwner = is.record(ownerFields);
export const registrationScope = is.record(scopeFields);
export const registrationRequestKey = is.either(isLookupKey);

/** One account on one server. */
export type RegistrationOwner = Checked<typeof registrationOwner>;
/** One account's registration for one activity. */
export type RegistrationScope = Checked<typeof registrationScope>;

const PREFIX = 'activity-registration.original.v1.';
/**
 * Four digits make one unit, so seven are refused. A missing part counts as empty and is refused
 * too.
 */
const isHexText = (text = '') => /^[0-9a-f]+$/.test(text) && text.length % 4 === 0;

/** What the keys of all the owner's originals begin with. */
export const ownerKey = ({ apiBaseUrl, environment, accountId }: RegistrationOwner): string =>
  `${PREFIX}${hexUnits(apiBaseUrl, 4)}.${hexUnits(environment, 4)}.${accountId}`;

export const originalKey = (scope: RegistrationScope): string =>
  `${ownerKey(scope)}.${scope.communityId}.${scope.activityId}`;

/**
 * Drops the community and the activity. The key must be an original's, which isn't checked here.
 */
export const ownerKeyOf = (key: string): string => key.split('.').slice(0, -2).join('.');

export function isOriginalKey(key: string): boolean {
  if (key.length > 16_384 || !key.startsWith(PREFIX)) return false;
  // Whatever follows the third id counts as a further one, so a key with a suffix fails on the
  // count.
  const [apiBaseUrl, environment, ...ids] = key.slice(PREFIX.length).split('.');
  return isHexText(apiBaseUrl) && isHexText(environment) && ids.length === 3 && ids.every(isLowerCaseUuid);
}
