/*
 * Gives one tab its stack, in which the same scene component draws every route. The stack knows
 * the tab's own screen and all screens that aren't tabs, so another tab's root can't be put on it.
 * The entity id serves as the scene's identity, telling two authors apart under one screen name.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';

import { iosRouteTitle, isIOSRootRoute, isIOSTab } from '../../../navigation/iosRoutes';
import { appScreens, type RootTab } from '../../../navigation/routes';
import { useIOSDesign } from '../../../ui/ios/design';
import { socialTypography } from '../../../ui/tokens';
import { useHost } from './hostContext';
import { IOSScene } from './IOSScene';
import { routeOf } from './stacks';

const Stack = createNativeStackNavigator();
const { fontSize, fontWeight } = socialTypography.navigationTitle;

/**
 * A component of its own, so that the header can read the context with a hook and follow the
 * host's changes.
 */
const HostHeader = () => useHost().header;

export function IOSTabStack({ tab }: { tab: RootTab }) {
  const { theme, reduceMotion } = useIOSDesign();
  return (
    <Stack.Navigator
      screenOptions={({ route: scene }) => {
        // A scene whose route can't be read takes the title and header of the tab's own screen.
        const route = routeOf(scene) ?? { screen: tab };
        return {
          title: iosRouteTitle(route),
          header: isIOSRootRoute(route) ? () => <HostHeader /> : undefined,
          headerTitleAlign: 'center',
          // In a browser the navigator would look for fonts of its own.
          headerTitleStyle: { fontFamily: 'System', fontSize, fontWeight },
          headerTintColor: theme.colors.text,
          headerBackButtonDisplayMode: 'minimal',
          fullScreenGestureEnabled: false,
          animation: reduceMotion ? 'none' : 'default',
          statusBarStyle: theme.dark ? 'light' : 'dark',
        };
      }}
    >
      {[tab, ...appScreens.filter((screen) => !isIOSTab(screen))].map((name) => (
        <Stack.Screen
          key={name}
          name={name}
          component={IOSScene}
          getId={({ params }) => routeOf({ name, params })?.entityId}
        />
      ))}
    </Stack.Navigator>
  );
}
