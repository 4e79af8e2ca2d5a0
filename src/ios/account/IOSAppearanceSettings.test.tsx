/*
 * Tests the appearance panel with a real appearance store over mocked storage, covering a failed
 * write, a failed read and the system's motion setting.
 */
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press } from '../../core/testing/hands';
import { setAccessibility } from '../../platform/accessibility.node';
import { createAppearanceStore } from '../../ui/ios/appearanceStore';
import { IOSDesignProvider } from '../../ui/ios/IOSDesignProvider';
import { IOSAppearanceSettings } from './IOSAppearanceSettings';

/**
 * Each test gets new mocks, so call counts and planned failures don't leak. Reading null stands
 * for a device with nothing saved.
 */
const newStorage = () => ({ read: vi.fn(async () => null), write: vi.fn(async (_text: string) => {}) });
const isOff = (label: string) => screen.getByLabelText(label).getAttribute('aria-disabled') === 'true';

/**
 * The panel starts folded, so the row has to be pressed before any control exists.
 */
async function open(storage: ReturnType<typeof newStorage>) {
  render(
    <IOSDesignProvider store={createAppearanceStore(storage)}>
      <IOSAppearanceSettings />
    </IOSDesignProvider>,
  );
  await press('外观');
}

test('a choice that could not be saved says so, and is saved by the retry', async () => {
  const storage = newStorage();
  // Only the first write fails; the retry reaches the default mock and succeeds.
  storage.write.mockRejectedValueOnce(new Error('full'));
  await open(storage);
  expect(isOff('透明度')).toBe(false);
  await press('浅色');
  await screen.findByText('外观设置保存失败，当前选择尚未保存。');
  // The sliders are off because the unsaved choice 'light' is already shown, and they work only
  // with goldglass.
  expect([isOff('透明度'), isOff('磨砂强度')]).toEqual([true, true]);
  await press('重试外观设置');
  await screen.findByText('外观保存在此设备');
  expect(JSON.parse(storage.write.mock.calls[1]![0])).toMatchObject({ style: 'light' });
});

test('nothing can be chosen while the stored appearance is unreadable', async () => {
  const storage = newStorage();
  storage.read.mockRejectedValue(new Error('locked'));
  await open(storage);
  await screen.findByText('无法读取已保存的外观，不会覆盖原设置。');
  // The filter keeps the labels that are off, so a length of 3 means all three are.
  expect(['浅色', '透明度', '减少动画'].filter(isOff)).toHaveLength(3);
});

test('the phone’s own wish for less motion holds the switch on', async () => {
  // Set before rendering, so the panel opens with the system's wish already in force.
  setAccessibility('reduceMotion', true);
  await open(newStorage());
  await screen.findByText('系统已开启减少动态效果，应用会保持此设置。');
  expect(screen.getByRole('switch').getAttribute('aria-checked')).toBe('true');
  expect(isOff('减少动画')).toBe(true);
});
