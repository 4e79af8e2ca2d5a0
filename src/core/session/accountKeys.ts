import { underscored } from '../journal/keySpellings';

const scoped = (text: string) => underscored(text).slice(0, 96);

function scopedAccount(accountId: string): string {
  if (!accountId.trim()) throw new Error('登录信息暂不可用，请重新登录');
  return scoped(accountId);
}

/** The key of a record that belongs to one account. */
export function accountScopedKey(prefix: string, accountId: string): string {
  return `${prefix}_${scopedAccount(accountId)}`;
}

export function accountCacheNamespace(accountId: string, communityId?: string, qualifier?: string): string {
  return [scopedAccount(accountId), scoped(communityId || 'no-community'), scoped(qualifier || 'fresh')].join(
    ':',
  );
}
