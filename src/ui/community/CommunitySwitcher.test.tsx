import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { setAccessibility } from '../../platform/accessibility.node';
import { Button } from '../widgets/Button';
import { CommunitySwitcher, type CommunitySwitcherProps } from './CommunitySwitcher';

const communities = [
  { communityId: 'books', name: '周末读书会', membershipRole: 'community_owner', managementAvailable: true },
  { communityId: 'runners', name: '江边晨跑小队', membershipRole: 'guest' },
];
const access = { currentCommunity: communities[0]!, communities };

function open(props: Partial<CommunitySwitcherProps> = {}) {
  act(() => setAccessibility('reduceMotion', true));
  render(<CommunitySwitcher access={access} onSelect={async () => true} {...props} />);
  fireEvent.click(screen.getByLabelText('打开社群切换'));
}

test('one switch runs at a time, and the sheet closes only when it took effect', async () => {
  let answer = (_switched: boolean) => {};
  const onSelect = vi.fn(() => new Promise<boolean>((resolve) => (answer = resolve)));
  open({ onSelect });
  fireEvent.click(screen.getByText('江边晨跑小队'));
  screen.getByText('切换中…');
  fireEvent.click(screen.getByText('✓'));
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('runners');

  await act(async () => answer(false));
  screen.getByText('切换失败，请重试');
  fireEvent.click(screen.getByText('江边晨跑小队'));
  expect(screen.queryByText('切换失败，请重试')).toBeNull();
  await act(async () => answer(true));
  expect(screen.queryByText('切换社群')).toBeNull();
});

test.each([
  ['the compact bar shows the role', { nativeCompactLayout: true }, ['community-switcher-role']],
  ['the wide bar offers the management', {}, ['community-switcher-management']],
  ['which can be switched off', { managementEnabled: false }, []],
  ['and needs a community that allows it', { access: { communities } }, []],
])('%s', (_, props, shown) => {
  open(props);
  const slots = ['community-switcher-role', 'community-switcher-management'];
  expect(slots.filter((slot) => screen.queryByTestId(slot))).toEqual(shown);
});

test("the app's own services take the place of the built-in rows, and can close the sheet", () => {
  const androidServices = (close: () => void) => <Button title="兑换码" onPress={close} />;
  open({ androidServices, onCreateCommunity: () => {} });
  expect(screen.queryByText('创建社群')).toBeNull();
  fireEvent.click(screen.getByText('兑换码'));
  expect(screen.queryByText('切换社群')).toBeNull();
});

test('a press in the sheet leaves it open, one beside it closes it', () => {
  open();
  fireEvent.click(screen.getByText('切换社群'));
  fireEvent.click(screen.getByLabelText('关闭社群切换'));
  expect(screen.queryByText('切换社群')).toBeNull();
});
