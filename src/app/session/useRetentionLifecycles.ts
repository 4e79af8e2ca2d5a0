import {
  type ActiveIdentity,
  useAndroidRegistrationRetentionLifecycle,
} from '../../activities/retention/useAndroidRegistrationRetentionLifecycle';
import { useFreeActivityRetentionLifecycle } from '../../activities/retention/useFreeActivityRetentionLifecycle';
import { API_URL } from '../../core/api';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import type { Session, SessionState } from './createSession';

const isSettled = ({ booting, bootError }: SessionState) => !booting && !bootError;

function identityIn(state: SessionState): ActiveIdentity {
  const { token, user } = state;
  if (!isSettled(state)) return { kind: 'unresolved' };
  if (token && user) return { kind: 'account', accountId: user.id };
  return { kind: token || user ? 'unresolved' : 'anonymous' };
}

/** Removes what the phone holds of a deleted account's registrations, whether or not anyone is signed in. */
export function useRetentionLifecycles(session: Session, state: SessionState): void {
  const account = {
    apiUrl: API_URL,
    accountId: state.user?.id ?? null,
    sessionActive: !!state.token,
    identityReady: isSettled(state),
  };
  useAndroidRegistrationRetentionLifecycle({
    ...account,
    platform: 'android',
    environment: runtimeConfig.appEnvironment,
    getActiveIdentity: () => identityIn(session.getSnapshot()),
  });
  useFreeActivityRetentionLifecycle({
    ...account,
    platform: session.presentation,
    getActiveIdentity() {
      const now = session.getSnapshot();
      // For this store the token alone says that the member has left.
      return identityIn(now.token ? now : { ...now, user: null });
    },
  });
}
