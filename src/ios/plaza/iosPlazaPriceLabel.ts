import { isRecord, isSafeInteger } from '../../core/json';
import { yuanText } from '../../core/money';
import { groupDigits } from '../../core/text';

export const unknownPlazaPriceLabel = '价格待确认';

/** Null only for what is plainly free. */
export function iosPlazaPriceLabel(metadata: unknown, subjectType: string): string | null {
  if (!isRecord(metadata)) return unknownPlazaPriceLabel;
  const { isPaid, priceMinor, diamondAmount, minPriceMinor: lowest, maxPriceMinor: highest } = metadata;
  if (isPaid === false) {
    const isFree = [priceMinor, diamondAmount, lowest, highest].every((amount) => (amount ?? 0) === 0);
    return isFree ? null : unknownPlazaPriceLabel;
  }
  if (isPaid !== true) return unknownPlazaPriceLabel;
  if (subjectType === 'activity') {
    if (!isSafeInteger(lowest, 0) || !isSafeInteger(highest, Math.max(1, lowest)))
      return unknownPlazaPriceLabel;
    return lowest === highest ? yuanText(lowest) : `${yuanText(lowest)}–${yuanText(highest)}`;
  }
  if (subjectType === 'post') {
    return isSafeInteger(diamondAmount, 1) ? `${groupDigits(diamondAmount)} 钻石` : unknownPlazaPriceLabel;
  }
  return isSafeInteger(priceMinor, 1) ? yuanText(priceMinor) : unknownPlazaPriceLabel;
}
