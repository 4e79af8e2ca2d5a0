import { nonpaymentError } from '../messages/nonpaymentError';
import { type ScreenOperation, useOperation } from './useOperation';

export type NonpaymentOperation = Pick<ScreenOperation, 'isCurrent' | 'run' | 'busy' | 'message'>;

/** `useOperation` for a screen whose work goes on in the background. The key names what it belongs to. */
export const useNonpaymentOperation = (key: string): NonpaymentOperation =>
  useOperation([key], { sentenceFor: nonpaymentError, followsForeground: false });
