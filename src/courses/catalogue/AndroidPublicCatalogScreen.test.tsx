import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { button, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { AndroidNavigationState } from '../../navigation/navigationState';
import type { AppScreen } from '../../navigation/routes';
import { AndroidPublicCatalogScreen } from './AndroidPublicCatalogScreen';

/** The catalogue of courses in a shell that remembers one scope. */
async function openCatalogue(previous: AppScreen | null = null) {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const identity = {};
  const navigation = {
    scopeIdentity: () => identity,
    currentRoute: () => ({ screen: 'courses' }),
    previousRoute: () => previous && { screen: previous },
  } as AndroidNavigationState;
  const navigate = vi.fn();
  const open = async () => {
    const { unmount } = render(
      <AndroidNavigationContext.Provider value={navigation}>
        <AndroidPublicCatalogScreen
          accountId={sandbox.world.accounts.lin.id}
          token={token}
          kind="courses"
          navigate={navigate}
        />
      </AndroidNavigationContext.Provider>,
    );
    await screen.findByText(/^共 \d+ 门|重新加载/);
    return unmount;
  };
  return { ...sandbox, open, navigate };
}

const shown = (count: number) => screen.findByText(new RegExp(`当前显示 ${count} 门`));

test('a course opens from the list, unless the server has taken the list away', async () => {
  const { open, navigate, world, faults } = await openCatalogue();
  const leave = await open();
  const course = world.courses.all[0]!;
  await press(button(`查看课程目录：${course.title}`));
  expect(navigate).toHaveBeenCalledWith('courseDetail', course.id);
  leave();

  faults.once('GET /courses/page', { refuse: 403 });
  await open();
  screen.getByText('未获得授权，请联系管理员或社群主');
  expect(screen.queryByText('查看课程目录')).toBeNull();
  await press(button('重新加载'));
  await screen.findAllByText('查看课程目录');
});

test('a community narrows the list and stays chosen', async () => {
  const { open, world, log } = await openCatalogue();
  const { hiking } = world.communities;
  const leave = await open();
  await press(button('筛选社群：全部社群'));
  await press(await screen.findByRole('radio', { name: `筛选 ${hiking.name}` }));
  await shown(world.courses.of(hiking.id).length);
  leave();
  await open();
  button(`筛选社群：${hiking.name}`);
  expect(log.at(-1)?.query).toBe(`?page=1&pageSize=10&communityId=${hiking.id}`);
});

test.each<[AppScreen | null, string, AppScreen]>([
  [null, '返回广场', 'plaza'],
  ['plaza', '返回广场', 'plaza'],
  ['myCourses', '返回我的课程', 'myCourses'],
  ['community', '返回上一页', 'community'],
])('from %s the arrow says %s', async (previous, label, target) => {
  const { open, navigate } = await openCatalogue(previous);
  await open();
  await press(button(label));
  expect(navigate).toHaveBeenCalledWith(target, undefined);
});
