import { CommonActions, type NavigationAction, StackActions, TabActions } from '@react-navigation/native';

import {
  iosRankingRoute,
  isIOSRankingRoute,
  isIOSRootRoute,
  sameIOSRoute,
} from '../../../navigation/iosRoutes';
import type { Route } from '../../../navigation/routes';
import {
  focusedScene,
  isActiveTab,
  routeOf,
  sceneOf,
  shows,
  stackOf,
  type Stacks,
  stateShowing,
  tabEntryName,
} from './stacks';

interface Navigator {
  getState: () => Stacks;
  /** An action goes to the focused stack first, and from there to the tabs. */
  dispatch: (action: NavigationAction) => void;
  target: () => Route;
  canNavigate: (route: Route) => boolean;
}

/** The walk to the rankings takes several changes of state: to their tab, down to its root, and up to them. */
interface RankingEntry {
  source: Route;
  /** The communities tab was asked for or was active. If another one is active after that, the member left. */
  tabReached: boolean;
}

export type Moves = ReturnType<typeof createMoves>;

/** All the ways in which the navigator's stacks change, but for the member's own tab presses and steps back. */
export function createMoves({ getState, dispatch, target, canNavigate }: Navigator) {
  let ranking: RankingEntry | null = null;

  const show = (route: Route) => dispatch(CommonActions.reset(stateShowing(getState(), route)));
  const push = (route: Route) => dispatch(StackActions.push(route.screen, sceneOf(route).params));

  function abandonRankings(): void {
    ranking = null;
  }

  function beginRankings(): void {
    ranking = { source: target(), tabReached: false };
    walkToRankings();
  }

  function walkToRankings(): void {
    if (!ranking) return;
    if (ranking.source !== target() || !canNavigate(iosRankingRoute)) return abandonRankings();
    const state = getState();
    const { tabReached } = ranking;
    ranking.tabReached = true;
    if (!isActiveTab(state, 'communities')) {
      return tabReached ? abandonRankings() : dispatch(TabActions.jumpTo(tabEntryName('communities')));
    }
    const stack = stackOf(state, 'communities');
    if (!stack) return;
    const root = stack.findIndex((scene) => scene.name === 'communities' && !shows(scene, iosRankingRoute));
    const above = stack.length - 1 - root;
    if (root < 0 || (above === 1 && shows(stack.at(-1), iosRankingRoute))) return abandonRankings();
    if (above > 0) return dispatch(StackActions.pop(above));
    abandonRankings();
    push(iosRankingRoute);
  }

  return {
    abandonRankings,
    /** To be called after every change of state. */
    walkToRankings,

    followTarget(): void {
      const route = target();
      if (!isIOSRankingRoute(route)) abandonRankings();
      if (shows(focusedScene(getState()), route) || !canNavigate(route)) return;
      if (isIOSRankingRoute(route)) beginRankings();
      else show(route);
    },

    /** A move that the focused scene asks for, given the stack that it stands on. */
    navigate(stack: Stacks, route: Route): void {
      if (!canNavigate(route)) return;
      if (isIOSRankingRoute(route)) return beginRankings();
      const scenes = stack.routes;
      const from = routeOf(scenes.at(-1));
      if (from && isIOSRankingRoute(from) && sameIOSRoute(route, { screen: 'communities' })) {
        if (scenes.length > 1) dispatch(CommonActions.goBack());
        return;
      }
      if (isIOSRootRoute(route)) return show(route);
      const held = scenes.findLastIndex((scene) => shows(scene, route));
      if (held < 0) push(route);
      else if (held < scenes.length - 1) dispatch(StackActions.pop(scenes.length - 1 - held));
    },
  };
}
