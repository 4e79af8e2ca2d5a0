import { pause } from '../../core/request/timeLimit';
import type { SessionScope } from '../../navigation/access';
import type {
  AndroidNavigationState,
  CommitRoute,
  LocalBackRegistration,
  PendingChangeRegistration,
  RootTabsRegistration,
} from '../../navigation/navigationState';
import {
  type AppScreen,
  type RootTab,
  type Route,
  isRootRoute,
  rootTabs,
  sameRoute,
} from '../../navigation/routes';
import { systemClock } from '../../platform/clock';
import { openDialog } from '../../platform/dialogs';

const historyLimit = 30;
const LOOK_AGAIN_MS = 300;
const KEEP_MS = 1000;
const directory: Route = { screen: 'communities', entityId: 'discover' };

type ConfirmedScope = SessionScope & { communityId: string };

function isConfirmed(scope: SessionScope | null): scope is ConfirmedScope {
  return (
    scope !== null &&
    !['', 'anonymous'].includes(scope.accountId.trim()) &&
    !['', 'none'].includes(scope.sessionKey.trim()) &&
    Boolean(scope.communityId?.trim()) &&
    Boolean(scope.accessVersion?.trim())
  );
}

function registerIn<T>(registry: Map<object, T>, registration: T): () => void {
  const key = {};
  registry.set(key, registration);
  return () => void registry.delete(key);
}

