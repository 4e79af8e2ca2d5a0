/*
 * Checks when the course form lets the member go to another tab. The form and the test share one
 * navigation state: typed text makes a move depend on the shell's question, and publishing lifts
 * that condition.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { ManageCoursesScreen } from '../../courses/manage/ManageCoursesScreen';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';

test('a typed course is left only after a question, until it is published', async () => {
  const { signIn, world } = connectSandbox();
  const owner = {
    accountId: world.accounts.lin.id,
    communityId: world.communities.reading.id,
    token: await signIn(),
  };
  // Answers no each time, so a move that succeeds can only have gone through without needing the
  // answer.
  const shellAsks = vi.fn(async () => false);
  const navigation = createAndroidNavigationState(shellAsks);
  navigation.synchronize('scope', { screen: 'manageCourses' });
  render(
    <AndroidNavigationContext value={navigation}>
      <ManageCoursesScreen {...owner} commerceFeaturesEnabled contextVersion="1" navigate={vi.fn()} />
    </AndroidNavigationContext>,
  );
  const leave = () => act(() => navigation.move({ screen: 'plaza' }, () => {}));

  type('第一节图文正文', '春眠不觉晓。');
  // The elements are evaluated from left to right, so the count is read after the move has
  // finished. Here it is false and 1; after publishing it is true and still 1, which proves that
  // no second question came.
  expect([await leave(), shellAsks.mock.calls.length]).toEqual([false, 1]);
  type('课程名称', '给孩子读唐诗');
  type('课程介绍', '每次只读一首。');
  type('第一节标题', '春晓');
  await press('发布到当前社群');
  await screen.findByText('课程和首个图文章节已发布');
  expect([await leave(), shellAsks.mock.calls.length]).toEqual([true, 1]);
});
