/*
 * Drives the activity management screen against a sandbox, starting from one opened activity and
 * moving through its registrations, its change and shelf panels and its recap. `show` renders the
 * screen inside a navigation state and hands that state's back step to the tests, so a press on
 * the phone's back button and the screen's own questions meet as they do in the app. The tests
 * then leave panels half-filled, hold replies or send the app to the background. They judge the
 * result by what stays on screen and by which requests the sandbox has recorded.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { ManageActivitiesScreen } from '../../activities/manage/workspace/ManageActivitiesAndroid';
import { answer, isEnabled, leaveAndReturn, press, pullDown, tap, type } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { setAppState } from '../../platform/appLifecycle.node';
import { copiesLeft } from '../../platform/files.node';
import { willPickPictures } from '../../platform/imagePicker.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { samplePicture } from '../../platform/testing/samplePicture';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';

// Called while the module loads, so it is in force before the first render.
drawLowRows();

/**
 * Waits for the labelled field, as a panel may still be loading, then replaces the whole value
 * with one change event.
 */
async function write(label: string, value: string) {
  fireEvent.change(await screen.findByLabelText(label), { target: { value } });
}
const valueOf = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;

/**
 * The store, the app state and the route are set before the render, because the screen may read
 * them as soon as it mounts. The navigation's own question is answered with no, so a step that
 * depended on it would not get away.
 */
async function show(title: string) {
  setSecureStore(createMemoryStore());
  setAppState('active');
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const navigation = createAndroidNavigationState(async () => false);
  navigation.synchronize('scope', { screen: 'manageActivities' });
  const navigate = vi.fn();
  const scope = {
    accountId: accounts.lin.id,
    token: await sandbox.signIn(),
    communityId: communities.reading.id,
  };
  render(
    <AndroidNavigationContext value={navigation}>
      <ManageActivitiesScreen {...scope} contextVersion="1" navigate={navigate} />
    </AndroidNavigationContext>,
  );
  await write('筛选已载入活动', title);
  await press(await screen.findByLabelText(`管理活动 ${title}`));
  // Goes through the same navigation object that the screen gets from the context. The two
  // callbacks are throwaway mocks, as no test here looks at them.
  const back = () => act(async () => void navigation.back(null, vi.fn(), vi.fn()));
  return { ...sandbox, navigate, back };
}

test('back leads from the registrations to the activity, to the list and to the management', async () => {
  const { back, navigate, world, faults } = await show('冬日旧书市集');
  expect(isEnabled('确认履约完成')).toBe(false);
  await press('报名名单');
  // The end of so low a list is always in sight, so one page follows the other.
  await screen.findByText(/^共 (2\d) 人 · 已加载 \1 人$/);
  // The kind of field has to agree with the words in the row: read-only for a person who has
  // checked in, editable for one who is registered. A row without a field gives null on both
  // sides, so it may contain neither word. Whatever the row, no value is filled in beforehand.
  for (const row of screen.getAllByTestId('managed-registration')) {
    const field = row.querySelector('input');
    const kind = field && (field.readOnly ? '已签到' : '报名成功');
    expect(kind).toBe(/已签到|报名成功/.exec(row.textContent)?.[0] ?? null);
    expect(field?.value ?? '').toBe('');
  }
  const rows = screen.getAllByTestId('managed-registration').length;
  // Held so that the refresh is still unanswered when the rows are counted. A list that emptied
  // itself while reading would fail there.
  const reply = faults.hold('GET /activities/{id}/registrations/page');
  await pullDown();
  expect(screen.getAllByTestId('managed-registration')).toHaveLength(rows);
  reply();
  tap('返回活动详情');
  tap('返回活动列表', 200);
  screen.getByText('活动经营详情');
  await back();
  screen.getByText('上次查看');
  await press('返回');
  expect(navigate).toHaveBeenCalledWith('management', world.communities.reading.id);
});

