/*
 * Joins the plan client to the real store provider instead of a scripted one, with only the App
 * Store itself replaced. A purchase leaves a pending record in the provider; the client refuses to
 * go on with it, and retrying from the provider fails or is declined. Throughout, no payment sheet
 * may open and just one order may be sent.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { setAppStore } from '../../../platform/appStore.node';
import { openDialog } from '../../../platform/dialogs';
import { StorePurchaseProvider } from '../../store/StorePurchaseProvider';
import { useStorePurchases } from '../../store/useStorePurchases';
import { connectStore } from '../../testing/connectStore';
import { appStoreClient, scriptedStore } from '../../testing/planBuyer';
import { planStorePort } from './planStorePort';

const { signal } = new AbortController();

/**
 * The dialog opens only after some asynchronous work, so its title is awaited before the choice is
 * made.
 */
async function answerPrice(choice: string) {
  await waitFor(() => expect(openDialog()?.title).toMatch(/^确认 .* 购买$/));
  await answer(choice);
}

test('the real provider opens no sheet for a plan, neither at once nor when its record is taken up again', async () => {
  const { world, signIn, sent } = connectSandbox();
  const token = await signIn();
  const userId = world.accounts.lin.id;
  // Stands where the App Store would open its sheet, so a single call to it would fail the test.
  const openSheet = vi.fn(async () => {});
  const { product } = scriptedStore(userId);
  setAppStore({ ...connectStore(), products: async () => [product], request: openSheet });
  const { result: provider } = renderHook(useStorePurchases, {
    wrapper: (inside) => <StorePurchaseProvider {...{ token, userId, ...inside }} onCompleted={() => {}} />,
  });
  await waitFor(() => expect(provider.current.connected).toBe(true));
  // The callbacks read `provider.current` at each call, so the port follows the provider's
  // rerenders.
  const store = planStorePort(
    () => provider.current,
    () => true,
  );
  const client = appStoreClient(world, token, { store });

  // The provider's record isn't the App Store's, so the client doesn't take it for its own.
  await act(() => expect(client.purchase(signal)).rejects.toMatchObject({ reason: 'pending' }));
  const { status, orderId } = await client.recover(signal);
  // Both sides name the same order, although the client doesn't accept the provider's record as
  // its payment.
  expect([status, provider.current.pending?.recordId]).toEqual(['pending', orderId]);
  await expect(client.purchase(signal)).rejects.toMatchObject({ reason: 'existing' });
  await expect(client.continuePurchase(signal)).rejects.toMatchObject({ reason: 'pending' });
  await expect(client.recover(signal, true)).rejects.toMatchObject({ reason: 'pending' });

  // The expectation is attached before the dialog is answered, so the rejection is already handled
  // when it comes.
  const agreed = expect(provider.current.retryPending()).rejects.toThrow('账号绑定参数缺失');
  await answerPrice('继续购买');
  await agreed;
  // Agreeing left the record in place, so it can be retried; declining is what clears it.
  const declined = provider.current.retryPending();
  await answerPrice('取消');
  await act(() => declined);
  expect(provider.current.pending).toBeNull();
  expect(openSheet).not.toHaveBeenCalled();
  expect(sent('POST /orders')).toHaveLength(1);
});
