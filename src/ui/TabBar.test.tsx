import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { TabBar } from './TabBar';

test('the tab of the page on show is selected, and can be pressed again', () => {
  const navigate = vi.fn();
  const { rerender } = render(<TabBar active="notifications" navigate={navigate} />);
  const selected = screen.getByRole('tab', { selected: true });
  expect(selected.textContent).toBe('动态');
  fireEvent.click(selected);
  expect(navigate).toHaveBeenCalledExactlyOnceWith('notifications');
  rerender(<TabBar active="wallet" navigate={navigate} />);
  expect(screen.queryByRole('tab', { selected: true })).toBeNull();
});
