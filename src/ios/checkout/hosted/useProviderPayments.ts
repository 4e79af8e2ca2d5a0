// Android's community home asks for the hosted checkout too, so this file mustn't load the provider.
import { createContext, useContext } from 'react';

import type { ProviderPaymentRecord } from './providerPaymentRecord';
import type { ProviderPaymentRequest } from './startProviderPayment';

export interface ProviderPaymentContext {
  pending: ProviderPaymentRecord | null;
  lastCompleted: ProviderPaymentRecord | null;
  /** Answers a sentence for the member. The caller keeps to one start at a time. */
  startProviderPayment: (request: ProviderPaymentRequest) => Promise<string>;
  retryPendingProviderPayment: () => Promise<void>;
}

export const ProviderPayments = createContext<ProviderPaymentContext | null>(null);

export const useOptionalProviderPayments = () => useContext(ProviderPayments);

export function useProviderPayments(): ProviderPaymentContext {
  const payments = useOptionalProviderPayments();
  if (!payments) throw new Error('useProviderPayments 必须在 ProviderPaymentProvider 内使用');
  return payments;
}
