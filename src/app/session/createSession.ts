import { apiRequest, isAuthenticationError, setSessionExpiryHandler } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import {
  clearAccessToken,
  clearAccountSession,
  clearCurrentCommunityId,
} from '../../core/session/sessionStorage';
import type { AccessContext } from '../../navigation/access';
import { isRootTab, type RootTab, type Route } from '../../navigation/routes';
import type { User } from '../../navigation/user';
import {
  clearLocalPushRegistration,
  refreshExistingPushRegistration,
  unregisterPushDeviceForAccount,
} from '../../navigation/push/pushDevice';
import { candidateRouteAvailable, type Presentation } from '../routeGate';
import { createCommunityAccess } from './communityAccess';
import { restoreSession } from './restoreSession';

export interface SessionState {
  /** A stored session is being restored. */
  booting: boolean;
  /** Why the session couldn't be restored. The stored session is kept. */
  bootError: string;
  token: string | null;
  user: User | null;
  access: AccessContext | null;
  route: Route;
  /** The root tabs that stay mounted, in the order of their first visit. */
  visitedTabs: readonly RootTab[];
  /** What the sign-in screen says at first. */
  initialMessage: string;
  /** A notice above the screens, until the next move. */
  banner: string;
}

export type Session = ReturnType<typeof createSession>;

const signedOut = { token: null, user: null, access: null, route: { screen: 'plaza' }, banner: '' } as const;
const ignore = () => undefined;

/**
 * Who is signed in, what they may do, and the route on show, for the whole run. Whatever waits for the
 * server or the phone goes on only if the session that it began with is still in.
 */
