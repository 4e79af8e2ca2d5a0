import { beforeEach, describe, expect, test } from 'vitest';

import type { SessionScope } from '../../navigation/access';
import type { AndroidNavigationState } from '../../navigation/navigationState';
import { type Route, createRoute } from '../../navigation/routes';
import { createAndroidNavigationState } from './createAndroidNavigationState';

const scope: SessionScope = { accountId: 'u1', sessionKey: 't1', communityId: 'c1', accessVersion: 'v1' };

let navigation: AndroidNavigationState;
/** The root's side: it shows what was committed and tells the state at every render. */
let shown: Route;
let exits: number;
let questions: number;
let answer: () => Promise<boolean>;

const commit = (route: Route) => {
  shown = route;
  navigation.synchronizeScope(scope, shown);
};
const go = (screen: Route['screen'], entityId?: string) =>
  navigation.move(createRoute(screen, entityId), commit);
const pressBack = (parent: Route | null = null) => navigation.back(parent, commit, () => (exits += 1));
async function back(parent?: Route) {
  const handled = pressBack(parent);
  await new Promise((resolve) => setTimeout(resolve));
  return handled;
}

function edits(screen: Route['screen'], blocked = false) {
  const form = { dirty: true, blocked, discarded: 0 };
  navigation.register({
    screen,
    dirty: () => form.dirty,
    blocked: () => form.blocked,
    discard: () => {
      form.dirty = false;
      form.discarded += 1;
    },
  });
  return form;
}

beforeEach(() => {
  shown = { screen: 'plaza' };
  exits = 0;
  questions = 0;
  answer = () => Promise.resolve(true);
  navigation = createAndroidNavigationState(() => {
    questions += 1;
    return answer();
  });
  navigation.synchronizeScope(scope, shown);
});

describe('history', () => {
  test('a place visited before is returned to, and what came after it is dropped', async () => {
    await go('search');
    await go('postDetail', 'p1');
    await go('author', 'a1');
    await go('postDetail', 'p2');
    await go('postDetail', 'p1');
    expect([shown, navigation.previousRoute()]).toEqual([
      { screen: 'postDetail', entityId: 'p1' },
      { screen: 'search' },
    ]);
    await back();
    await back();
    expect([shown, navigation.previousRoute()]).toEqual([{ screen: 'plaza' }, null]);
    expect(await back()).toBe(false);
  });

  test('a root tab empties it; a static parent stands in when it is empty', async () => {
    await go('search');
    await go('account');
    expect(navigation.previousRoute()).toBeNull();
    commit({ screen: 'courseDetail', entityId: 'k1' });
    await back({ screen: 'courses' });
    expect([shown, navigation.previousRoute()]).toEqual([
      { screen: 'courses' },
      { screen: 'courseDetail', entityId: 'k1' },
    ]);
    expect(navigation.rootScreen()).toBe('account');
  });

  test('keeps the newest thirty', async () => {
    for (let i = 0; i < 40; i += 1) await go('author', `a${i}`);
    let steps = 0;
    for (; navigation.previousRoute(); steps += 1) await back();
    expect([steps, shown.entityId]).toEqual([30, 'a9']);
  });

  test('a route set from outside empties it, one that was committed here does not', async () => {
    await go('search');
    await go('postDetail', 'p1');
    navigation.synchronizeScope(scope, shown);
    expect(navigation.previousRoute()).toEqual({ screen: 'search' });
    navigation.synchronizeScope(scope, { screen: 'author', entityId: 'a1' });
    expect(navigation.previousRoute()).toBeNull();
  });
});

describe('unsaved edits', () => {
  test('are asked about once; the answer decides', async () => {
    const form = edits('plaza');
    answer = () => Promise.resolve(false);
    expect([await go('search'), questions, form.discarded, shown.screen]).toEqual([false, 1, 0, 'plaza']);
    answer = () => Promise.reject(new Error('no dialog'));
    expect([await go('search'), form.discarded]).toEqual([false, 0]);
    answer = () => Promise.resolve(true);
    expect([await go('search'), questions, form.discarded, shown.screen]).toEqual([true, 3, 1, 'search']);
  });

  test('while they are being sent nothing leaves the screen, and nobody is asked', async () => {
    edits('plaza', true);
    navigation.registerTabs({
      screen: 'plaza',
      handlesPendingChanges: true,
      current: () => 0,
      count: () => 2,
      select: () => true,
    });
    const refused = [await go('search'), await navigation.selectTab('plaza', 1)];
    expect([pressBack(), ...refused, await navigation.swipe('next', commit)]).toEqual([
      true,
      false,
      false,
      false,
    ]);
    expect([questions, exits, shown.screen]).toEqual([0, 0, 'plaza']);
  });

  test('do not stand in the way of the route on show', async () => {
    edits('plaza');
    expect([await go('plaza'), questions]).toEqual([true, 0]);
  });

  test('are asked about before back closes the app', async () => {
    edits('plaza');
    expect([await back(), questions, exits]).toEqual([true, 1, 1]);
  });

  test.each([
    ['counts though a right has changed meanwhile', { accessVersion: 'v2' }, true, 'search'],
    ['is void when it comes after a change of the community', { communityId: 'c2' }, false, 'plaza'],
  ])(
    'hold off every other step while the question is open, and the answer %s',
    async (_, change, hasLeft, screen) => {
      edits('plaza');
      let reply = (_discard: boolean) => {};
      answer = () => new Promise((resolve) => (reply = resolve));
      const leaving = go('search');
      expect([await go('account'), await back(), exits]).toEqual([false, true, 0]);
      navigation.synchronizeScope({ ...scope, ...change }, shown);
      reply(true);
      expect([await leaving, shown.screen]).toEqual([hasLeft, screen]);
      expect(await navigation.performAction(() => 'free again', true)).toBe('free again');
    },
  );

  test('stay when the guarded action fails or answers no', async () => {
    const form = edits('plaza');
    await expect(navigation.performAction(() => Promise.reject(new Error('offline')))).rejects.toThrow(
      'offline',
    );
    expect(await navigation.performAction(() => Promise.resolve(false))).toBe(false);
    expect(form.discarded).toBe(0);
  });
});

