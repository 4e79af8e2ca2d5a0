/*
 * Renders a small page inside and outside a fake host to check what the route hooks tell it.
 */
import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import {
  IOSRouteContext,
  useIOSPanelBack,
  useIOSRouteTitle,
  useIOSUnsavedChanges,
  type IOSRoute,
} from './routeContext';

function Page({ dirty, onBack }: { dirty: boolean; onBack: () => void }) {
  const titled = useIOSRouteTitle('订单详情');
  useIOSUnsavedChanges(dirty);
  useIOSPanelBack(onBack);
  return titled ? null : '订单详情';
}

// The host's removal function does nothing on purpose: the hook itself must silence a handler that
// is called late.
test('a native host hears the title and unsaved edits, and calls the newest back handler until it is gone', () => {
  const handlers: (() => void)[] = [];
  const unsaved: boolean[] = [];
  const host: IOSRoute = {
    native: true,
    focused: true,
    setTitle: vi.fn(),
    setUnsaved: (value) => unsaved.push(value),
    registerPanelBack(onBack) {
      handlers.push(onBack);
      return () => {};
    },
  };
  const backs: string[] = [];
  const draw = (dirty: boolean, name: string) => (
    <IOSRouteContext.Provider value={host}>
      <Page dirty={dirty} onBack={() => backs.push(name)} />
    </IOSRouteContext.Provider>
  );
  const { rerender, unmount, container } = render(draw(false, 'first'));
  rerender(draw(true, 'second'));
  expect(container.textContent).toBe('');
  expect(host.setTitle).toHaveBeenCalledExactlyOnceWith('订单详情');
  expect(handlers).toHaveLength(1);
  // Registered during the first render, yet it must reach the callback of the second.
  handlers[0]!();
  unmount();
  handlers[0]!();
  expect(backs).toEqual(['second']);
  // Mounting reports false. The redraw first cleans up with false and then reports true, and
  // unmounting ends with false.
  expect(unsaved).toEqual([false, false, true, false]);
});

test('without a host a page draws its own title', () => {
  const { container } = render(<Page dirty onBack={() => {}} />);
  expect(container.textContent).toBe('订单详情');
});