export function createSession(presentation: Presentation = 'android') {
  const { getSnapshot, subscribe, change } = createViewState<SessionState>({
    ...signedOut,
    booting: true,
    bootError: '',
    visitedTabs: ['plaza'],
    initialMessage: '',
  });

  /** This route opens as soon as someone is signed in. */
  let parkedRoute: Route | null = null;
  /** The user whose expired session left the route behind; null when it came from outside. */
  let parkedRouteOwner: string | null = null;
  /** This route has yet to replace what is on show. If the session expires first, it's parked. */
  let waitingRoute: Route | null = null;
  /** This counter rises with every route from outside and every change of session. */
  let routeEntryGeneration = 0;
  const restoring = createLatestRequest();
  let signingOut: { token: string | null } | null = null;
  let routesOnTheirWay = 0;
  let keepEdits: () => Promise<unknown> = async () => {};

  const community = createCommunityAccess({
    currentCommunityId: () => getSnapshot().access?.currentCommunity?.communityId ?? null,
    place: () => getSnapshot().route,
    onConfirmed: (access) => update({ access }),
  });

  function update(next: Partial<SessionState>): void {
    const before = getSnapshot();
    const { token, user, route, visitedTabs } = { ...before, ...next };
    const isNewSession = token !== before.token || user?.id !== before.user?.id;
    if (isNewSession) {
      community.setSession(user?.id ?? '', token ?? '');
      waitingRoute = null;
    }
    if (isNewSession || route !== before.route) {
      // Installing none arms the notice again: one that led to nothing mustn't silence the next.
      setSessionExpiryHandler(null);
      if (token && user) setSessionExpiryHandler(() => void expire(), token);
    }
    const isNewTab = isRootTab(route.screen) && !visitedTabs.includes(route.screen);
    change(isNewTab ? { ...next, visitedTabs: [...visitedTabs, route.screen] } : next);
    if (isNewSession && token && user) {
      refreshExistingPushRegistration(token, user.id, { isCurrent: holdSession() }).catch(ignore);
    }
  }

  /** Tells later whether the session that's in now is still in. */
  function holdSession(): () => boolean {
    const { token, user } = getSnapshot();
    return () => getSnapshot().token === token && getSnapshot().user?.id === user?.id;
  }

  function park(route: Route | null, owner: string | null = null): void {
    parkedRoute = route;
    parkedRouteOwner = owner;
  }

  async function restore(): Promise<void> {
    const signal = restoring.begin();
    update({ booting: true, bootError: '' });
    try {
      const restored = await restoreSession(signal);
      if (signal.aborted) return;
      const route = restored && parkedRoute;
      if (restored) park(null);
      update({ booting: false, ...restored, ...(route && { route }) });
    } catch (error) {
      const current = () => !signal.aborted;
      const forgotten =
        current() &&
        isAuthenticationError(error) &&
        (await clearAccountSession(undefined, current).catch(() => false));
      if (!current()) return;
      const sentence = '暂时无法连接。登录信息仍保留在本机，可重试恢复或主动退出。';
      update({ booting: false, bootError: forgotten ? '' : sentence });
    }
  }

  /** Takes over a session that sign-in has just stored. */
  async function authenticated(signedIn: { accessToken: string; user: User }): Promise<void> {
    const { accessToken: token, user } = signedIn;
    routeEntryGeneration += 1;
    await community.invalidateCommunityAccess();
    update({ ...signedOut, token, user, visitedTabs: ['plaza'], initialMessage: '' });
    const isSame = holdSession();
    const { route } = getSnapshot();
    try {
      await clearCurrentCommunityId(user.id);
      if (isSame()) await community.refreshAccessContext();
    } catch {
      return;
    }
    if (!isSame()) return;
    const next = !parkedRouteOwner || parkedRouteOwner === user.id ? parkedRoute : null;
    park(null);
    // By now the user may have gone somewhere.
    if (next && getSnapshot().route === route) update({ route: next });
  }

  async function logout(): Promise<void> {
    const { token, user } = getSnapshot();
    const accountId = user?.id;
    if (signingOut?.token === token) return;
    const own = (signingOut = { token });
    const isSame = holdSession();
    routeEntryGeneration += 1;
    try {
      await community.invalidateCommunityAccess();
      if (isSame() && token && accountId) {
        await unregisterPushDeviceForAccount(token, accountId).catch(ignore);
      }
      if (isSame() && token) {
        const options = { method: 'POST', retryCount: 0, suppressSessionExpiry: true };
        await apiRequest('/auth/logout', options, token).catch(ignore);
      }
      if (isSame() && accountId) await clearLocalPushRegistration(accountId);
      if (!isSame() || !(await clearAccountSession(accountId, isSame)) || !isSame()) return;
      park(null);
      update({ ...signedOut, visitedTabs: ['plaza'], initialMessage: '', bootError: '' });
    } catch {
      // The phone couldn't forget the session. It stays, and the user can sign out again.
    } finally {
      if (signingOut === own) signingOut = null;
    }
  }

  async function expire(): Promise<void> {
    const { token, user, route } = getSnapshot();
    const accountId = user?.id;
    // Signing out makes the token invalid by itself.
    if (!accountId || signingOut?.token === token) return;
    // Signing out now would lose the place and the sentence, and wouldn't wait for the edits.
    const own = (signingOut = { token });
    const isSame = holdSession();
    routeEntryGeneration += 1;
    park(parkedRoute ?? waitingRoute ?? route, accountId);
    update({ initialMessage: '登录已失效，请重新验证后继续原操作' });
    try {
      await community.invalidateCommunityAccess();
      if (!isSame() || !(await clearAccessToken(accountId, isSame))) return;
      await keepEdits();
      if (isSame()) update(signedOut);
    } catch {
      if (isSame()) update({ initialMessage: '登录信息暂时无法清理，请重试' });
    } finally {
      if (signingOut === own) signingOut = null;
    }
  }

  return {
    presentation,
    getSnapshot,
    subscribe,
    holdSession,
    community,
    restore,
    authenticated,
    logout,
    routeEntryGeneration: () => routeEntryGeneration,
    /** `keep` saves unsaved edits before an expired session takes them along. */
    keepEditsWith: (keep: typeof keepEdits): void => void (keepEdits = keep),

    /** Ends what is still running; the session itself stays stored. */
    stop(): void {
      restoring.abort();
      setSessionExpiryHandler(null);
      void community.invalidateCommunityAccess();
    },

    show: (route: Route): void => update({ route, banner: '' }),
    showBanner: (banner: string): void => update({ banner }),

    updateUser(user: User): void {
      if (user.id === getSnapshot().user?.id) update({ user });
    },

    /**
     * A route from a link or a notification; it waits until someone is signed in. `guard` decides whether and
     * when it may replace what is on show.
     */
    async openIncomingRoute(route: Route, guard = (open: () => boolean): unknown => open()): Promise<void> {
      routeEntryGeneration += 1;
      if (!candidateRouteAvailable(presentation, route.screen)) return;
      if (!getSnapshot().token) return park(route);
      const isSame = holdSession();
      routesOnTheirWay += 1;
      const access = await community.refreshAccessContext().catch(ignore);
      routesOnTheirWay -= 1;
      // Without a fresh look at what the user may do, the route stays closed.
      if (!access) return;
      waitingRoute = route;
      await guard(() => {
        if (isSame()) update({ route });
        return isSame();
      });
      if (waitingRoute === route) waitingRoute = null;
    },

    /** What the user may do can have changed while the app was away. */
    async refreshInForeground(): Promise<void> {
      // A link that brought the app to the front is reading it already, and would be dropped for this.
      if (!getSnapshot().token || routesOnTheirWay > 0) return;
      const isSame = holdSession();
      try {
        await community.refreshAccessContext();
      } catch (error) {
        if (isAuthenticationError(error) && isSame()) await logout();
      }
    },
  };
}
