import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';

import { API_URL } from '../../core/api';
import { publishStorageIdentity } from '../../core/session/publishStorage';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { button, isEnabled, leaveAndReturn, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { willPickFiles } from '../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import {
  initialCoverSlot,
  openAuthoringCreation,
} from '../../publishing/creation/journal/openAuthoringCreation';
import { DialogHost } from '../../ui/DialogHost';
import { pickCourseFile } from '../media/pickCourseFile';
import { openCourseUploadClient } from '../media/upload/openCourseUploadClient';
import { emptyCourseCreationDraft } from './courseCreationDraft';
import { ManageCoursesScreen } from './ManageCoursesScreen';
import { openCourseCreationClient } from './openCourseCreationClient';

const POST = 'POST /communities/{id}/courses';
const LIST = 'GET /communities/{id}/courses/page';

let sandbox: ReturnType<typeof connectSandbox>;
let owner: { accountId: string; communityId: string; token: string };
beforeEach(async () => {
  setSecureStore(createMemoryStore());
  setAppState('active');
  sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  owner = { accountId: accounts.lin.id, communityId: communities.reading.id, token: await sandbox.signIn() };
});

const show = (commerceFeaturesEnabled = false) =>
  render(
    <>
      <ManageCoursesScreen {...{ ...owner, commerceFeaturesEnabled }} contextVersion="1" navigate={vi.fn()} />
      <DialogHost />
    </>,
  );
const draftKey = () => publishStorageIdentity({ ...owner, prefix: 'course-create', apiUrl: API_URL }).key;
const title = () => screen.getByPlaceholderText<HTMLInputElement>('课程名称').value;

function fill() {
  type('课程名称', '给孩子读唐诗');
  type('课程介绍', '每次只读一首。');
}

test.each(['is lost', 'comes while the app is away'])(
  'a draft outlives the screen, and its creation is found again when the reply %s',
  async (way) => {
    const first = show();
    await press('创建课程草稿');
    fill();
    await press('保存本机草稿');
    await screen.findByText('草稿已保存在本机，未提交服务器。');
    first.unmount();

    show();
    await waitFor(() => expect(title()).toBe('给孩子读唐诗'));
    type('课程名称', '给孩子读宋词');
    const reply = way === 'is lost' ? null : sandbox.faults.hold(POST);
    if (!reply) sandbox.faults.once(POST, { lost: 'after' });
    await press('创建免费课程草稿');
    await press('确认创建');
    await waitFor(() => expect(sandbox.sent(POST)).toHaveLength(1));
    if (!reply) await screen.findByText('创建结果尚未确认，请保留记录，不要重复创建。');
    else {
      act(() => setAppState('background'));
      await act(async () => reply());
      act(() => setAppState('active'));
    }
    await press('核对上次创建');
    await screen.findByText('已核对原课程，当前状态：草稿。');
    await press('开始下一次创建');
    await press('继续');
    await waitFor(() => expect(title()).toBe(''));
    expect(await securePostDraftStorage.read(draftKey())).toBeNull();

    await press('返回课程列表');
    await press('刷新课程列表');
    await screen.findByLabelText('管理课程 给孩子读宋词');
    expect(sandbox.sent(POST)).toHaveLength(1);
  },
);

test('the list can be used while it is read again after a course, and goes with the right to manage it', async () => {
  const course = sandbox.world.courses.all.find(({ communityId }) => communityId === owner.communityId)!;
  const title = course.title;
  show();
  await press(await screen.findByLabelText(`管理课程 ${title}`));
  await screen.findByText('课程内容管理');
  course.title = '一起读宋词';
  const reply = sandbox.faults.hold(LIST);
  await press(/^返回/);
  await waitFor(() => expect(sandbox.sent(LIST)).toHaveLength(2));
  screen.getByLabelText(`管理课程 ${title}`);
  expect([screen.queryByText('正在读取课程列表…'), isEnabled('返回社群管理')]).toEqual([null, true]);
  reply();
  await screen.findByLabelText('管理课程 一起读宋词');

  sandbox.faults.once(LIST, { refuse: 503 });
  await press('刷新课程列表');
  await screen.findByText('操作未完成，请刷新原记录后重试');
  screen.getByLabelText('管理课程 一起读宋词');
  sandbox.faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  await press('刷新课程列表');
  await screen.findByText('未获得授权，请联系管理员或社群主');
  expect(screen.queryByLabelText('管理课程 一起读宋词')).toBeNull();
});

