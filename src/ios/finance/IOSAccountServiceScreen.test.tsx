import { render, screen } from '@testing-library/react';
import { test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { Button } from '../../ui/widgets';
import { IOSAccountServiceScreen } from './IOSAccountServiceScreen';
import type { OrdersScreenProps } from './orders/OrdersScreen';

// The real screen never hands an order on.
vi.mock('./orders/OrdersScreen', () => ({
  OrdersScreen: ({ initialOrderId = '', onInvoice }: OrdersScreenProps) => (
    <Button title={`订单 ${initialOrderId}`} onPress={() => onInvoice?.(wanted.id)} />
  ),
}));
const wanted = vi.hoisted(() => ({ id: '' }));

test('an order that is handed on shows its invoice, whose exit returns to that order', async () => {
  const { world, signIn } = connectSandbox();
  const accountId = world.accounts.lin.id;
  const invoice = world.invoices.all.find((one) => one.applicantUserId === accountId && one.orderId)!;
  wanted.id = invoice.orderId!;
  const route = { screen: 'orders', entityId: 'other', accountId, token: await signIn() } as const;
  render(<IOSAccountServiceScreen {...route} navigate={vi.fn()} />);
  await press('订单 other');
  await screen.findByText(invoice.itemName);
  await press('返回');
  screen.getByText(`订单 ${wanted.id}`);
});
