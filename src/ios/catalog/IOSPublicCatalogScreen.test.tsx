import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { isCourseOnShow } from '../../../sandbox/world/courses';
import { IOSContentCard } from './IOSContentCard';
import { IOSPublicCatalogScreen } from './IOSPublicCatalogScreen';

test('a stranger searches the loaded courses, and finds one of the next page after a failed try', async () => {
  const { world, faults } = connectSandbox();
  const shown = world.courses.all.filter(isCourseOnShow).slice(0, 11);
  world.courses.all.splice(0, world.courses.all.length, ...shown);
  shown[10]!.title = 'RUST 入门';
  const navigate = vi.fn();
  render(<IOSPublicCatalogScreen kind="courses" scopeKey="" navigate={navigate} />);
  await screen.findAllByTestId('content-card');
  // The search shortens the list, whose end then asks for the next page.
  faults.once('GET /courses/page', { change: 'total', to: -1 });
  type('搜索已加载课程', ' rust ');
  screen.getByText('已加载课程中没有匹配项，可继续加载更多或调整筛选。');
  await press('重试加载更多');
  await press('RUST 入门');
  screen.getByText('已显示 11 / 共 11 项');
  expect(navigate).toHaveBeenCalledWith('courseDetail', shown[10]!.id);
});

test.each([
  ['/covers/a.png', true],
  ['http://example.com/a.png', false],
])('the cover %s shows: %s', (coverUrl, shows) => {
  render(
    <IOSContentCard
      kind="course"
      title="课"
      description="课"
      metadata=""
      coverUrl={coverUrl}
      onOpen={vi.fn()}
    />,
  );
  expect(screen.queryByTestId('content-cover') !== null).toBe(shows);
  expect(screen.getAllByText('课')).toHaveLength(1);
});
