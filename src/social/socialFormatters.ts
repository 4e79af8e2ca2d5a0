import { isRecord, isSafeInteger } from '../core/json';
import { androidPriceRangeLabel, yuanText } from '../core/money';
import { serverNow } from '../core/serverClock';
import { groupDigits } from '../core/text';

export { canManageAndroidPost as canManageSocialPost } from './posts/canManageAndroidPost';

export interface SocialPrice {
  isPaid?: boolean;
  diamondAmount?: number;
  /** In fen. */
  priceMinor?: number;
}

/** Null for what costs nothing. */
export function socialPriceLabel({ isPaid, diamondAmount, priceMinor }: SocialPrice): string | null {
  if (isPaid === false) return null;
  if (isSafeInteger(diamondAmount, 1)) return `${groupDigits(diamondAmount)} 钻石`;
  if (isSafeInteger(priceMinor, 1)) return yuanText(priceMinor);
  return isPaid === true ? '付费内容' : null;
}

const isGiven = (value: unknown) => value !== undefined && value !== null;

/** The price line of an entry of the plaza, made from its `metadata`. */
export function androidSocialPrice(metadata: unknown): string | null {
  if (!isRecord(metadata)) return null;
  const { isPaid, priceMinor, minPriceMinor: lowest, maxPriceMinor: highest } = metadata;
  if (isPaid !== undefined && isPaid !== true) return null;
  const { diamondAmount } = metadata as SocialPrice;
  if (!isGiven(lowest) && !isGiven(highest)) return socialPriceLabel(metadata);
  const range = androidPriceRangeLabel(lowest, highest);
  if (!range || (isGiven(priceMinor) && priceMinor !== lowest)) return socialPriceLabel({ isPaid });
  return lowest === highest ? (socialPriceLabel({ diamondAmount }) ?? range) : range;
}

export const socialCount = (value: unknown): number | null => (isSafeInteger(value, 0) ? value : null);

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** How long ago it was, or the day in the phone's time zone; "" for a time that can't be read. */
export function socialTime(time: string | null | undefined, now = serverNow()): string {
  const at = new Date(time ?? '');
  const age = now - at.getTime();
  if (Number.isNaN(age)) return '';
  if (age >= 0 && age < MINUTE) return '刚刚';
  if (age >= 0 && age < HOUR) return `${Math.floor(age / MINUTE)} 分钟前`;
  if (age >= 0 && age < 24 * HOUR) return `${Math.floor(age / HOUR)} 小时前`;
  const year = at.getFullYear() === new Date(now).getFullYear() ? '' : `${at.getFullYear()}年`;
  return `${year}${at.getMonth() + 1}月${at.getDate()}日`;
}
