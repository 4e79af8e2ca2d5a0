import { isRecord, isSafeInteger } from '../../core/json';
import { yuanText } from '../../core/money';
import { groupDigits } from '../../core/text';

/** The prices from lowest to highest, in fen; null when there is nothing to pay or nothing to go by. */
export function androidPriceRangeLabel(lowest: unknown, highest: unknown): string | null {
  if (!isSafeInteger(lowest, 0) || !isSafeInteger(highest, 1) || lowest > highest) return null;
  if (lowest === 0) return `免费起 · 最高 ${yuanText(highest)}`;
  return lowest === highest ? yuanText(lowest) : `${yuanText(lowest)}–${yuanText(highest)}`;
}

const isGiven = (value: unknown) => value !== undefined && value !== null;

/** The price line of an entry of the plaza, made from its `metadata`. */
export function androidSocialPrice(metadata: unknown): string | null {
  if (!isRecord(metadata)) return null;
  const { isPaid, diamondAmount, priceMinor, minPriceMinor: lowest, maxPriceMinor: highest } = metadata;
  if (isPaid !== undefined && isPaid !== true) return null;
  const diamonds = isSafeInteger(diamondAmount, 1) ? `${groupDigits(diamondAmount)} 钻石` : null;
  const unpriced = isPaid ? '付费内容' : null;
  if (!isGiven(lowest) && !isGiven(highest)) {
    return diamonds ?? (isSafeInteger(priceMinor, 1) ? yuanText(priceMinor) : unpriced);
  }
  const range = androidPriceRangeLabel(lowest, highest);
  if (!range || (isGiven(priceMinor) && priceMinor !== lowest)) return unpriced;
  return lowest === highest ? (diamonds ?? range) : range;
}
