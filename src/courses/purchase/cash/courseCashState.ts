import type { NativeCommerceChoice } from '../../../wallet/nativeCommerce/nativeCommerceQuote';

export interface CourseCashState {
  status: 'checking' | 'unavailable' | 'blocked' | 'owned' | 'error' | 'ready';
  /** What may be ordered, while the status is "ready". */
  choice: NativeCommerceChoice | null;
  message: string;
}

/** A state in which nothing may be ordered. */
export const courseCashState = (
  status: Exclude<CourseCashState['status'], 'ready'>,
  message: string,
): CourseCashState => ({ status, choice: null, message });
