import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { createCommunityJoinJournal } from './communityJoinJournal';
import { createCommunityMembershipClient } from './createCommunityMembershipClient';
import type { JoinJournalRecord } from './joinJournalRecord';
import { keyedCommunityJoinStorageKey } from './keyed/keyedCommunityJoin';

export interface MembershipScope {
  accountId: string;
  token: string;
  communityId: string;
  isCurrent: () => boolean;
}

/** What this phone has kept of earlier requests to join. */
export interface JoinRecords {
  latest: JoinJournalRecord | null;
  /** A request of the kind that carries a key. */
  hasKeyed: boolean;
}

export type CommunityMembership = ReturnType<typeof openCommunityMembership>;

/** A member's way into one community and out of it, on this phone. Throws on identifiers that it can't keep. */
export function openCommunityMembership({ accountId, token, communityId, isCurrent }: MembershipScope) {
  const owner = { accountId, communityId, apiUrl: API_URL };
  const storage = securePaymentStorage;
  const keyedKey = keyedCommunityJoinStorageKey(owner);
  const journal = createCommunityJoinJournal({
    ...owner,
    storage,
    isCurrent,
    newId: createAndroidSecureUuid,
  });
  const onSessionExpired = () =>
    notifySessionExpiredFromExternal('登录已失效，请重新登录', 'COMMUNITY_MEMBERSHIP_SESSION_EXPIRED');
  const client = createCommunityMembershipClient(
    { accountId, token, request: apiRequest, isCurrent, onSessionExpired },
    communityId,
    journal,
  );
  const hasKeyed = async () => (await storage.read(keyedKey)) !== null;

  return {
    application: client.application,
    join: client.join,
    leave: client.leave,
    hasKeyed,
    async records(): Promise<JoinRecords> {
      const [latest, keyed] = await Promise.all([journal.read(), hasKeyed()]);
      return { latest, hasKeyed: keyed };
    },
  };
}
