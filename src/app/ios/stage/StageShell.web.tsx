import { useCallback, useMemo, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { sameIOSRoute } from '../../../navigation/iosRoutes';
import type { Navigate, Route } from '../../../navigation/routes';
import { useIOSDesign } from '../../../ui/ios/design';
import { CommunitySwitcher } from '../../../ui/ios/kit/CommunitySwitcher';
import { AndroidShellInsetsContext } from '../../../ui/pageChrome';
import { Pressable } from '../../../ui/Pressable';
import { Notice } from '../../../ui/widgets';
import { useAndroidCommerceAvailability } from '../../../wallet/commerceAvailability/useAndroidCommerceAvailability';
import { candidateRouteAvailable } from '../../routeGate';
import { screenShell } from '../../shell/screenShell';
import type { SignedInShellProps } from '../../shell/SignedInShell';
import { IOSNativeNavigator } from '../navigator/IOSNativeNavigator';
import { routeAt } from './addresses.web';
import { PurchaseProviders } from './PurchaseProviders.web';
import { StageScene } from './StageScene.web';

const canNavigate = ({ screen }: Route) => candidateRouteAvailable('ios', screen);

export function StageShell({ session, operations, state }: SignedInShellProps) {
  const { token, user, access, banner } = state;
  const { colors } = useIOSDesign().theme;
  const commerceAvailable = useAndroidCommerceAvailability(user.id, token);
  const shell = useMemo(
    () =>
      screenShell(session, operations, { ...session.getSnapshot(), token, user, access }, commerceAvailable),
    [session, operations, token, user, access, commerceAvailable],
  );
  const draw = useCallback(
    (route: Route, navigate: Navigate) => <StageScene route={route} navigate={navigate} shell={shell} />,
    [shell],
  );

  // The session learns where the member is, to come back there after it expires. That mustn't return as a
  // target, which would end a walk to the rankings.
  const reported = useRef<Route>(null);
  const [target, setTarget] = useState(state.route);
  if (state.route !== target && state.route !== reported.current) setTarget(state.route);
  function report(route: Route): void {
    if (sameIOSRoute(route, session.getSnapshot().route)) return;
    reported.current = route;
    session.show(route);
  }

  const header = useMemo(
    () => (
      <View style={{ backgroundColor: colors.background }}>
        <Pressable role="link" onPress={() => session.show(routeAt('index'))}>
          <Text style={[styles.index, { color: colors.link }]}>index</Text>
        </Pressable>
        <CommunitySwitcher
          access={access}
          onSelect={operations.switchCommunity}
          onManage={operations.openManagement}
        />
      </View>
    ),
    [session, operations, access, colors],
  );
  return (
    <View style={[styles.stage, { backgroundColor: colors.background }]}>
      {banner !== '' && <Notice>{banner}</Notice>}
      <AndroidShellInsetsContext.Provider value>
        <PurchaseProviders
          token={token}
          userId={user.id}
          navigate={shell.navigate}
          onRefreshAccess={shell.onRefreshAccess}
        >
          <IOSNativeNavigator
            target={target}
            canNavigate={canNavigate}
            header={header}
            renderRoot={draw}
            renderScene={draw}
            onCurrentRouteChange={report}
          />
        </PurchaseProviders>
      </AndroidShellInsetsContext.Provider>
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1 },
  index: { padding: 4, fontSize: 11, textAlign: 'center' },
});
