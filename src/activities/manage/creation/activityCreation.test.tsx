import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { API_URL } from '../../../core/api';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { answer, isEnabled, press, type } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { SceneLayer } from '../../../navigation/SceneLayer';
import { openAuthoringCreation } from '../../../publishing/creation/journal/openAuthoringCreation';
import { createSinglePublishDraftStore } from '../../../publishing/drafts/createSinglePublishDraftStore';
import { draftOf, emptyFields } from '../../../publishing/form/publishFields';
import { DialogHost } from '../../../ui/DialogHost';
import { ManageActivitiesScreen } from '../workspace/ManageActivitiesAndroid';

const CREATE = 'POST /communities/{id}/activities';

test('a new activity is refused without a place or once its start has passed, then published once and found in the list', async () => {
  const { world, signIn, sent, faults } = connectSandbox();
  const account = { accountId: world.accounts.lin.id, communityId: world.communities.reading.id };
  const owner = { ...account, token: await signIn() };
  const show = () =>
    render(
      <>
        <ManageActivitiesScreen {...owner} contextVersion="1" navigate={vi.fn()} />
        <DialogHost />
      </>,
    );
  const { unmount } = show();
  type('活动主题', '江边读诗');
  expect(isEnabled('立即发布')).toBe(false);
  type('活动介绍与参与价值', '带一首喜欢的诗来。');
  await press('立即发布');
  await press('确认提交');
  await screen.findByText('请填写活动地点');

  type('城市、地址与会场', '滨江公园');
  await press('保存草稿');
  const threeDaysLater = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 72 * 3_600_000);
  await press('立即发布');
  await press('确认提交');
  await screen.findByText('请填写未来的活动开始时间');
  unmount();
  show();
  for (const step of ['恢复草稿', '立即发布', '确认提交']) await press(step);
  await screen.findByText('请填写未来的活动开始时间');
  threeDaysLater.mockRestore();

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

test('an activity that the publish tab has found and put away is not published again from the page', async () => {
  const { world, signIn, faults } = connectSandbox();
  const account = { accountId: world.accounts.lin.id, communityId: world.communities.reading.id };
  const owner = { ...account, token: await signIn() };
  const page = (visible: boolean) => (
    <SceneLayer visible={visible}>
      <ManageActivitiesScreen {...owner} contextVersion="1" navigate={vi.fn()} />
    </SceneLayer>
  );
  // It was saved on the publish tab.
  const slot = { ...account, kind: 'activity', apiUrl: API_URL, isCurrent: () => true } as const;
  const texts = { title: '江边读诗', body: '带一首喜欢的诗来。', location: '滨江公园' };
  await createSinglePublishDraftStore({ ...slot, storage }, { read: async () => null }).save(
    draftOf({ ...emptyFields(), ...texts }, 'activity', { enabled: false, body: '', price: '' }),
  );
  const { rerender } = render(page(true));
  await press('恢复草稿');
  faults.once(CREATE, { lost: 'after' });
  await press('立即发布');
  await answer('确认提交');
  await screen.findByText('查询原创建结果');
  await press(await screen.findByLabelText('管理活动 旧书交换日'));
  await screen.findByText('返回活动列表');

  rerender(page(false));
  const { lookup, acknowledge } = openAuthoringCreation('activity', { ...owner, isCurrent: () => true });
  await acknowledge((await lookup()).record!.creationRequestKey);
  rerender(page(true));
  await press('返回活动列表');
  await waitFor(() => expect(screen.getByPlaceholderText('活动主题')).toHaveProperty('value', ''));
  expect(screen.queryByText('恢复草稿')).toBeNull();
});
