import { Suspense, useDeferredValue, useEffect, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { appLifecycle } from '../platform/appLifecycle';
import { backButton } from '../platform/backButton';
import { OffscreenHost } from '../platform/offscreen';
import { DialogHost } from '../ui/DialogHost';
import { KeyboardRoom } from '../ui/KeyboardRoom';
import { colors } from '../ui/tokens';
import { isLoaded, LoadedScreen } from './screens/LoadedScreen';
import { ScreenBoundary } from './screens/ScreenBoundary';
import { connectPhone } from './session/connectPhone';
import { useRetentionLifecycles } from './session/useRetentionLifecycles';
import { SignedInShell } from './shell/SignedInShell';
import type { App } from './startApp';
import { StartupFailure, StartupScreen } from './startup/StartupScreen';

export function Root({ app }: { app: App }) {
  const { session, operations } = app;
  useEffect(() => {
    const disconnect = connectPhone(session);
    const stopBack = backButton.onPress(() => operations.back(() => appLifecycle.exit()));
    return () => {
      stopBack();
      disconnect();
      session.stop();
    };
  }, [session, operations]);
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <KeyboardRoom>
        <Suspense fallback={<StartupScreen />}>
          <Face app={app} />
        </Suspense>
      </KeyboardRoom>
      <DialogHost />
      <OffscreenHost />
    </SafeAreaProvider>
  );
}

function Face({ app: { session, operations } }: { app: App }) {
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  useRetentionLifecycles(session, state);
  const settled = useDeferredValue(state);
  const { token, user } = state;
  // The code of what follows may have to be loaded first. Nothing of the last session stays on show meanwhile.
  const isWaiting = settled.booting || settled.token !== token;
  if (state.booting || (isWaiting && (token || !isLoaded('AuthScreen')))) {
    return <StartupScreen restoring={settled.booting} />;
  }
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
      <ScreenBoundary>
        <StatusBar barStyle="light-content" backgroundColor={colors.ink} />
        <LoadedScreen
          name="AuthScreen"
          given={{
            initialMessage: state.initialMessage,
            onAuthenticated: (signedIn) => void session.authenticated(signedIn),
          }}
        />
      </ScreenBoundary>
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
