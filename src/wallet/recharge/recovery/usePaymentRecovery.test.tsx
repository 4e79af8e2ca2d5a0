import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { setAppState } from '../../../platform/appLifecycle.node';
import type { PaymentRecoveryResult } from './paymentRecoveryResult';
import { usePaymentRecovery } from './usePaymentRecovery';

test('looks at the payment now and at every return, and keeps what it knew when that fails', async () => {
  const answers: (PaymentRecoveryResult | Error)[] = [
    { state: 'pending', orderId: 'o1' },
    new Error('lost'),
    { state: 'credited', orderId: 'o1' },
  ];
  const restore = async () => {
    const answer = answers.shift()!;
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const initialProps = { restore } as Parameters<typeof usePaymentRecovery>[0];
  const { result, rerender } = renderHook(usePaymentRecovery, { initialProps });
  await waitFor(() => expect(result.current).toMatchObject({ result: { state: 'pending' }, message: '' }));
  act(() => setAppState('active'));
  await waitFor(() => expect(result.current.message).toMatch(/^暂未确认原支付单状态/));
  expect(result.current.result?.state).toBe('pending');
  act(() => setAppState('active'));
  await waitFor(() => expect(result.current).toMatchObject({ result: { state: 'credited' }, message: '' }));

  rerender(null);
  act(() => setAppState('active'));
  expect(result.current).toEqual({ result: null, message: '' });
});
