import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, leaveAndReturn, press, type } from '../../../core/testing/hands';
import { managedScene } from '../../testing/managedScene';
import { ManageActivitiesScreen } from '../workspace/ManageActivitiesAndroid';

const REASON = '可选，最多1000字';

test.each([
  ['返回活动列表', '上次查看'],
  ['编辑活动回顾', '重新核对回顾'],
])('%s asks before it drops the reason that a folded panel holds', async (way, there) => {
  const { scope, activity } = managedScene('旧书交换日');
  const { activityId: _, ...owner } = scope;
  render(<ManageActivitiesScreen {...owner} contextVersion="1" navigate={vi.fn()} />);
  fireEvent.change(await screen.findByLabelText('筛选已载入活动'), { target: { value: activity.title } });
  await press(await screen.findByLabelText(`管理活动 ${activity.title}`));
  await press('活动上下架');
  await screen.findByText('公开展示：已上架');
  type(REASON, '场地漏水');
  await leaveAndReturn();
  await press(way);
  await answer('继续编辑');
  await press('活动上下架');
  await screen.findByDisplayValue('场地漏水');
  await leaveAndReturn();
  await press(way);
  await answer('关闭管理');
  await screen.findByText(there);
  expect(screen.queryByText('活动上下架')).toBeNull();
});
