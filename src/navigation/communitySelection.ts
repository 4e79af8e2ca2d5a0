import type { AccessContext } from './access';

/** Why a community didn't become the current one. */
export const selectionFailures = [
  'scope-unavailable',
  'request-superseded',
  'account-mismatch',
  'community-mismatch',
  'request-unauthorized',
  'request-forbidden',
  'request-network',
  'request-timeout',
  'request-failed',
  'cache-failed',
  'confirmation-failed',
] as const;

export type SelectionFailure = (typeof selectionFailures)[number];

export interface CommunitySelection {
  context: AccessContext;
  /** False as soon as a newer selection, another session or another community has taken its place. */
  isCurrent: () => boolean;
}

export interface SelectionCallbacks {
  /** Waited for, before the shell takes the context over. */
  onSelected?: (selection: CommunitySelection) => unknown;
  onFailure?: (reason: SelectionFailure) => void;
}

/** Makes a community the current one; true when it is. */
export type SelectCommunity = (communityId: string, callbacks?: SelectionCallbacks) => Promise<boolean>;
