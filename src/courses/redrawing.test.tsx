import { fireEvent, render, screen } from '@testing-library/react';
import { Profiler } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';

import { managedCourseView } from '../../sandbox/world/courses';
import { press } from '../core/testing/hands';
import { connectSandbox } from '../core/testing/sandbox';
import { setAppState } from '../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../platform/secureStore.node';
import type * as Buttons from '../ui/widgets/Button';
import { AndroidCourseAuthorScreen } from './authoring/screen/AndroidCourseAuthorScreen';
import { AndroidCourseOperations } from './manage/operations/AndroidCourseOperations';
import { runningCourse } from './testing/runningCourse';
import { videoScene } from './testing/videoScene';
import { AndroidVideoBatchEditor } from './videos/batch/AndroidVideoBatchEditor';
import { readCourseVideoAsset } from './videos/library/videoAsset';

const drawn = vi.hoisted((): string[] => []);
vi.mock('../ui/widgets/Button', async (original) => {
  const buttons = await original<typeof Buttons>();
  function Button(props: Buttons.ButtonProps) {
    drawn.push(props.title);
    return <buttons.Button {...props} />;
  }
  return { Button };
});
vi.mock('./videos/library/videoAsset', { spy: true });

beforeEach(() => {
  setSecureStore(createMemoryStore());
  setAppState('active');
});

async function setUp() {
  const sandbox = connectSandbox();
  return { ...sandbox, ...videoScene(sandbox, await sandbox.signIn()) };
}

test('a press in a batch shows in its own row first, and checks no other video', async () => {
  const { course, lessons, context, prepare, registration, signal, faults } = await setUp();
  await prepare();
  await registration.submitOriginal(signal);
  const lease = {
    identity: 1,
    context: { ...context, lessonId: lessons[0]!.id, kind: 'video' } as const,
    isCurrent: () => true,
    markSubmitted() {},
    async finish() {},
  };
  const frames: string[][] = [];
  render(
    <Profiler id="batch" onRender={() => frames.push(drawn.splice(0))}>
      <AndroidVideoBatchEditor baseline={managedCourseView(course)} disabled={false} begin={() => lease} />
    </Profiler>,
  );
  await press('批量选择视频并分配课时');
  const [query] = await screen.findAllByText('查询原视频任务');
  faults.hold('GET /communities/{id}/video-batches/{batchId}');
  frames.length = 0;
  vi.mocked(readCourseVideoAsset).mockClear();

  await press(query!);
  expect(frames[0]).toEqual(['选择原视频上传', '查询原视频任务', '刷新视频处理状态', '取消当前传输']);
  expect(readCourseVideoAsset).toHaveBeenCalledOnce();
});

test('a long course draws few of its lessons, and a key draws none of the panels around the form', async () => {
  const { course, lessons, context } = await setUp();
  const many = Array.from({ length: 60 }, (_, sortOrder) => ({
    ...lessons[0]!,
    id: crypto.randomUUID(),
    sortOrder,
  }));
  course.chapters = [{ ...course.chapters[0]!, lessons: many }];
  render(<AndroidCourseAuthorScreen {...context} onBack={() => {}} />);
  await vi.waitFor(() => expect(screen.getByLabelText('课程名称')).toHaveProperty('readOnly', false));
  expect(screen.getAllByText(/^选择素材库视频/).length).toBeLessThan(many.length);

  const write = (value: string) => fireEvent.change(screen.getByLabelText('课程名称'), { target: { value } });
  write('修');
  drawn.length = 0;
  write('修书');
  expect(screen.getByLabelText('课程名称')).toHaveProperty('value', '修书');
  expect(drawn).toEqual([]);
});

test('of many learners, only the first are drawn', async () => {
  const { identity } = await runningCourse('慢读一首诗');
  render(<AndroidCourseOperations {...identity} />);
  await press('读取学员与学习统计');
  expect(await screen.findAllByText(/^(限制|恢复) .+ 学习$/)).toHaveLength(8);
});
