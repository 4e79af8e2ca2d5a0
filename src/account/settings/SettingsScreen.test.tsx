import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { createAndroidAppearanceStore } from '../../ui/appearance/appearanceStore';
import { AndroidAppearanceStoreContext } from '../../ui/appearance/useAndroidAppearance';
import { SettingsScreen } from './SettingsScreen';

async function openAppearance(stored: { text: string | null } = { text: null }) {
  const write = vi.fn(async (_text: string) => {});
  render(
    <AndroidAppearanceStoreContext.Provider
      value={createAndroidAppearanceStore({ read: async () => stored.text, write })}
    >
      <SettingsScreen user={{ passwordConfigured: false }} navigate={vi.fn()} onLogout={async () => {}} />
    </AndroidAppearanceStoreContext.Provider>,
  );
  await press('外观');
  return { write };
}

test('the chosen style shows in the menu', async () => {
  await openAppearance();
  await press('浅色');
  await press('返回');
  screen.getByText('未启用');
  screen.getByText('浅色');
  expect(screen.queryByText('选择风格')).toBeNull();
});

test('an unreadable record shuts the controls until it has been read', async () => {
  const stored = { text: '{' };
  const { write } = await openAppearance(stored);
  await screen.findByText('外观偏好暂不能读取，原设置未改动，请重试。');
  for (const control of ['slider', 'switch', 'radio'].flatMap((role) => screen.getAllByRole(role))) {
    expect(control.getAttribute('aria-disabled')).toBe('true');
  }

  stored.text = '{"transparency":20}';
  await press('重试读取外观');
  await screen.findByText('透明度 20%');
  expect(write).not.toHaveBeenCalled();
});
