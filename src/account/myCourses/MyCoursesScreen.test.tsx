import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { grantCourse } from '../../../sandbox/world/learning';
import { button, press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { connectSandbox } from '../../core/testing/sandbox';
import { setAppState } from '../../platform/appLifecycle.node';
import { MyCoursesScreen } from './MyCoursesScreen';

const PAGE = 'GET /me/courses/page';

drawLowRows();

/** Twelve courses. The end of the list is in sight, so the second page is asked for at once. */
async function openCourses(secondPageRefusal?: number) {
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const { zhou } = world.accounts;
  const others = world.courses.all.filter(({ id }) => !world.learning.entitlementOf(zhou.id, id));
  for (const course of others.slice(0, 11)) grantCourse(world, zhou.id, course);
  if (secondPageRefusal) {
    sandbox.faults.once(PAGE, { late: 0 });
    sandbox.faults.once(PAGE, { refuse: secondPageRefusal });
  }
  const navigate = vi.fn();
  render(<MyCoursesScreen token={await sandbox.signIn(zhou)} navigate={navigate} />);
  return { ...sandbox, navigate, newest: others[10]! };
}

test('a return to the app reads the list again as deep as it was, with the opened course marked', async () => {
  const { navigate, newest, sent } = await openCourses();
  await screen.findByText(/当前显示 12 门/);
  await press(`继续学习：${newest.title}`);
  expect(navigate.mock.calls).toEqual([['courseDetail', newest.id]]);

  act(() => setAppState('background'));
  screen.getByText('回到前台后重新核对课程权益');
  expect(screen.queryByText(newest.title)).toBeNull();
  act(() => setAppState('active'));
  await screen.findByText(/当前显示 12 门/);
  expect(sent(PAGE).map(({ query }) => new URLSearchParams(query).get('page'))).toEqual(['1', '2', '1', '2']);
  expect(button(`继续学习：${newest.title}`).getAttribute('aria-pressed')).toBe('true');
});

test('after a failed page the rows stay, and open again only after a good read', async () => {
  const { newest } = await openCourses(503);
  await screen.findByText('保留学习记录供查看，重新核对权益后才能继续。');
  expect(button(`等待重新核对权益：${newest.title}`).getAttribute('aria-disabled')).toBe('true');
  expect(document.body.textContent).toContain('暂时无法加载，请稍后刷新重试重试加载更多课程');
  await press('重试加载更多课程');
  await screen.findByLabelText(`继续学习：${newest.title}`);
});

test('a refusal hides every row', async () => {
  const { newest } = await openCourses(403);
  await screen.findByText('重新加载');
  expect(screen.queryByText(newest.title)).toBeNull();
});
