import { isSafeInteger } from '../../core/json';

export const MAX_VALIDITY_DAYS = 3650;
export const MAX_PLANNED_LESSONS = 5000;

/** Nothing but digits, for a number within the limits. */
export const isTypedCount = (typed: string, min: number, max: number): boolean =>
  /^\d+$/.test(typed) && isSafeInteger(Number(typed), min, max);

/** The number that was typed, from 1 to `max`, with any blanks around it; null for anything else. */
export function typedCount(typed: string, max: number): number | null {
  const digits = typed.trim();
  return isTypedCount(digits, 1, max) ? Number(digits) : null;
}