test('a screen takes its own step back first, the newest registration before the older ones', async () => {
  await go('settings');
  const steps: string[] = [];
  const register = (name: string, screen: Route['screen'], active = true) =>
    navigation.registerLocalBack({ screen, active: () => active, handle: () => steps.push(name) });
  register('older', 'settings');
  const remove = register('newer', 'settings');
  register('idle', 'settings', false);
  register('elsewhere', 'plaza');
  await back();
  remove();
  await back();
  expect([steps, shown.screen]).toEqual([['newer', 'older'], 'settings']);
});

test('a swipe walks through the inner tabs, then to the neighbouring root tab', async () => {
  let inner = 0;
  navigation.registerTabs({
    screen: 'plaza',
    handlesPendingChanges: false,
    current: () => inner,
    count: () => 2,
    select: (index) => {
      inner = index;
      return true;
    },
  });
  const walk: unknown[] = [];
  for (const direction of ['previous', 'next', 'next', 'next'] as const) {
    walk.push([await navigation.swipe(direction, commit), shown.screen, inner]);
  }
  expect(walk).toEqual([
    [false, 'plaza', 0],
    [true, 'plaza', 1],
    [true, 'communities', 1],
    [true, 'publish', 1],
  ]);
  await go('communities', 'discover');
  expect(await navigation.swipe('next', commit)).toBe(false);
  expect([await navigation.selectTab('plaza', 0), inner]).toEqual([false, 1]);
});

describe('a change of scope', () => {
  const inCommunity = (communityId: string) => ({ ...scope, communityId, accessVersion: 'v2' });

  test('back from a community opened in the directory leads there once it has become the current one', async () => {
    await go('communities', 'discover');
    await go('community', 'c2');
    navigation.synchronizeScope(inCommunity('c2'), shown);
    expect([navigation.previousRoute(), navigation.rootScreen()]).toEqual([
      { screen: 'communities', entityId: 'discover' },
      'communities',
    ]);
  });

  test.each([
    ['another community became current', 'c3', scope.sessionKey],
    ['the session changed as well', 'c2', 't2'],
  ])('otherwise forgets the way here: %s', async (_case, communityId, sessionKey) => {
    await go('communities', 'discover');
    await go('community', 'c2');
    const form = edits('community');
    navigation.synchronizeScope({ ...inCommunity(communityId), sessionKey }, shown);
    expect([navigation.previousRoute(), navigation.rootScreen()]).toEqual([null, null]);
    expect([await go('search'), form.discarded, questions]).toEqual([true, 0, 0]);
  });

  test('the first community of all ends nothing', async () => {
    const newcomer = { ...scope, accountId: 'u2', communityId: null };
    navigation.synchronizeScope(newcomer, shown);
    await navigation.move({ screen: 'search' }, (route) => navigation.synchronizeScope(newcomer, route));
    edits('search');
    navigation.synchronizeScope(
      { ...newcomer, communityId: 'c1', accessVersion: 'v2' },
      { screen: 'search' },
    );
    expect([navigation.hasWork('search'), navigation.previousRoute()]).toEqual([true, { screen: 'plaza' }]);
  });

  test('a new access version renews the identity only', async () => {
    await go('search');
    const before = navigation.scopeIdentity();
    navigation.synchronizeScope(scope, shown);
    expect(navigation.scopeIdentity()).toBe(before);
    navigation.synchronizeScope({ ...scope, accessVersion: 'v2' }, shown);
    expect(navigation.scopeIdentity()).not.toBe(before);
    expect(navigation.previousRoute()).toEqual({ screen: 'plaza' });
  });
});
