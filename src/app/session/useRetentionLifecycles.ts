import {
  type ActiveIdentity,
  useAndroidRegistrationRetentionLifecycle,
} from '../../activities/retention/useAndroidRegistrationRetentionLifecycle';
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
  useAndroidRegistrationRetentionLifecycle({
    platform: 'android',
    apiUrl: API_URL,
    environment: runtimeConfig.appEnvironment,
    accountId: state.user?.id ?? null,
    sessionActive: !!state.token,
    identityReady: isSettled(state),
    getActiveIdentity: () => identityIn(session.getSnapshot()),
  });
}
