import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { managedScene } from '../../testing/managedScene';
import { AndroidActivityOrganizerPanel } from './AndroidActivityOrganizerPanel';

test('with writes switched off the impact can be seen but not confirmed', async () => {
  const { scope } = managedScene('旧书交换日');
  render(<AndroidActivityOrganizerPanel {...scope} contextVersion="1" enabled={false} />);
  await press('延期或取消活动');
  fireEvent.change(await screen.findByLabelText('活动变更说明'), { target: { value: '下雨' } });
  await press('核对操作影响');
  await screen.findByText(/^通知涉及 [1-9]/);
  screen.getByText('主办方操作提交暂未开放，可核对影响；不会修改活动或触发退款。');
  expect(isEnabled('确认延期活动')).toBe(false);
});
