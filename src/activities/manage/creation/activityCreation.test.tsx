import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, press, type } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { DialogHost } from '../../../ui/DialogHost';
import { ManageActivitiesScreen } from '../workspace/ManageActivitiesAndroid';

const CREATE = 'POST /communities/{id}/activities';

test('a new activity is refused without a place, then published once and found in the list', async () => {
  const { world, signIn, sent, faults } = connectSandbox();
  const owner = { accountId: world.accounts.lin.id, communityId: world.communities.reading.id };
  render(
    <>
      <ManageActivitiesScreen {...owner} token={await signIn()} contextVersion="1" navigate={vi.fn()} />
      <DialogHost />
    </>,
  );
  type('活动主题', '江边读诗');
  expect(isEnabled('立即发布')).toBe(false);
  type('活动介绍与参与价值', '带一首喜欢的诗来。');
  await press('立即发布');
  await press('确认提交');
  await screen.findByText('请填写活动地点');

  type('城市、地址与会场', '滨江公园');
  await press('保存草稿');
  const release = faults.hold(CREATE);
  await press('立即发布');
  await press('确认提交');
  await vi.waitFor(() => expect(sent(CREATE)).toHaveLength(1));
  expect(screen.queryByText('请填写活动地点')).toBeNull();
  release();
  await screen.findByText('活动创建结果已确认，当前状态：已发布。');
  type('筛选已载入活动名称', '江边');
  await screen.findByLabelText('管理活动 江边读诗');
  expect(screen.getByPlaceholderText('活动主题')).toHaveProperty('value', '');
  expect(screen.queryByText('恢复草稿')).toBeNull();
  expect(sent(CREATE)).toHaveLength(1);
});
