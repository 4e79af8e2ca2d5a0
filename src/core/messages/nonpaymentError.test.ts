/*
 * Checks that a conflict is worded by its status, that a refusal of the app's own keeps its
 * sentence, and that a thrown null still gets the general one.
 */
import { expect, test } from 'vitest';

import { ApiError } from '../request/apiError';
import { FreeEntryIntentError } from './inputErrors';
import { nonpaymentError } from './nonpaymentError';

test('the sentence for a failed free operation', () => {
  expect(nonpaymentError(new ApiError('x', 'conflict', 409))).toBe(
    '状态或名额已变化，请刷新原记录，勿重复提交',
  );
  const running = '原操作仍在处理中，请勿重复提交';
  expect(nonpaymentError(new FreeEntryIntentError(running))).toBe(running);
  expect(nonpaymentError(null)).toBe('操作未完成，请刷新原记录后重试');
});
