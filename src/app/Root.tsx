import { Suspense, useEffect, useState, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { appLifecycle } from '../platform/appLifecycle';
import { backButton } from '../platform/backButton';
import { DialogHost } from '../ui/DialogHost';
import { colors } from '../ui/tokens';
import { createShell, type ShellOperations } from './createShell';
import { LoadedScreen } from './screens/LoadedScreen';
import { ScreenBoundary } from './screens/ScreenBoundary';
import { connectPhone } from './session/connectPhone';
import { createSession, type Session } from './session/createSession';
import { SignedInShell } from './shell/SignedInShell';
import { StartupFailure, StartupScreen } from './startup/StartupScreen';

export function Root() {
  const [{ session, operations }] = useState(() => {
    const session = createSession();
    return { session, operations: createShell(session) };
  });
  useEffect(() => {
    const disconnect = connectPhone(session);
    const stopBack = backButton.onPress(() => operations.back(() => appLifecycle.exit()));
    void session.restore();
    return () => {
      stopBack();
      disconnect();
      session.stop();
    };
  }, [session, operations]);
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <Face session={session} operations={operations} />
      <DialogHost />
    </SafeAreaProvider>
  );
}

function Face({ session, operations }: { session: Session; operations: ShellOperations }) {
  const state = useSyncExternalStore(session.subscribe, session.state);
  const { token, user } = state;
  if (state.booting) return <StartupScreen />;
  if (state.bootError && !token) {
    return (
      <StartupFailure
        message={state.bootError}
        onRetry={() => void session.restore()}
        onSignOut={() => void session.logout()}
      />
    );
  }
  if (!token || !user) {
    return (
      <>
        <StatusBar barStyle="light-content" backgroundColor={colors.ink} />
        <Suspense fallback={<StartupScreen />}>
          <ScreenBoundary>
            <LoadedScreen
              name="AuthScreen"
              given={{
                initialMessage: state.initialMessage,
                onAuthenticated: (signedIn) => void session.authenticated(signedIn),
              }}
            />
          </ScreenBoundary>
        </Suspense>
      </>
    );
  }
  return (
    <SignedInShell
      key={`mobile-account-${user.id}`}
      session={session}
      operations={operations}
      state={{ ...state, token, user }}
    />
  );
}
