/*
 * Drives the navigator through its real tabs, headers and dialogs, with a probe in place of every
 * scene's content. Each mounted probe keeps its latest route context and `navigate` in a set, from
 * which the tests find the focused scene and the covered ones. Routes are written as 'screen/id',
 * and a stack is read by stepping back to its root. That reading is itself a move, so a test that
 * goes on afterwards starts from the root.
 */
import { act, render, screen } from '@testing-library/react';
import { useEffect } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { expect, test, vi } from 'vitest';

import { press } from '../../../core/testing/hands';
import { pressDialogButton } from '../../../core/testing/pressDialogButton';
import { createRoute, isAppScreen, type Navigate, type Route } from '../../../navigation/routes';
import { setAppState } from '../../../platform/appLifecycle.node';
import { openDialog } from '../../../platform/dialogs';
import { type IOSRoute, useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { IOSNativeNavigator } from './IOSNativeNavigator';

const nameOf = ({ screen, entityId }: Route) => (entityId ? `${screen}/${entityId}` : screen);

function routeAt(name: string): Route {
  // Only the slash divides: 'courseLesson/C|L' gives the id 'C|L', and 'account' gives undefined
  // as its id.
  const [screen, entityId] = name.split('/');
  if (!isAppScreen(screen)) throw new Error(name);
  return createRoute(screen, entityId);
}

async function open(first: string) {
  const scenes = new Set<IOSRoute & { name: string; navigate: Navigate }>();
  const reported: string[] = [];
  function Probe({ name, navigate }: { name: string; navigate: Navigate }) {
    const context = useIOSRouteFocus();
    // Without a dependency list this runs after every drawing, and its cleanup first takes the
    // earlier record out. The set thus holds one record for each mounted probe, with the values it
    // was last drawn with.
    useEffect(() => {
      const scene = { ...context, name, navigate };
      scenes.add(scene);
      return () => void scenes.delete(scene);
    });
    return null;
  }
  const draw = (route: Route, navigate: Navigate) => <Probe name={nameOf(route)} navigate={navigate} />;
  // 'finance' is the one screen that the tests' navigator refuses.
  const tree = (target: string) => (
    <SafeAreaProvider>
      <IOSNativeNavigator
        target={routeAt(target)}
        canNavigate={(route) => route.screen !== 'finance'}
        renderRoot={draw}
        renderScene={draw}
        header={null}
        onCurrentRouteChange={(route) => reported.push(nameOf(route))}
      />
    </SafeAreaProvider>
  );
  const { rerender } = render(tree(first));
  await screen.findByRole('tab', { name: '广场' });
  const top = () => [...scenes].find(({ focused }) => focused)!;
  // The button is missing at a tab's root, which is how `unwind` knows where to stop.
  const back = () => screen.queryByRole('button', { name: /back$/ });
  async function stepBack() {
    await press(back()!);
    // The header's button acts in the next frame.
    await act(() => new Promise(requestAnimationFrame));
  }
  return {
    top,
    covered: () => [...scenes].filter(({ focused }) => !focused),
    reported,
    aim: (target: string) => act(async () => rerender(tree(target))),
    async go(...names: string[]) {
      // The moves go one by one, each from the scene that is on top by then, since a covered
      // scene's `navigate` does nothing.
      for (const route of names.map(routeAt))
        await act(async () => top().navigate(route.screen, route.entityId));
    },
    back: stepBack,
    /** Goes back to the tab's root, and names the scenes on the way from the bottom up. */
    async unwind() {
      // The name on top is noted before each step, and every scene uncovered goes to the front, so
      // the list ends up reading from the root upwards.
      const names = [top().name];
      while (back()) {
        await stepBack();
        names.unshift(top().name);
      }
      return names.join(' ');
    },
  };
}

const tab = (name: string) => press(screen.getByRole('tab', { name }));
const answer = (text: string) => act(async () => pressDialogButton(text));

test.each([
  ['courseLesson/C|L', 'communities courseDetail/C courseLesson/C|L'],
  ['courseLesson/C', 'communities courseLesson/C'],
  ['communities/discover', 'communities/discover'],
  ['communities/rankings', 'communities communities/rankings'],
  ['postEdit/P', 'publish postEdit/P'],
])('the target %s has the same stack at the start as later', async (target, stack) => {
  const app = await open(target);
  expect(await app.unwind()).toBe(stack);
  // The detour leaves the communities or publish tab, so that the second visit has to come from
  // elsewhere, as a later target would.
  await app.aim('account');
  await app.aim(target);
  expect(await app.unwind()).toBe(stack);
});

// In the second row the stack is plaza, postDetail/P, author/A, search when P is asked for again.
// It is held at index 1 of 4, so 4 - 1 - 1 = 2 scenes are popped. In the last row the plain
// 'communities' asked for from the rankings is a step back, which keeps 'communities/discover' as
// the root.
test.each([
  [['author/A', 'author/B', 'author/B'], 'plaza author/A author/B'],
  [['postDetail/P', 'author/A', 'search', 'postDetail/P'], 'plaza postDetail/P'],
  [['search', 'settings', 'finance'], 'plaza search settings'],
  [['search', 'plaza'], 'plaza'],
  [['communities', 'community/C', 'communities/discover'], 'communities/discover'],
  [['communities/rankings'], 'communities communities/rankings'],
  [['communities/discover', 'communities/rankings', 'communities'], 'communities/discover'],
])('the moves %j leave the stack "%s"', async (moves, stack) => {
  const app = await open('plaza');
  await app.go(...moves);
  expect(await app.unwind()).toBe(stack);
});

test('a target cuts its own stack, a refused one moves nothing, and the other tabs keep theirs', async () => {
  const app = await open('settings');
  await app.go('profile');
  await app.aim('search');
  await app.go('author/A', 'postDetail/P');
  await app.aim('author/A');
  // Refused, so the stack cut by the target before it must still be there.
  await app.aim('finance');
  expect(await app.unwind()).toBe('plaza search author/A');
  await tab('我的');
  expect(await app.unwind()).toBe('account settings profile');
});

test('the way to the rankings leads over their tab and its root', async () => {
  const app = await open('community/C');
  await tab('广场');
  // Drops the reports of the start and of the tab press, leaving just those of the walk.
  app.reported.length = 0;
  await app.go('communities/rankings');
  // One report for each change of state: the jump to the tab shows what lay on top there, the pop
  // uncovers the root, and the push adds the rankings.
  expect(app.reported).toEqual(['community/C', 'communities', 'communities/rankings']);
  screen.getByRole('heading', { name: '排行榜' });
});

test('a covered scene can’t navigate', async () => {
  const app = await open('plaza');
  const { navigate } = app.top();
  await app.go('search');
  await act(async () => navigate('settings'));
  expect(await app.unwind()).toBe('plaza search');
});

test('being covered gives a scene nothing new to draw, and what it held then moves nothing later', async () => {
  const app = await open('plaza');
  const { navigate } = app.top();
  await app.go('search');
  // Functions are compared by identity here, so this fails if covering the scene hands it a new
  // `navigate`.
  expect(app.covered().map((scene) => scene.navigate)).toEqual([navigate]);
  await app.back();
  // The scene is in front again, yet this `navigate` dates from before it was covered and must
  // stay without effect.
  await act(async () => navigate('settings'));
  await app.go('profile');
  expect(await app.unwind()).toBe('plaza profile');
});

test.each(['back', 'target'])('leaving unsaved edits by %s asks first', async (way) => {
  const app = await open('profile');
  act(() => app.top().setUnsaved(true));
  const leave = () => (way === 'back' ? app.back() : app.aim('account'));
  await leave();
  expect(openDialog()?.title).toBe('保留未保存的内容？');
  await answer('继续编辑');
  expect(app.top().name).toBe('profile');
  await leave();
  await answer('放弃修改');
  expect(app.top().name).toBe('account');
});

test('a scene that held edits when the app left still says so once its panel has closed', async () => {
  const app = await open('profile');
  act(() => app.top().setUnsaved(true));
  const panelCloses = () => act(async () => app.top().setUnsaved(false));
  // In the first round the edits are held as the app leaves, so the answer stays true although the
  // panel then reports none. In the second round nothing is held at that moment, and the old
  // answer is replaced by false.
  for (const stillHeld of [true, false]) {
    act(() => setAppState('inactive'));
    await panelCloses();
    act(() => setAppState('background'));
    act(() => setAppState('active'));
    expect(app.top().hasUnsaved?.()).toBe(stillHeld);
  }
});

test('a walk to the rankings that unsaved edits held up isn’t taken up later', async () => {
  const app = await open('createCommunity');
  act(() => app.top().setUnsaved(true));
  // The walk starts with a pop down to the tab's root, which the unsaved edits stop. Discarding
  // them lets that pop through but doesn't resume the push that would have followed.
  await app.go('communities/rankings');
  await answer('放弃修改');
  expect(app.top().name).toBe('communities');
});

test('a step back closes the newest panel, while a move to a tab leaves the scene', async () => {
  const app = await open('orders');
  const [outer, inner] = [vi.fn(), vi.fn()];
  let remove: (() => void) | undefined;
  act(() => {
    app.top().registerPanelBack?.(outer);
    remove = app.top().registerPanelBack?.(inner);
  });
  await app.back();
  // The mock doesn't unregister itself as it is called, so the test does it to make `outer` the
  // newest panel.
  act(() => remove?.());
  await app.back();
  expect(app.top().name).toBe('orders');
  // `outer` is still registered here. The move replaces the state and isn't a step back, so it
  // passes without calling the panel again.
  await app.go('account');
  expect([app.top().name, outer.mock.calls.length, inner.mock.calls.length]).toEqual(['account', 1, 1]);
});
