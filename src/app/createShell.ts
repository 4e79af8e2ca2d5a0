import { confirmAndroidManagementEntry } from '../management/entry/confirmAndroidManagementEntry';
import type { AccessContext } from '../navigation/access';
import { confirmAndroidDiscard } from '../navigation/confirmAndroidDiscard';
import type { AndroidNavigationState } from '../navigation/navigationState';
import { createRoute, isRootTab, type Navigate, type Route, sameRoute } from '../navigation/routes';
import { withdrawQuestions } from '../platform/dialogs';
import { keyboard } from '../platform/keyboard';
import { goOn } from '../ui/pageSight';
import { communitySwitchNavigation } from './navigation/communitySwitchNavigation';
import { createAndroidNavigationState } from './navigation/createAndroidNavigationState';
import { androidScreenParent, createAndroidScreenNavigate } from './navigation/screenParents';
import { candidateRouteAvailable } from './routeGate';
import type { Session } from './session/createSession';

const managementDenied = '当前社群未授予此账号管理权限。';

export type ShellOperations = ReturnType<typeof createShell>;

/** Where a step back leads when there is no history. */
export function parentNavigation(route: Route): Route | null {
  const parent = androidScreenParent(route);
  if (parent || isRootTab(route.screen)) return parent;
  return { screen: ['myContent', 'myActivities'].includes(route.screen) ? 'account' : 'plaza' };
}

/** All the ways in which a signed-in user gets from one place to another. */
export function createShell(session: Session) {
  const navigation: AndroidNavigationState = createAndroidNavigationState(confirmAndroidDiscard);

  // Screens ask the navigation state where they are, so it follows the session before anything is drawn.
  function follow(): void {
    const { user, token, access, route } = session.getSnapshot();
    const scope = {
      accountId: user?.id ?? 'anonymous',
      sessionKey: token ?? 'none',
      communityId: access?.currentCommunity?.communityId ?? null,
      accessVersion: access?.contextVersion ?? null,
    };
    navigation.synchronizeScope(scope, route);
  }
  follow();
  session.subscribe(follow);
  session.keepEditsWith(navigation.keepEdits);

  let last = session.getSnapshot();
  session.subscribe(() => {
    const { token, route } = last;
    last = session.getSnapshot();
    // A screen that is left may stay mounted, and what is typed would go on into its hidden field.
    if (!sameRoute(route, last.route)) {
      keyboard.dismiss();
      goOn();
    }
    if (token && token !== last.token) withdrawQuestions();
  });

  const commit = session.show;

  const navigate: Navigate = (screen, entityId) => {
    if (candidateRouteAvailable(session.presentation, screen)) {
      void navigation.move(createRoute(screen, entityId), commit);
    } else {
      session.showBanner('当前候选版本已关闭支付、资产、订单和商户交易功能。');
    }
  };

  function back(exit: () => void): boolean {
    return navigation.back(parentNavigation(session.getSnapshot().route), commit, exit);
  }

  return {
    navigation,
    commit,
    back,
    /** A step back by one of the app's own buttons. Unlike the phone's, it never closes the app. */
    goBack: (): void => void back(() => {}),
    plainNavigate: navigate,
    /** What is half written may only go to a link or a notification if the member says so. */
    openIncomingRoute: (route: Route) =>
      session.openIncomingRoute(route, (open) => navigation.performWhenFree(route, open)),
    navigate: createAndroidScreenNavigate({ navigation, navigate, commit }),

    /** Makes a community the current one from the community bar; false when the user or the server said no. */
    switchCommunity: (communityId: string): Promise<boolean> =>
      navigation.performAction(async () => {
        const selected = await session.community.selectCommunity(communityId);
        if (selected) {
          session.show(
            communitySwitchNavigation(session.presentation, session.getSnapshot().route, communityId),
          );
        }
        return selected;
      }),

    openManagement: (): void => {
      const { access } = session.getSnapshot();
      const community = manageable(access);
      if (community) session.show({ screen: 'management', entityId: community });
      else session.showBanner(managementDenied);
    },

    /** Makes the community current first, and opens its management only if the server grants it. */
    async manageCommunity(communityId: string): Promise<void> {
      const { user } = session.getSnapshot();
      const isSame = session.holdSession();
      const result = await confirmAndroidManagementEntry({
        accountId: user?.id ?? '',
        communityId,
        isCurrentSession: () => user !== null && isSame(),
        selectCommunity: session.community.selectCommunity,
      });
      if (result.status === 'denied') session.showBanner(managementDenied);
      if (result.status === 'unconfirmed') {
        session.showBanner('暂时无法确认社群管理权限，请刷新后重试。');
      }
      if (result.status === 'confirmed' && result.isCurrent()) {
        session.show({ screen: 'management', entityId: result.communityId });
      }
    },
  };
}

function manageable(access: AccessContext | null): string | null {
  const currentId = access?.currentCommunity?.communityId;
  const current = access?.communities.find(({ communityId }) => communityId === currentId);
  return current?.managementAvailable === true ? current.communityId : null;
}
