import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, press, type } from '../../../core/testing/hands';
import { DialogHost } from '../../../ui/DialogHost';
import { runningCourse } from '../../testing/runningCourse';
import { AndroidCourseOperations } from './AndroidCourseOperations';
import type { CourseOperationsProps } from './useOperationsPanel';

const REASON = '限制原因（2至500字，会写入审计）';
const READ = '读取学员与学习统计';
const panel = (props: CourseOperationsProps) => (
  <>
    <AndroidCourseOperations {...props} />
    <DialogHost />
  </>
);
const reason = () => screen.getByPlaceholderText<HTMLInputElement>(REASON).value;

test('a block whose reply is lost keeps its reason and shuts all writes until the course is read', async () => {
  const { identity, faults } = await runningCourse('写读书笔记：从抄一句话到写一页纸');
  render(panel(identity));
  await press(READ);
  await screen.findByText('有效学员 1 · 已完成 0 · 完成率 0%');
  expect(screen.queryByText('提交课程交付')).toBeNull();
  type(REASON, '转发课件');
  faults.once('POST /courses/{id}/learners/{userId}/block', { lost: 'after' });
  await press('限制 陈知远 学习');
  await press('确认');
  await screen.findByText('原操作尚未确认，请先点击“读取学员与学习统计”，不要重复提交。');
  expect([isEnabled('下架课程'), isEnabled('限制 陈知远 学习'), reason()]).toEqual([
    false,
    false,
    '转发课件',
  ]);

  await press(READ);
  await press('恢复 陈知远 学习');
  await press('确认');
  await screen.findByText('操作结果已确认');
  expect([screen.getByText(/^陈知远 ·/).textContent, reason()]).toEqual(['陈知远 · 75% · 正常', '']);
});

test('a yes that comes when the panel is locked does nothing, and a bad id gets a sentence', async () => {
  const { identity, log } = await runningCourse('写读书笔记：从抄一句话到写一页纸');
  const { rerender } = render(panel(identity));
  await press(READ);
  await press('下架课程');
  rerender(panel({ ...identity, disabled: true }));
  const asked = log.length;
  await press('确认');
  rerender(panel({ ...identity, courseId: 'odd' }));
  expect(screen.queryByText('下架课程')).toBeNull();
  await press(READ);
  await screen.findByText('暂时无法打开这项内容，请返回后重试');
  expect(log).toHaveLength(asked);
});