/** The one place that decides every change of route inside the app. It lives for the whole run. */
export function createAndroidNavigationState(confirmDiscard: () => Promise<boolean>): AndroidNavigationState {
  let scopeKey = '';
  let current: Route = { screen: 'plaza' };
  let history: Route[] = [];
  let rootScreen: RootTab | null = null;
  let lastScope: SessionScope | null = null;
  let accessVersion: string | null = null;
  let identity: object = {};
  // Moves on with every change of place or scope, so that an answer never applies to a later screen. New rights alone
  // leave a page with unsaved edits as it is, and the answer about them counts.
  let generation = 0;
  let busy = false;
  /** A community opened from the directory, which is expected to become the current one. */
  let expectedSwitch: { identity: object; communityId: string } | null = null;

  const pendingChanges = new Map<object, PendingChangeRegistration>();
  const localBacks = new Map<object, LocalBackRegistration>();
  const rootTabSets = new Map<object, RootTabsRegistration>();

  const pendingOn = (place: AppScreen) =>
    [...pendingChanges.values()].filter(({ screen }) => screen === place);
  const hasWork = (place: AppScreen) =>
    pendingOn(place).some((entry) => entry.dirty() || entry.blocked?.() === true);
  const keepEdits = () => {
    const unsaved = pendingOn(current.screen).filter((entry) => entry.dirty());
    const kept = Promise.allSettled(unsaved.map(async (entry) => entry.keep?.()));
    return Promise.race([kept, pause(systemClock, KEEP_MS)]);
  };
  const tabsOf = (screen: AppScreen) => [...rootTabSets.values()].find((tabs) => tabs.screen === screen);

  function show(route: Route) {
    current = route;
    if (isRootRoute(route)) rootScreen = route.screen;
    generation += 1;
  }

  function synchronize(nextKey: string, route: Route): void {
    const scopeChanged = nextKey !== scopeKey;
    if (!scopeChanged && sameRoute(route, current)) return;
    lastScope = null;
    expectedSwitch = null;
    history = [];
    if (scopeChanged) {
      scopeKey = nextKey;
      rootScreen = null;
      identity = {};
      pendingChanges.clear();
      localBacks.clear();
      rootTabSets.clear();
    }
    show(route);
  }

  /** Has the community that the user opened from the directory just become the current one? */
  function isExpectedSwitch(scope: SessionScope, route: Route): boolean {
    return (
      expectedSwitch?.identity === identity &&
      isConfirmed(lastScope) &&
      isConfirmed(scope) &&
      lastScope.accountId === scope.accountId &&
      lastScope.sessionKey === scope.sessionKey &&
      lastScope.communityId !== scope.communityId &&
      expectedSwitch.communityId === scope.communityId &&
      sameRoute(current, { screen: 'community', entityId: scope.communityId }) &&
      sameRoute(current, route)
    );
  }

  function synchronizeScope(scope: SessionScope, route: Route): void {
    const keyIn = (communityId: string | null) =>
      JSON.stringify([scope.accountId, scope.sessionKey, communityId]);
    const nextKey = keyIn(scope.communityId);
    // Nothing that a member without a community has open or types belongs to one, so their first one ends none of it.
    if (scopeKey === keyIn(null)) scopeKey = nextKey;
    const scopeChanged = nextKey !== scopeKey;
    const fromDirectory = scopeChanged && isExpectedSwitch(scope, route);
    synchronize(nextKey, route);
    if (!scopeChanged && scope.accessVersion !== accessVersion) {
      expectedSwitch = null;
      identity = {};
    }
    if (fromDirectory) {
      history = [directory];
      rootScreen = 'communities';
    }
    lastScope = { ...scope };
    accessVersion = scope.accessVersion;
  }

  async function performAction<T>(
    action: () => T | Promise<T>,
    handlesPendingChanges = false,
  ): Promise<T | false> {
    if (busy) return false;
    busy = true;
    try {
      const startedIn = generation;
      const registered = pendingOn(current.screen);
      const dirty = handlesPendingChanges ? [] : registered.filter((entry) => entry.dirty());
      const isBlocked = () => registered.some((entry) => entry.blocked?.());
      if (isBlocked()) return false;
      if (dirty.length > 0 && !(await confirmDiscard().catch(() => false))) return false;
      if (generation !== startedIn || isBlocked()) return false;
      const result = await action();
      if (result) for (const entry of dirty) entry.discard();
      return result;
    } finally {
      busy = false;
    }
  }

  let newestWaiting = {};
  async function performWhenFree<T>(target: Route, action: () => T | Promise<T>): Promise<T | false> {
    const own = (newestWaiting = {});
    const mustWait = () =>
      busy || openDialog() !== null || pendingOn(current.screen).some((entry) => entry.blocked?.());
    while (mustWait()) {
      await pause(systemClock, LOOK_AGAIN_MS);
      if (newestWaiting !== own) return false;
    }
    return performAction(action, sameRoute(target, current));
  }

  function commitRoute(target: Route, commit: CommitRoute): true {
    const opensCommunity =
      sameRoute(current, directory) &&
      target.screen === 'community' &&
      target.entityId?.trim() &&
      isConfirmed(lastScope) &&
      target.entityId !== lastScope.communityId;
    expectedSwitch = opensCommunity ? { identity, communityId: target.entityId ?? '' } : null;

    const earlier = history.findLastIndex((route) => sameRoute(route, target));
    if (earlier >= 0) history = history.slice(0, earlier);
    else if (isRootRoute(target)) history = [];
    else history = [...history.slice(1 - historyLimit), current];

    show(target);
    commit(target);
    return true;
  }

  const goTo = (target: Route, commit: CommitRoute) => performAction(() => commitRoute(target, commit));

  async function move(route: Route, commit: CommitRoute): Promise<boolean> {
    return sameRoute(route, current) || goTo(route, commit);
  }

  function back(parent: Route | null, commit: CommitRoute, exit: () => void): boolean {
    if (busy) return true;
    const local = [...localBacks.values()].findLast(
      (entry) => entry.screen === current.screen && entry.active(),
    );
    if (local) {
      local.handle();
      return true;
    }
    const target = history.at(-1) ?? parent;
    if (!target) {
      if (!hasWork(current.screen)) return false;
      inBackground(
        performAction(() => {
          exit();
          return true;
        }),
      );
      return true;
    }
    if (!sameRoute(target, current)) inBackground(goTo(target, commit));
    return true;
  }

  async function selectTab(screen: AppScreen, index: number): Promise<boolean> {
    const tabs = tabsOf(screen);
    if (!tabs || !sameRoute(current, { screen })) return false;
    if (!Number.isInteger(index) || index < 0 || index >= tabs.count()) return false;
    if (tabs.current() === index) return true;
    return performAction(() => tabs.select(index), tabs.handlesPendingChanges);
  }

  async function swipe(direction: 'next' | 'previous', commit: CommitRoute): Promise<boolean> {
    if (!isRootRoute(current)) return false;
    const step = direction === 'next' ? 1 : -1;
    const tabs = tabsOf(current.screen);
    if (tabs) {
      const inner = tabs.current() + step;
      if (inner >= 0 && inner < tabs.count()) return selectTab(current.screen, inner);
    }
    const neighbour = rootTabs[rootTabs.indexOf(current.screen) + step];
    return neighbour ? goTo({ screen: neighbour }, commit) : false;
  }

  return {
    currentRoute: () => current,
    previousRoute: () => history.at(-1) ?? null,
    scopeIdentity: () => identity,
    rootScreen: () => rootScreen,
    hasWork,
    keepEdits,
    synchronize,
    synchronizeScope,
    move,
    back,
    swipe,
    selectTab,
    performAction,
    performWhenFree,
    registerLocalBack: (registration) => registerIn(localBacks, registration),
    registerTabs: (registration) => registerIn(rootTabSets, registration),
    register: (registration) => registerIn(pendingChanges, registration),
  };
}

/** The back press has been answered already: nobody is left to tell of a failure. */
function inBackground(action: Promise<unknown>): void {
  action.catch(() => undefined);
}