test('a course created elsewhere is put away with its cover’s upload, and another one’s draft stays', async () => {
  const creator = { ...owner, isCurrent: () => true };
  await openCourseCreationClient(creator).saveLocal({ ...emptyCourseCreationDraft(), title: '慢读' });
  const covers = openCourseUploadClient(initialCoverSlot(creator), () => true);
  willPickFiles([{ name: '封面.png', content: 'abc' }]);
  const { reference: coverUrl } = await covers.start((await pickCourseFile('cover'))!, () => {});
  const texts = { title: '给孩子读唐诗', description: '每次只读一首。' };
  const body = { ...texts, status: 'draft', priceMinor: 0, coverUrl, chapters: [] };
  await openAuthoringCreation('course', creator).create(body);
  expect(await covers.restore()).toMatchObject({ reference: coverUrl });

  show();
  for (const step of ['核对上次创建', '开始下一次创建', '继续']) await press(step);
  await waitFor(() => expect(title()).toBe('慢读'));
  expect(await covers.restore()).toBeNull();
});

test('unsaved input stays through a wrong count and a trip to the background', async () => {
  show();
  await press('创建课程草稿');
  fill();
  type('有效天数（留空为不限）', '+5');
  await press('创建免费课程草稿');
  await screen.findByText('有效天数须为1至3650，计划课时须为1至5000的整数');
  act(() => setAppState('background'));
  act(() => setAppState('active'));
  await press('返回课程列表');
  await press('继续编辑');
  expect(title()).toBe('给孩子读唐诗');
  expect(sandbox.sent('POST')).toEqual([]);
});

test.each(['fails', 'waits while the member looks at another app'])(
  'a saved draft outlasts what was typed over it and given up, if the check before the creation %s',
  async (way) => {
    const { unmount } = show();
    await press('创建课程草稿');
    fill();
    await press('保存本机草稿');
    await screen.findByText('草稿已保存在本机，未提交服务器。');
    type('课程介绍', '短。');
    const ACCESS = 'GET /account/access-context';
    if (way === 'fails') sandbox.faults.once(ACCESS, { refuse: 503 });
    else sandbox.faults.hold(ACCESS);
    const before = sandbox.sent(ACCESS).length;
    await press('创建免费课程草稿');
    await press('确认创建');
    await waitFor(() => expect(sandbox.sent(ACCESS).length).toBeGreaterThan(before));
    if (way !== 'fails') await leaveAndReturn();
    for (const step of ['返回课程列表', '放弃输入']) await press(step);
    unmount();
    show();
    await screen.findByDisplayValue('每次只读一首。');
    expect(sandbox.sent(POST)).toEqual([]);
  },
);

test('a damaged draft stays and blocks creation, but not the list', async () => {
  await securePostDraftStorage.write(draftKey(), '{');
  show();
  await screen.findByText(/^原创建记录暂时无法确认/);
  await screen.findByText(/^社群课程 · 共 \d+ 门$/);
  await press('创建课程草稿');
  expect(isEnabled('创建免费课程草稿')).toBe(false);
  expect(await securePostDraftStorage.read(draftKey())).toBe('{');
});

test('two quick presses publish one paid course, whose delivery can then be submitted', async () => {
  show(true);
  fill();
  type('价格（元）', '19.9');
  type('第一节标题', '春晓');
  type('第一节图文正文', '春眠不觉晓。');
  await press('线上虚拟交付');
  await act(async () => {
    fireEvent.click(button('发布到当前社群'));
    fireEvent.click(button('发布到当前社群'));
  });
  await screen.findByText('1 节 · 0 位学员 · ¥19.90');
  expect(sandbox.sent(POST)).toMatchObject([
    { body: { priceMinor: 1990, merchantDeliveryIntent: 'online_virtual' } },
  ]);

  await press(screen.getAllByRole('button', { name: '课主确认并提交交付' })[0]!);
  await screen.findByText('等待完整性核验');
  expect(sandbox.world.courses.titled('给孩子读唐诗').status).toBe('delivery_submitted');
});
