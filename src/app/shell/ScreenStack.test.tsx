import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { RootTab } from '../../navigation/routes';
import { loadScreen } from '../screens/LoadedScreen';
import type { Shell } from '../screens/screenArguments';
import { ScreenStack } from './ScreenStack';

test('an answer takes nobody along who has left its tab', async () => {
  const { signIn, faults } = connectSandbox();
  await loadScreen('NotificationsScreen');
  const navigate = vi.fn();
  const shell = { token: await signIn(), access: null, navigate } as unknown as Shell;
  const stackOn = (tab: RootTab) => (
    <ScreenStack route={{ screen: tab }} visitedTabs={['notifications']} shell={shell} onBack={() => {}} />
  );
  const { rerender } = render(stackOn('notifications'));
  const [open] = await screen.findAllByRole('button', { name: '查看详情' });
  const answer = faults.hold('POST /me/notifications/{id}/read');
  await press(open!);
  rerender(stackOn('account'));
  await act(async () => answer());
  await vi.waitFor(() => expect(open!.getAttribute('aria-disabled')).not.toBe('true'));
  expect(navigate).not.toHaveBeenCalled();

  rerender(stackOn('notifications'));
  await press(open!);
  expect(navigate).toHaveBeenCalledTimes(1);
});
