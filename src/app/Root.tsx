import { type ComponentType, Suspense, useDeferredValue, useEffect, useSyncExternalStore } from 'react';
import { StatusBar } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { useAndroidRequestDiagnostics } from '../core/diagnostics/useAndroidRequestDiagnostics';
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
import { SignedInShell, type SignedInShellProps } from './shell/SignedInShell';
import type { App } from './startApp';
import { StartupFailure, StartupScreen } from './startup/StartupScreen';

interface RootProps {
  app: App;
  /** What a member sees once signed in. */
  Shell?: ComponentType<SignedInShellProps>;
}

export function Root({ app, Shell }: RootProps) {
  const { session, operations } = app;
  useEffect(() => {
    const disconnect = connectPhone(session, operations.openIncomingRoute);
    const stopBack =
      session.presentation === 'android'
        ? backButton.onPress(() => operations.back(() => appLifecycle.exit()))
        : null;
    return () => {
      stopBack?.();
      disconnect();
      session.stop();
    };
  }, [session, operations]);
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <KeyboardRoom>
        <Suspense fallback={<StartupScreen />}>
          <Face app={app} Shell={Shell} />
        </Suspense>
      </KeyboardRoom>
      <DialogHost />
      <OffscreenHost />
    </SafeAreaProvider>
  );
}

function Face({ app: { session, operations }, Shell = SignedInShell }: RootProps) {
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot);
  useRetentionLifecycles(session, state);
  const { token, user } = state;
  const settled = { booting: useDeferredValue(state.booting), token: useDeferredValue(token) };
  useAndroidRequestDiagnostics(user?.id, token);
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
    <Shell
      key={`mobile-account-${user.id}`}
      session={session}
      operations={operations}
      state={{ ...state, token, user }}
    />
  );
}
