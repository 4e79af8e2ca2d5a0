import { API_URL } from '../../../core/api';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { androidVideoBatchRegistrationEnabled } from '../videoFlags';
import { type CourseVideoScope, phoneRequests } from '../videoRequests';
import { readBatchFileIntegrity, rememberBatchFileIntegrity } from './batchFileIntegrity';
import type { VideoBatchRecord } from './batchRecord';
import type { VideoBatchRow } from './batchSelection';
import { createVideoBatchRegistration } from './createVideoBatchRegistration';

/** The registration on this phone, with the fingerprints of its files. */
export function createExpoVideoBatchRegistration(
  context: CourseVideoScope,
  isCurrent: () => boolean,
  enabled = androidVideoBatchRegistrationEnabled,
) {
  const store = securePaymentStorage;
  const client = createVideoBatchRegistration(
    { ...context, apiUrl: API_URL },
    { ...phoneRequests(isCurrent), enabled, store, newKey: createAndroidSecureUuid },
  );
  return {
    ...client,
    rememberFiles: (
      record: VideoBatchRecord,
      rows: readonly VideoBatchRow[],
      previous?: VideoBatchRecord | null,
    ) => rememberBatchFileIntegrity(store, client.storageKey, record, rows, previous),
    fileFingerprints: (record: VideoBatchRecord) => readBatchFileIntegrity(store, client.storageKey, record),
  };
}
