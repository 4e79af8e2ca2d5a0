import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../../core/testing/hands';
import { setAccessibility } from '../../../platform/accessibility.node';
import { styles as facadeStyles } from '../../widgets';
import { IOSDesignProvider } from '../IOSDesignProvider';
import { IOSRouteContext } from '../routeContext';
import { Button } from './Button';
import { CommunitySwitcher } from './CommunitySwitcher';
import { Field } from './Field';
import { Header } from './Header';
import { Screen, type ScreenProps } from './Screen';
import { styles } from './styles';

test('the facade has a style of its own for every one of the kit', () => {
  expect(Object.keys(facadeStyles)).toEqual(expect.arrayContaining(Object.keys(styles)));
});

test.each([
  [undefined, '返回我的', ''],
  [undefined, '保存', '保存'],
  [false, '返回我的', 'EDIT编辑资料返回我的'],
])('a hosted header (native header: %s) with the action %s draws "%s"', (nativeHeader, action, drawn) => {
  const route = { native: true, nativeHeader, focused: true, setTitle: vi.fn(), setUnsaved() {} };
  const { container } = render(
    <IOSRouteContext.Provider value={route}>
      <Header eyebrow="EDIT" title="编辑资料" action={<Button title={action} />} />
    </IOSRouteContext.Provider>,
  );
  expect(container.textContent).toBe(drawn);
  expect(route.setTitle).toHaveBeenCalledWith('编辑资料');
});

test.each<[ScreenProps, boolean]>([
  [{ onRefresh() {} }, true],
  [{ onRefresh() {}, scrollRefreshEnabled: true }, false],
  [{ virtualized: true, onRefresh() {} }, false],
  [{ virtualized: true }, true],
])('a refreshing page with %o shows the loading block: %s', (props, shown) => {
  render(<Screen refreshing {...props} />);
  expect(screen.queryByTestId('screen-loading-indicator') !== null).toBe(shown);
});

test('a field has the accent border while it has the focus, and its caller hears of it', async () => {
  const onFocus = vi.fn();
  await act(async () => render(<Field onFocus={onFocus} />, { wrapper: IOSDesignProvider }));
  const field = screen.getByRole('textbox');
  const resting = field.style.borderTopColor;
  fireEvent.focus(field);
  expect(field.style.borderTopColor).toBe('rgb(224, 194, 124)');
  expect(onFocus).toHaveBeenCalledOnce();
  fireEvent.blur(field);
  expect(field.style.borderTopColor).toBe(resting);
});

test('the switcher closes without waiting for the switch, and takes a second choice at once', async () => {
  setAccessibility('reduceMotion', true);
  const communities = [
    { communityId: 'books', name: '读书会', membershipRole: 'community_admin' },
    { communityId: 'runners', name: '晨跑队', membershipRole: 'guest' },
  ];
  const onSelect = vi.fn((_id: string) => new Promise(() => {}));
  render(<CommunitySwitcher access={{ communities }} onSelect={onSelect} />);
  expect(screen.queryByLabelText('社群管理')).toBeNull();
  for (const row of ['管理员', '成员']) {
    await press('发现更多社群');
    await press(row);
    expect(screen.queryByText('切换社群')).toBeNull();
  }
  expect(onSelect.mock.calls).toEqual([['books'], ['runners']]);
});
