import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { useOpaqueRenderKey } from './useOpaqueRenderKey';

test('the key moves on with every change of identity, also back to an earlier one', () => {
  const { result, rerender } = renderHook(useOpaqueRenderKey, { initialProps: 'a' });
  const keys = ['a', 'a', 'b', 'b', 'a'].map((identity) => {
    rerender(identity);
    return result.current;
  });
  expect(keys).toEqual([0, 0, 1, 1, 2]);
});
