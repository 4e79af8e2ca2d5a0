import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { StorePurchaseContext } from '../../ios/store/storePurchases';
import { StorePurchases } from '../../ios/store/useStorePurchases';
import { useBoughtMembership } from './useBoughtMembership';

test('only a new purchase that leads to this community is told, and once', () => {
  const onBought = vi.fn();
  let lastCompleted = { targetScreen: 'community', targetEntityId: 'own' };
  const { rerender } = renderHook(() => useBoughtMembership('own', () => onBought()), {
    wrapper: (props) => (
      <StorePurchases.Provider value={{ lastCompleted } as StorePurchaseContext} {...props} />
    ),
  });
  lastCompleted = { targetScreen: 'community', targetEntityId: 'other' };
  rerender();
  expect(onBought).not.toHaveBeenCalled();
  lastCompleted = { targetScreen: 'community', targetEntityId: 'own' };
  rerender();
  rerender();
  expect(onBought).toHaveBeenCalledOnce();
});
