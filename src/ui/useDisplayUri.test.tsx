import { renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { useDisplayUri } from './useDisplayUri';

test('never answers with the picture that it was asked for before', async () => {
  const { result, rerender } = renderHook(useDisplayUri, { initialProps: 'file:///first.png' });
  await waitFor(() => expect(result.current).toBe('file:///first.png'));
  rerender('file:///second.png');
  expect(result.current).toBeUndefined();
  await waitFor(() => expect(result.current).toBe('file:///second.png'));
  rerender('https://example.com/third.png');
  expect(result.current).toBe('https://example.com/third.png');
});
