import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { courseDeadlineInput } from './courseDeadline';
import { MAX_PLANNED_LESSONS, MAX_VALIDITY_DAYS, typedCount } from './typedCount';

type TypedTerms = Record<'validityDays' | 'deliveryDueAt' | 'plannedLessonCount', string>;

/** The validity, deadline and planned size of a new course, for its request. `miscounted` refuses either count. */
export function courseTerms(typed: TypedTerms, miscounted: string) {
  function count(text: string, max: number): number {
    const value = typedCount(text, max);
    if (value === null) throw new NonpaymentInputError(miscounted);
    return value;
  }

  const validityDays = typed.validityDays.trim() ? count(typed.validityDays, MAX_VALIDITY_DAYS) : null;
  const deliveryDueAt = courseDeadlineInput(typed.deliveryDueAt.trim());
  return {
    ...(validityDays !== null && { validityDays }),
    ...(deliveryDueAt !== '' && { deliveryDueAt }),
    plannedLessonCount: count(typed.plannedLessonCount, MAX_PLANNED_LESSONS),
  };
}
