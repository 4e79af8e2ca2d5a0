/*
 * Renders the learner roster over a simulated course with 23 learners and follows it through
 * paging, expanding, backgrounding and a failed load. A second test checks that unsuitable ports
 * lead to a sentence and no learner request.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { setAppState } from '../../../platform/appLifecycle.node';
import { runningCourse } from '../../testing/runningCourse';
import { AndroidCourseLearnerPage } from './AndroidCourseLearnerPage';

test('the roster is hidden in the background, and returns to the page that last loaded', async () => {
  const { identity, faults } = await runningCourse();
  render(<AndroidCourseLearnerPage {...identity} />);
  await screen.findByText('第 1 / 3 页 · 当前 10 人 · 共 23 人');
  expect(isEnabled('上一页学员')).toBe(false);
  await press('下一页学员');
  await screen.findByText(/^第 2 /);
  // Opening the second entry closes the first, so a single line of details is left.
  for (const entry of screen.getAllByText(/^查看.+学习详情$/).slice(0, 2)) await press(entry);
  expect(screen.getAllByText(/^权益来源：/)).toHaveLength(1);

  act(() => setAppState('background'));
  expect(screen.queryByText(/学习进度/)).toBeNull();
  act(() => setAppState('active'));
  await screen.findByText(/^第 2 /);
  // The page number survives the background, the expanded entry doesn't.
  expect(screen.queryByText(/^权益来源：/)).toBeNull();

  faults.once('GET /courses/{id}/learners/page', { refuse: 409 });
  await press('下一页学员');
  await screen.findByText('学员列表已变化，请刷新当前页');
  // Page 3 was refused, so a refresh goes back to page 2, the last page that loaded.
  await press('刷新学员名单');
  await screen.findByText(/^第 2 /);
});

test.each([
  [{ enabled: false }, '学员名单暂时无法查看，请稍后再试。'],
  [{ token: 'another' }, '课程、账号或社群已变化，请重新进入'],
  [{ isCurrent: () => false }, '请重新打开学员名单。'],
])('ports with %o read no learner', async (odd, sentence) => {
  const { identity, context, sent } = await runningCourse();
  render(<AndroidCourseLearnerPage {...identity} ports={{ ...context, ...odd }} />);
  await screen.findByText(sentence);
  // The sentence alone wouldn't show that the request was held back.
  expect(sent('GET /courses/{id}/learners/page')).toEqual([]);
});
