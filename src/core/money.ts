import { isSafeInteger } from './json';

// Amounts are whole numbers of fen. Only whole-number arithmetic, so that no amount is ever rounded.

const YUAN = /^(0|[1-9]\d*)(?:\.(\d{1,2}))?$/;
const MIN_WITHDRAWAL = 10_000;

/** "¥" and two decimals, "-" before a negative amount. The amount must be a safe integer. */
export function yuanText(minor: number): string {
  const fen = Math.abs(minor);
  const rest = fen % 100;
  return `${minor < 0 ? '-' : ''}¥${(fen - rest) / 100}.${String(rest).padStart(2, '0')}`;
}

/** An amount as it stands in a field: 1250 is "12.50". */
export const typedYuan = (minor: number): string => yuanText(minor).replace('¥', '');

/** Basis points with two decimals: 1250 is "12.50%". */
export const percentText = (bps: number): string => `${(bps / 100).toFixed(2)}%`;

/** An amount that the server sent, as Android screens show it. */
export function serverMoney(minor: unknown): string {
  return isSafeInteger(minor, 0) ? yuanText(minor) : '待服务端确认';
}

/** The prices from lowest to highest, in fen; null when there is nothing to pay or nothing to go by. */
export function androidPriceRangeLabel(lowest: unknown, highest: unknown): string | null {
  if (!isSafeInteger(lowest, 0) || !isSafeInteger(highest, 1) || lowest > highest) return null;
  if (lowest === 0) return `免费起 · 最高 ${yuanText(highest)}`;
  return lowest === highest ? yuanText(lowest) : `${yuanText(lowest)}–${yuanText(highest)}`;
}

/** What a recharge can cost: 1 to 1000 whole yuan, in fen. */
export const isRechargePrice = (minor: unknown): minor is number =>
  isSafeInteger(minor, 100, 100_000) && minor % 100 === 0;

/** The fen of a custom recharge, typed as 1 to 1000 whole yuan. */
export function customRechargeMinor(text: string): number | null {
  return /^[1-9]\d{0,3}$/.test(text) && Number(text) <= 1000 ? Number(text) * 100 : null;
}

/** Whether typed yuan are well formed, however many they are. */
export const isYuanText = (text: string): boolean => YUAN.test(text);

export interface TypedAmountLimits {
  /** The least amount in fen; `max` is in fen too. */
  min?: number;
  max?: number;
  /** The most digits before the point. */
  digits?: number;
}

/**
 * The fen of typed yuan: digits without a leading zero, and at most two decimals. Null for any other text and
 * beyond the limits. Nothing is trimmed. A typed percentage becomes basis points in the same way.
 */
export function yuanToFen(text: string, limits: TypedAmountLimits = {}): number | null {
  const { min = 0, max, digits = Infinity } = limits;
  const [, whole, decimals = ''] = YUAN.exec(text) ?? [];
  if (whole === undefined || whole.length > digits) return null;
  const minor = Number(whole + decimals.padEnd(2, '0'));
  return isSafeInteger(minor, min, max) ? minor : null;
}

/** The fen of a typed withdrawal of at least 100 yuan. */
export const withdrawalMinor = (text: string): number | null => yuanToFen(text, { min: MIN_WITHDRAWAL });

/** As `withdrawalMinor`, with at most 13 digits before the point. */
export const parseWithdrawalYuan = (text: string): number | null =>
  yuanToFen(text, { min: MIN_WITHDRAWAL, digits: 13 });
