import { isStorageId } from '../../core/ids';

const DISTRIBUTIONS = ['android_domestic', 'android_google_play', 'ios'];

/** Where the diamond payment in progress lies that an older version of the app began. */
export function paymentStorageKey(accountId: string, distribution: string): string {
  if (!isStorageId(accountId)) throw new Error('账户标识无效');
  if (!DISTRIBUTIONS.includes(distribution)) throw new Error('发行渠道无效');
  return `ztv_diamond_pending_v1_${accountId}_${distribution}`;
}
