import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { managedCourseView } from '../../../sandbox/world/courses';
import { bindVideo } from '../../../sandbox/world/videoLibrary';
import { isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { copiesLeft } from '../../platform/files.node';
import { willPickFiles } from '../../platform/documentPicker.node';
import { createMemoryStore, secureStore, setSecureStore } from '../../platform/secureStore.node';
import { DialogHost } from '../../ui/DialogHost';
import { TAKES, videoScene } from '../testing/videoScene';
import { AndroidVideoBatchEditor } from './batch/AndroidVideoBatchEditor';
import { AndroidVideoBatchRecovery } from './batch/AndroidVideoBatchRecovery';
import { AndroidCourseBindingEditor } from './binding/AndroidCourseBindingEditor';
import { AndroidCourseBindingSessionContext } from './binding/useAndroidCourseBindingSession';
import { AndroidCourseVideoLibrary } from './library/AndroidCourseVideoLibrary';
import { AndroidCourseVideoTaskCenter } from './tasks/AndroidCourseVideoTaskCenter';

const BATCH_ENTRY = '批量选择视频并分配课时';
const FAILED = '暂未完成核对，原请求会保留。请检查文件和课时后重试。';

beforeEach(() => {
  setSecureStore(createMemoryStore());
  setAppState('active');
});

async function setUp() {
  const sandbox = connectSandbox();
  const scene = videoScene(sandbox, await sandbox.signIn());
  const context = { ...scene.context, lessonId: scene.lessons[0]!.id, kind: 'video' } as const;
  const lease = {
    identity: 1,
    context,
    isCurrent: () => true,
    markSubmitted: vi.fn(),
    finish: vi.fn(async () => {}),
  };
  const editor = { baseline: managedCourseView(scene.course), disabled: false, begin: () => lease };
  const openBatch = (changed: Partial<typeof editor> = {}) => {
    render(
      <>
        <AndroidVideoBatchEditor {...editor} {...changed} />
        <DialogHost />
      </>,
    );
    return press(BATCH_ENTRY);
  };
  const register = async () => {
    await scene.prepare();
    await scene.registration.submitOriginal(scene.signal);
  };
  return { ...sandbox, ...scene, context, lease, editor, openBatch, register };
}

const leaveApp = () => act(() => setAppState('background'));

test('the library is searched within its page, binds nothing by itself, and closes with the app', async () => {
  const { context, faults } = await setUp();
  render(<AndroidCourseVideoLibrary context={context} />);
  faults.once('GET /communities/{id}/video-assets', { refuse: 403 });
  await press('从素材库选择视频');
  await screen.findByText('暂时无法读取素材库，请重试或联系社群主');
  await press('重新加载素材列表');
  await press('核对并选择：熬一碗浆糊');
  await screen.findByText(/^已核对：熬一碗浆糊。/);
  expect(screen.queryByText('核对课时当前绑定')).toBeNull();
  expect(isEnabled('核对并选择：压平受潮的书页')).toBe(false);

  type('搜索当前页素材名称或文件名', ' 第1次共读会实录.MP4');
  screen.getByText('当前页没有匹配素材，可翻页继续查找');
  await press('下一页');
  await screen.findByText('核对并选择：第1次共读会实录');
  expect(screen.queryByText(/^已核对/)).toBeNull();
  expect(isEnabled('下一页')).toBe(false);
  leaveApp();
  screen.getByText('从素材库选择视频');
});

test("the binding's page can't be left while the bind is under way, and closes when it's proven", async () => {
  const { editor, lease, faults } = await setUp();
  render(<AndroidCourseBindingEditor {...editor} />);
  for (const step of ['选择素材库视频：认一认工具', '从素材库选择视频']) await press(step);
  for (const step of ['核对并选择：熬一碗浆糊', '核对课时当前绑定']) await press(step);
  await screen.findByText('当前课时已有其他视频；确认后将替换，请谨慎核对。');
  const answer = faults.hold('POST /communities/{id}/video-assets/{assetId}/bind');
  await press('确认绑定到当前课时');
  await press('返回课程编辑');
  expect([lease.markSubmitted, lease.finish].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  answer();
  await waitFor(() => expect(screen.queryByText('更换课时视频')).toBeNull());
  expect(lease.finish).toHaveBeenCalledOnce();
});

test('a selection for the next batch outlives a wrong file, and is only given up after a question', async () => {
  const { register, openBatch, lease } = await setUp();
  await register();
  await openBatch();
  await press('新建另一批视频');
  willPickFiles(TAKES);
  for (const step of ['添加视频文件', '文件1：请选择目标课时', '分配到：重新缝书脊']) await press(step);
  await press('文件2：请选择目标课时');
  expect(screen.getByLabelText('分配到：重新缝书脊').ariaDisabled).toBe('true');
  await press(screen.getByLabelText('返回文件分配'));

  willPickFiles([{ name: '讲义.pdf', content: '字' }, ...TAKES]);
  await press('添加视频文件');
  await screen.findByText(FAILED);
  await expect.poll(copiesLeft).toEqual([]);
  await press('返回课程编辑');
  await press('继续分配');
  screen.getByText('文件1：重新缝书脊');
  await press('返回课程编辑');
  await press('放弃选择并返回');
  expect(lease.finish).toHaveBeenCalledOnce();
});

test('after a lesson has changed, a new attempt is confirmed and registered', async () => {
  const { world, course, lessons, prepare, openBatch, lease } = await setUp();
  await prepare();
  bindVideo(world, course, lessons[0]!, world.videoLibrary.videos[0]!);
  await openBatch();
  for (const step of ['确认登记此批次', '重新核对并创建新尝试', '确认重新核对', '确认登记此批次'])
    await press(step);
  await waitFor(() => expect(lease.finish).toHaveBeenCalledOnce());
  expect(world.videoLibrary.batches[0]!.items).toHaveLength(2);
});

test.each([
  ['prepared', []],
  ['refused', ['重新核对并创建新尝试', '确认重新核对']],
])('a %s batch whose lesson is gone gives way to another', async (phase, steps) => {
  const { world, course, lessons, prepare, registration, signal, openBatch, lease } = await setUp();
  await prepare();
  const [lost, other] = lessons;
  if (phase === 'refused') {
    bindVideo(world, course, lost!, world.videoLibrary.videos[0]!);
    await registration.submitOriginal(signal);
  }
  lost!.published = true;
  await openBatch({ baseline: managedCourseView(course) });
  for (const step of [...steps, '新建另一批视频']) await press(step);
  willPickFiles([{ name: '讲义.pdf', content: '字' }]);
  await press('添加视频文件');
  await screen.findByText(FAILED);

  willPickFiles([TAKES[1]!]);
  await press('添加视频文件');
  for (const step of ['文件1：请选择目标课时', `分配到：${other!.title}`, '核对所选课时', '确认登记此批次'])
    await press(step);
  await waitFor(() => expect(lease.finish).toHaveBeenCalledOnce());
  expect(world.videoLibrary.batches[0]!.items).toHaveLength(1);
});

test('a record that cannot be read blocks the form', async () => {
  const { registration, openBatch } = await setUp();
  await secureStore.write(registration.storageKey, '{');
  await openBatch();
  await screen.findByText('原批次记录无法读取，已保留；请先核对，不要重新登记。');
  expect(isEnabled('添加视频文件')).toBe(false);
});

test("the picker's trip to the background cancels nothing; leaving during the transfer does", async () => {
  const { register, openBatch, faults, sent } = await setUp();
  await register();
  await openBatch();
  const sendFirst = async () => press((await screen.findAllByText('选择原视频上传'))[0]!);
  willPickFiles([{ ...TAKES[0]!, content: '另一段' }]);
  await sendFirst();
  await screen.findByText('所选视频与登记时的文件内容不同，请选择原视频。');

  faults.hold('PUT /{...key}');
  willPickFiles(TAKES);
  await sendFirst();
  await screen.findByText('文件上传 100%（上传完成后仍需等待处理）');
  expect(screen.getAllByLabelText('查询原视频任务').map((one) => one.ariaDisabled)).toEqual(['true', 'true']);
  leaveApp();
  await waitFor(() => expect(screen.queryByText('取消当前传输')).toBeNull());
  act(() => setAppState('active'));
  willPickFiles(TAKES);
  await sendFirst();
  await screen.findByText('原传输结果待核对；请先查询或同步，不会自动重传');
  expect(sent('PUT')).toHaveLength(1);
  await expect.poll(copiesLeft).toEqual([]);
});

test('the task center expands one batch, tells of the stored one, and closes when its host is busy', async () => {
  const { context, prepare, faults } = await setUp();
  await prepare();
  const { rerender } = render(<AndroidCourseVideoTaskCenter {...context} enabled />);
  faults.once('GET /communities/{id}/video-batches', { refuse: 403 });
  await press('视频任务中心');
  await screen.findByText('已无权读取课程视频任务，请联系社群主或管理员');
  await screen.findByText('请从课程编辑中的“批量选择视频并分配课时”入口继续核对。');
  await press('重试读取视频任务');
  fireEvent.click(await screen.findByText('展开批次 1'));
  screen.getByText('视频就绪 1/6');
  await screen.findByText('视频处理：处理失败 · 没有关联课时记录');
  await press('收起批次 1');
  expect(screen.queryByText('熬一碗浆糊')).toBeNull();
  rerender(<AndroidCourseVideoTaskCenter {...context} enabled={false} />);
  expect(screen.queryByText('最近20批视频任务')).toBeNull();
});

test('inside a binding session, the recovery panel sends the stored request', async () => {
  const { context, prepare, lease, faults } = await setUp();
  await prepare();
  render(
    <AndroidCourseBindingSessionContext value={{ ...lease, setBusy: () => {} }}>
      <AndroidVideoBatchRecovery context={context} enabled isCurrent={() => true} />
    </AndroidCourseBindingSessionContext>,
  );
  faults.once('POST /communities/{id}/video-batches', { lost: 'after' });
  await press('核对原批次登记（原请求重试）');
  await screen.findByText('暂未取得可靠批次回执，原请求已保留；不会重建或更换请求标识');
  await press('核对原批次登记（原请求重试）');
  await screen.findByText(/^2 个原始文件；已保存批次回执/);
  expect(lease.finish).toHaveBeenCalledOnce();
});
