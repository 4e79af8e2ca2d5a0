import { androidRegistrationRetention } from '../../activities/retention/androidRegistrationRetention';
import { API_URL, apiRequest } from '../../core/api';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import { createAndroidSecureUuid } from '../../core/secureIds';
import {
  type AccountDeletionOptions,
  createAndroidAccountDeletionClient,
} from './createAndroidAccountDeletionClient';

/** The deletion client on this phone's own storage. */
export const openAccountDeletion = (session: Pick<AccountDeletionOptions, 'token' | 'user' | 'current'>) =>
  createAndroidAccountDeletionClient({
    ...session,
    request: apiRequest,
    retention: {
      owner: { apiBaseUrl: API_URL, environment: runtimeConfig.appEnvironment, accountId: session.user.id },
      store: androidRegistrationRetention(),
      secureAttempt: createAndroidSecureUuid,
    },
  });
