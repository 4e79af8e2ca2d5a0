import { isOneOf } from '../../core/json';
import {
  type CommunitySelection,
  type SelectCommunity,
  type SelectionFailure,
  selectionFailures,
} from '../../navigation/communitySelection';
import { androidManagementAllowed } from '../../navigation/managementEntries';

const failureCodes = [
  ...selectionFailures,
  'permission-denied',
  'missing-confirmation',
  'session-retired',
] as const;

export type ManagementEntryFailureCode = (typeof failureCodes)[number];

/** One line on the console with the bare reason; nothing else is kept or sent. */
export function recordAndroidManagementEntryFailure(code: unknown): void {
  if (!isOneOf(failureCodes, code)) return;
  try {
    // oxlint-disable-next-line no-console
    console.info('ZTV_ANDROID_MANAGEMENT_ENTRY', code);
  } catch {
    // A console that fails takes nothing with it.
  }
}

export interface ManagementEntryRequest {
  accountId: string;
  communityId: string;
  isCurrentSession: () => boolean;
  selectCommunity: SelectCommunity;
}

export type ManagementEntryResult =
  | { status: 'confirmed'; communityId: string; isCurrent: () => boolean }
  | { status: 'denied' | 'unconfirmed' }
  /** The user has moved on; there is nobody to tell. */
  | { status: 'retired' };

/** Makes a community the current one and finds out whether this account may manage it. */
export async function confirmAndroidManagementEntry(
  request: ManagementEntryRequest,
): Promise<ManagementEntryResult> {
  const { accountId, communityId, isCurrentSession, selectCommunity } = request;
  const end = (status: 'denied' | 'unconfirmed' | 'retired', failure?: ManagementEntryFailureCode) => {
    recordAndroidManagementEntryFailure(failure);
    return { status };
  };

  const seen: { selection?: CommunitySelection; failure?: SelectionFailure } = {};
  let selected: boolean;
  try {
    selected = await selectCommunity(communityId, {
      onSelected: (selection) => void (seen.selection = selection),
      onFailure: (failure) => {
        seen.failure = failure;
        recordAndroidManagementEntryFailure(failure);
      },
    });
  } catch {
    return end('unconfirmed', 'confirmation-failed');
  }
  if (!isCurrentSession()) return end('retired', 'session-retired');
  const { selection, failure } = seen;
  if (failure === 'request-superseded' || failure === 'scope-unavailable') return end('retired');
  if (!selected) return end('unconfirmed');
  if (!selection) return end('unconfirmed', 'missing-confirmation');
  if (!selection.isCurrent()) return end('retired', 'request-superseded');
  const mayManage = () => androidManagementAllowed(selection.context, accountId, { communityId });
  if (!mayManage()) return end('denied', 'permission-denied');
  return {
    status: 'confirmed',
    communityId,
    isCurrent: () => isCurrentSession() && selection.isCurrent() && mayManage(),
  };
}
