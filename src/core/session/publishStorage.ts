/*
 * Derives the storage keys of a publishing record from its server, account and community, and
 * guards access to it. The address is reduced to its origin, then joined with the checked ids into
 * a current and a legacy key. A scope fixes both keys once, when it is made, and passes reading,
 * writing and removing through one guard. `isCurrent` must answer for the present moment, because
 * the guard asks it again after each wait.
 */
import { isStorageId } from '../ids';
import { hexUnits } from '../journal/keySpellings';
import { NonpaymentInputError } from '../messages/inputErrors';
import { parseUrl } from '../url';
import type { TextStorage } from './sessionStorage';

/** The origin of an API base. Local records are bound to it, so only a plain address will do. */
export function publishApiOrigin(apiUrl: unknown): string {
  // Judged on the raw text, because URL parsing drops tabs and turns backslashes into slashes,
  // which would hide them. A bare ? or # is refused even with nothing after it.
  const isPlain =
    typeof apiUrl === 'string' &&
    apiUrl.length <= 2048 &&
    /^https?:\/\/[^/@]+(?:\/|$)/i.test(apiUrl) &&
    !/[^\u0021-\uffff]|[\s\\?#]/.test(apiUrl);
  const origin = isPlain ? parseUrl(apiUrl)?.origin : undefined;
  // An opaque origin is spelled as the text 'null', which is truthy and needs its own check.
  if (!origin || origin === 'null') {
    throw new NonpaymentInputError('当前服务地址无法确认，请重新打开应用；本机记录已保留');
  }
  return origin;
}

export interface PublishRecord {
  prefix: string;
  apiUrl: string;
  accountId: string;
  communityId: string;
  kind?: 'post' | 'activity' | 'course';
}

export interface PublishIdentity {
  key: string;
  /** Written by earlier versions, which didn't note the server that the record belongs to. */
  legacyKey: string;
  origin: string;
}

const KINDS: readonly unknown[] = [undefined, 'post', 'activity', 'course'];

export function publishStorageIdentity(record: PublishRecord): PublishIdentity {
  const { prefix, apiUrl, accountId, communityId, kind } = record;
  const origin = publishApiOrigin(apiUrl);
  if (!isStorageId(accountId) || !isStorageId(communityId) || !KINDS.includes(kind)) {
    throw new NonpaymentInputError('账号或社群已变化，请重新进入');
  }
  // Without a kind the last part is dropped: lin.c1 instead of lin.c1.post.
  const owner = [accountId, communityId, ...(kind ? [kind] : [])].join('.');
  return { key: `${prefix}.v2.${hexUnits(origin, 2)}.${owner}`, legacyKey: `${prefix}.v1.${owner}`, origin };
}

export interface PublishStorageOptions extends PublishRecord {
  storage: TextStorage;
  isCurrent: () => boolean;
}

export interface PublishStorageScope extends PublishIdentity {
  read: () => Promise<string | null>;
  write: (text: string) => Promise<void>;
  remove: () => Promise<void>;
}

/** One local publishing record. A record of an earlier version blocks it until someone has looked. */
export function publishStorageScope(options: PublishStorageOptions): PublishStorageScope {
  const { storage, isCurrent } = options;
  const identity = publishStorageIdentity(options);

  function assertCurrent(): void {
    if (!isCurrent()) throw new NonpaymentInputError('账号或服务已变化，请返回原服务核对记录');
  }

  async function guarded<T>(operation: () => Promise<T>): Promise<T> {
    assertCurrent();
    const legacy = await storage.read(identity.legacyKey);
    // The account may have changed during the read above, so the operation doesn't start without
    // asking again.
    assertCurrent();
    if (legacy !== null) {
      throw new NonpaymentInputError(
        '旧版本机记录的所属服务尚未确认，原记录已保留。请联系管理员核对，暂不要重复发布',
      );
    }
    const result = await operation();
    // Refusing here withholds the result, but a write or removal has already happened by now.
    assertCurrent();
    return result;
  }

  return {
    ...identity,
    read: () => guarded(() => storage.read(identity.key)),
    write: (text) => guarded(() => storage.write(identity.key, text)),
    remove: () => guarded(() => storage.remove(identity.key)),
  };
}
