// The navigator's state as data: five tabs, each with a stack of scenes.
import type { NavigationState, PartialState } from '@react-navigation/native';

import { isRecord } from '../../../core/json';
import {
  iosCourseOfLesson,
  iosDeepLinkTab,
  iosInitialRouteChain,
  iosTabs,
  isIOSRootRoute,
  sameIOSRoute,
} from '../../../navigation/iosRoutes';
import { createRoute, isAppScreen, type RootTab, type Route } from '../../../navigation/routes';

export interface Scene {
  /** Absent until the navigator has made the scene. */
  key?: string;
  name: string;
  params?: object;
}

/** The state of the tabs or of one stack. */
export interface Stacks {
  index?: number;
  routes: readonly (Scene & { state?: Stacks })[];
}

export const tabEntryName = (tab: RootTab): string => `${tab}Tab`;

export const sceneOf = ({ screen, entityId }: Route): Scene => ({ name: screen, params: { entityId } });

export function routeOf(scene: Scene | undefined): Route | null {
  if (!scene || !isAppScreen(scene.name)) return null;
  const entityId = isRecord(scene.params) && scene.params.entityId;
  return createRoute(scene.name, typeof entityId === 'string' ? entityId : null);
}

export function shows(scene: Scene | undefined, route: Route): boolean {
  const shown = routeOf(scene);
  return shown !== null && sameIOSRoute(shown, route);
}

const focusedIn = (state: Stacks | undefined) => state?.routes[state.index ?? state.routes.length - 1];

export const focusedScene = (state: Stacks): Scene | undefined => focusedIn(focusedIn(state)?.state);

export const isActiveTab = (state: Stacks, tab: RootTab): boolean =>
  focusedIn(state)?.name === tabEntryName(tab);

/** A tab that was never shown has no stack yet. */
export const stackOf = (state: Stacks, tab: RootTab): readonly Scene[] | undefined =>
  state.routes.find(({ name }) => name === tabEntryName(tab))?.state?.routes;

/** Every scene that stays keeps its key, and with it what it holds. */
function withStack(state: Stacks, active: RootTab, scenes: readonly Scene[]): PartialState<NavigationState> {
  return {
    index: iosTabs.indexOf(active),
    routes: iosTabs.map((tab, index) => {
      const stack = tab === active ? scenes : (stackOf(state, tab) ?? [sceneOf({ screen: tab })]);
      const routes = stack.map(({ key, name, params }) => ({ key, name, params }));
      return {
        key: state.routes[index]?.key,
        name: tabEntryName(tab),
        state: { index: routes.length - 1, routes },
      };
    }),
  };
}

export const initialState = (target: Route) =>
  withStack({ routes: [] }, iosDeepLinkTab(target), iosInitialRouteChain(target).map(sceneOf));

/** The state in which the target is on top of its own tab. A target that the stack holds isn't made twice. */
export function stateShowing(state: Stacks, target: Route) {
  const tab = iosDeepLinkTab(target);
  const stack = stackOf(state, tab) ?? [sceneOf({ screen: tab })];
  const held = stack.findLastIndex((scene) => shows(scene, target));
  if (held >= 0) return withStack(state, tab, stack.slice(0, held + 1));
  if (isIOSRootRoute(target)) return withStack(state, tab, [sceneOf(target)]);
  const course = iosCourseOfLesson(target);
  const added = course && !shows(stack.at(-1), course) ? [course, target] : [target];
  return withStack(state, tab, [...stack, ...added.map(sceneOf)]);
}
