/*
 * Formats unknown report values as counts, yuan or GiB, with one fixed text for those that fail
 * the integer check, so a bad figure isn't shown as zero.
 */
import { isSafeInteger } from '../../core/json';
import { yuanText } from '../../core/money';
import { groupDigits } from '../../core/text';

export const UNAVAILABLE = '暂不可用';

export const reportCount = (value: unknown): string =>
  isSafeInteger(value, 0) ? groupDigits(value) : UNAVAILABLE;

/**
 * Negative amounts are allowed here: -5 gives `-¥0.05`, while a negative count is unavailable.
 */
export const reportRmb = (minor: unknown): string => (isSafeInteger(minor) ? yuanText(minor) : UNAVAILABLE);

export const reportBytes = (value: unknown): string =>
  isSafeInteger(value, 0) ? `${(value / 2 ** 30).toFixed(1)} GiB` : UNAVAILABLE;