test('nothing removes the organiser’s open panel but its own question', async () => {
  const { back, sent } = await show('旧书交换日');
  await press('延期或取消活动');
  await write('活动变更说明', '下雨');
  // Filtering leaves the buttons that can be pressed, so an empty array means both ways out of the
  // panel are shut while it is open.
  expect(['报名名单', '编辑活动回顾'].filter(isEnabled)).toEqual([]);

  await press('核对操作影响');
  await screen.findByText('确认延期活动');
  // The confirmation belongs to the text that was checked. Changing the text has to withdraw it,
  // or a postponement could be confirmed with a message that nobody has checked.
  await write('活动变更说明', '下大雨');
  expect(screen.queryByText('确认延期活动')).toBeNull();

  await back();
  await answer('继续编辑');
  expect(valueOf('活动变更说明')).toBe('下大雨');
  await back();
  await answer('收起');
  await screen.findByText('延期或取消活动');
  // The `\b` keeps page=1 from also matching page=10 or page=12. By the end the first page has
  // been read twice, and giving up the panel has posted nothing.
  const reads = sent('GET /communities/{id}/activities/page').filter(({ query }) => /page=1\b/.test(query));
  expect([reads.length, sent('POST')]).toEqual([2, []]);
});

test('a look at another app costs neither the organiser’s text nor the outcome of a postponement', async () => {
  const { faults, sent } = await show('旧书交换日');
  await press('活动上下架');
  await screen.findByText('公开展示：已上架');
  type('可选，最多1000字', '场地漏水');
  await leaveAndReturn();
  // Each pair opens something else and closes it again: first the registrations, then the other
  // panel. The text typed for the shelf has to survive both.
  for (const step of ['报名名单', '返回活动详情', '延期或取消活动', '收起主办方操作']) await press(step);
  await press('活动上下架');
  await screen.findByDisplayValue('场地漏水');
  await press('关闭上下架管理');
  await answer('关闭管理');

  await press('延期或取消活动');
  await write('活动变更说明', '下雨');
  await leaveAndReturn();
  await press('核对操作影响');
  const release = faults.hold('POST /activities/{id}/postpone');
  await press('确认延期活动');
  await answer('确认执行');
  // The request must be on its way before the app leaves. Otherwise the trip would interrupt the
  // sending, and not the wait for the reply as intended.
  await vi.waitFor(() => expect(sent('POST /activities/{id}/postpone')).toHaveLength(1));
  await leaveAndReturn();
  release();
  await screen.findByText(/^活动已延期，原活动和变更记录已核对/);
  // The pattern has one element, so exactly one POST may exist in the whole test: the outcome is
  // found after the return without postponing a second time.
  expect(sent('POST')).toMatchObject([{ body: { message: '下雨' } }]);
});

test('a recap outlives the back button, the background and a picker, and is saved in its new order', async () => {
  const { back, world } = await show('读书会两周年');
  await press('编辑活动回顾');
  await write('回顾正文', '重写一遍');
  await back();
  await answer('继续编辑');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  // Has to be set up before the press that opens the picker. With `leavesApp` the picking also
  // takes the app away from the screen while the recap has unsaved text.
  willPickPictures([samplePicture()], { leavesApp: true });
  await press('从相册上传回顾图片');
  await write('媒体说明4', '新的');
  // Polled, because the copies needn't be gone yet when the new caption field appears.
  await expect.poll(copiesLeft).toEqual([]);
  // With four media A, B, C and the new one, moving the fourth up gives A, B, new, C, and removing
  // the first leaves B, new, C. The saved draft must list the captions in just that order, the
  // last of them empty.
  await press('上移媒体4');
  await press('移除媒体1');
  await press('保存回顾草稿');
  await screen.findByText('活动回顾草稿已保存，并已核对回执。');
  expect(world.recaps.of(world.activities.titled('读书会两周年').id)).toMatchObject({
    body: '重写一遍',
    status: 'draft',
    media: [{ caption: '散场前的合影' }, { caption: '新的' }, { caption: '' }],
  });
  await back();
  await screen.findByText('延期或取消活动');
});
