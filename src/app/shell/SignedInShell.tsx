import { useDeferredValue, useMemo } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';

import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { useResolvedAppearance } from '../../ui/appearance/useAndroidAppearance';
import { CommunitySwitcher } from '../../ui/community/CommunitySwitcher';
import { AndroidShellInsetsContext } from '../../ui/pageChrome';
import { TabBar } from '../../ui/TabBar';
import { colors, spacing } from '../../ui/tokens';
import { Notice } from '../../ui/widgets/Notice';
import { useAndroidCommerceAvailability } from '../../wallet/commerceAvailability/useAndroidCommerceAvailability';
import type { ShellOperations } from '../createShell';
import { AndroidCommunitySwitcherServices } from '../navigation/AndroidCommunitySwitcherServices';
import { AndroidRootGestureSurface } from '../navigation/AndroidRootGestureSurface';
import { androidRootPageTitle } from '../navigation/screenParents';
import type { Session } from '../session/createSession';
import { screenShell, type SignedInState } from './screenShell';
import { ScreenStack } from './ScreenStack';
import { tabOfRoute } from './tabOfRoute';

export interface SignedInShellProps {
  session: Session;
  operations: ShellOperations;
  state: SignedInState;
}

export function SignedInShell({ session, operations, state }: SignedInShellProps) {
  const { navigation, plainNavigate, commit, goBack } = operations;
  const { dark, palette } = useResolvedAppearance();
  const background = dark ? colors.ink : colors.paper;
  return (
    <View style={[styles.shell, { backgroundColor: background }]}>
      <StatusBar barStyle={dark ? 'light-content' : 'dark-content'} backgroundColor={background} />
      <AndroidNavigationContext.Provider value={navigation}>
        <CommunitySwitcher
          access={state.access}
          androidPageTitle={androidRootPageTitle(state.route.screen)}
          managementEnabled
          nativeCompactLayout
          androidServices={(close) => (
            <AndroidCommunitySwitcherServices
              redemptionEnabled={false}
              navigate={(screen, entityId) => {
                close();
                plainNavigate(screen, entityId);
              }}
            />
          )}
          onSelect={operations.switchCommunity}
          onManage={operations.openManagement}
          onBrowseCommunities={() => plainNavigate('communities', 'discover')}
          onCreateCommunity={() => plainNavigate('createCommunity')}
        />
        {state.banner ? (
          <View style={[styles.banner, { backgroundColor: palette.background }]}>
            <Notice>{state.banner}</Notice>
          </View>
        ) : null}
        <AndroidShellInsetsContext.Provider value>
          <AndroidRootGestureSurface route={state.route} onNavigate={commit} onBack={goBack}>
            <Screens session={session} operations={operations} state={state} />
          </AndroidRootGestureSurface>
        </AndroidShellInsetsContext.Provider>
        <TabBar active={navigation.rootScreen() ?? tabOfRoute(state.route)} navigate={plainNavigate} />
      </AndroidNavigationContext.Provider>
    </View>
  );
}

/** The bars change at once; the screens keep the old route until the code of the new one is there. */
function Screens({ session, operations, state }: SignedInShellProps) {
  const commerceAvailable = useAndroidCommerceAvailability(state.user.id, state.token);
  const shown = useDeferredValue(state);
  const { token, user, access } = shown;
  const shell = useMemo(
    () =>
      screenShell(session, operations, { ...session.getSnapshot(), token, user, access }, commerceAvailable),
    [session, operations, token, user, access, commerceAvailable],
  );
  return (
    <ScreenStack
      route={shown.route}
      visitedTabs={shown.visitedTabs}
      shell={shell}
      onBack={operations.goBack}
    />
  );
}

const styles = StyleSheet.create({ shell: { flex: 1 }, banner: { paddingHorizontal: spacing.lg } });
