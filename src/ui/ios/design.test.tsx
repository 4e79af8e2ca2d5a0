import { act, render, renderHook, screen, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';

import { accessibility, setAccessibility } from '../../platform/accessibility.node';
import { createAppearanceStore } from './appearanceStore';
import { useIOSDesign, useIOSScreenStyles } from './design';
import { IOSAppearanceBackdrop } from './IOSAppearanceBackdrop';
import { IOSDesignProvider } from './IOSDesignProvider';
import { IOSContentEntrance } from './motion';
import { resolveIOSContentMetrics, resolveIOSTheme } from './theme';

function provider() {
  const store = createAppearanceStore({ read: async () => null, write: async () => {} });
  return ({ children }: { children?: ReactNode }) => (
    <IOSDesignProvider store={store}>{children}</IOSDesignProvider>
  );
}

test.each<[Parameters<typeof resolveIOSTheme>, string, string]>([
  [['goldglass', false, 25], 'rgba(26, 35, 30, 0.985)', 'rgba(212, 181, 122, 0.6)'],
  [['goldglass', false, 75], 'rgba(26, 35, 30, 0.945)', 'rgba(212, 181, 122, 0.18)'],
  [['goldglass', false, 150], 'rgba(26, 35, 30, 0.92)', 'rgba(212, 181, 122, 0.16)'],
  [['goldglass', false, Infinity], 'rgba(26, 35, 30, 0.97)', 'rgba(212, 181, 122, 0.2)'],
  [['goldglass', false, 50, true], '#1A231E', '#A6926B'],
  [['goldglass', true], '#1A231E', '#829086'],
  [['light', true], '#FFFFFF', '#77827A'],
  [['unknown'], '#1A231E', '#344039'],
])('the theme of %j', (inputs, surface, separator) => {
  expect(resolveIOSTheme(...inputs).colors).toMatchObject({ surface, separator });
});

test('the room for the tab bar grows with the text, up to a limit', () => {
  expect(resolveIOSContentMetrics(359, 34, 0.8)).toEqual({ gutter: 16, tabHeight: 56, contentBottom: 110 });
  expect(resolveIOSContentMetrics(768, 0, 3)).toEqual({ gutter: 32, tabHeight: 76, contentBottom: 96 });
});

test('surfaces are opaque until the appearance is loaded, and the system’s settings win over it', async () => {
  const { result } = renderHook(useIOSDesign, { wrapper: provider() });
  expect(result.current.theme.colors.surface).toBe('#1A231E');
  await waitFor(() => expect(result.current.theme.colors.surface).toBe('rgba(26, 35, 30, 0.97)'));
  act(() => {
    setAccessibility('reduceTransparency', true);
    setAccessibility('reduceMotion', true);
  });
  expect(result.current).toMatchObject({ reduceMotion: true, theme: { colors: { surface: '#1A231E' } } });
});

test('a setting that the system can’t tell counts as on', async () => {
  vi.spyOn(accessibility, 'get').mockRejectedValueOnce(new Error('unknown'));
  const { result } = renderHook(useIOSDesign, { wrapper: provider() });
  await waitFor(() => expect(result.current).toMatchObject({ reduceMotion: true, highContrast: false }));
});

test('a screen’s styles take the theme only under a provider', async () => {
  const base = { title: { margin: 1, color: 'red' }, row: { gap: 2 } };
  const useStyles = () => useIOSScreenStyles(base, ({ colors }) => ({ title: { color: colors.text } }));
  expect(renderHook(useStyles).result.current).toBe(base);
  const { result } = renderHook(useStyles, { wrapper: provider() });
  await waitFor(() => expect(result.current).toEqual({ ...base, title: { margin: 1, color: '#F5F2E9' } }));
});

test('without a provider content shows at once, on no backdrop', () => {
  render(
    <IOSContentEntrance>
      <IOSAppearanceBackdrop />
      <Text>正文</Text>
    </IOSContentEntrance>,
  );
  expect(screen.getByText('正文').parentElement?.style.opacity).toBe('1');
  expect(screen.queryByTestId('ios-appearance-backdrop')).toBeNull();
});
