import { isSafeInteger } from '../core/json';
import { yuanText } from '../core/money';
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

export const socialCount = (value: unknown): number | null => (isSafeInteger(value, 0) ? value : null);

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** How long ago it was, or the day in the phone's time zone; "" for a time that can't be read. */
export function socialTime(time: string | null | undefined, now = Date.now()): string {
  const at = new Date(time ?? '');
  const age = now - at.getTime();
  if (Number.isNaN(age)) return '';
  if (age >= 0 && age < MINUTE) return '刚刚';
  if (age >= 0 && age < HOUR) return `${Math.floor(age / MINUTE)} 分钟前`;
  if (age >= 0 && age < 24 * HOUR) return `${Math.floor(age / HOUR)} 小时前`;
  const year = at.getFullYear() === new Date(now).getFullYear() ? '' : `${at.getFullYear()}年`;
  return `${year}${at.getMonth() + 1}月${at.getDate()}日`;
}
