import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { useViewState } from '../../../core/useController';
import { onForeground } from '../../../platform/foreground';
import { createPayer, createPaymentState, type PaymentSession } from './payer';
import { PaymentBanner } from './PaymentBanner';
import { refreshProviderPaymentStatus, restoreProviderPayment } from './paymentStatus';
import { retryPendingProviderPayment, startProviderPayment } from './startProviderPayment';
import { type ProviderPaymentContext, ProviderPayments } from './useProviderPayments';

/** The owner of an account's payment at a hosted checkout. Each new `onCompleted` has it ask the server again. */
export function ProviderPaymentProvider(props: PaymentSession & { children: ReactNode }) {
  const { token, userId, onCompleted, children } = props;
  const [state] = useState(createPaymentState);
  const { pending, lastCompleted, message, tone } = useViewState(state);
  const payer = useMemo(
    () => createPayer(state, { token, userId, onCompleted }, apiRequest),
    [state, token, userId, onCompleted],
  );

  useEffect(() => {
    let isCurrent = true;
    void restoreProviderPayment(payer, () => isCurrent);
    const stop = onForeground(() => void refreshProviderPaymentStatus(payer));
    return () => {
      isCurrent = false;
      stop();
    };
  }, [payer]);

  const context = useMemo<ProviderPaymentContext>(
    () => ({
      pending,
      lastCompleted,
      startProviderPayment: (request) => startProviderPayment(payer, request),
      retryPendingProviderPayment: () => retryPendingProviderPayment(payer),
    }),
    [payer, pending, lastCompleted],
  );
  const action = pending
    ? { label: '核验状态', onPress: () => void retryPendingProviderPayment(payer).catch(() => {}) }
    : { label: '知道了', onPress: () => state.change({ message: '' }) };

  return (
    <ProviderPayments.Provider value={context}>
      <View style={styles.area}>
        {children}
        {message !== '' && <PaymentBanner message={message} tone={tone} {...action} />}
      </View>
    </ProviderPayments.Provider>
  );
}

const styles = StyleSheet.create({ area: { flex: 1 } });
