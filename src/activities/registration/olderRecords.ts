import type { TextStorage } from '../../core/session/sessionStorage';
import type { RegistrationScope } from '../retention/registrationScope';
import { createFreeEntryIntentStore } from './freeEntryIntentStore';
import { orRefuse, refuseUnless } from './originalRefusal';

/** Where the journal of a paid registration lies that has no original on this phone. */
export const paidActivityJournalKey = (accountId: string, activityId: string): string =>
  `paid-activity.v1.${accountId}.${activityId}`;

export type OlderRecords = ReturnType<typeof createOlderRecords>;

/** The records of the older ways to register. Beside one of them, a new request could take a second seat. */
export function createOlderRecords(
  { apiBaseUrl, accountId, activityId }: RegistrationScope,
  storage: TextStorage,
  isCurrent: () => boolean,
) {
  const intents = createFreeEntryIntentStore({
    kind: 'activity',
    accountId,
    apiUrl: apiBaseUrl,
    entityId: activityId,
    storage,
    isCurrent,
  });

  /** The free entry's record, if any. A paid journal is refused. */
  async function readIntent() {
    const journal = await orRefuse(() => storage.read(paidActivityJournalKey(accountId, activityId)));
    refuseUnless(journal === null);
    return intents.read();
  }

  return { readIntent, requireNone: async (): Promise<void> => refuseUnless((await readIntent()) === null) };
}
