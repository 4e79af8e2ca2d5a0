import { ApiError, notifySessionExpiredFromExternal } from '../../core/api';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import type { AccessContext } from '../../navigation/access';
import type {
  SelectCommunity,
  SelectionCallbacks,
  SelectionFailure,
} from '../../navigation/communitySelection';
import { fetchAccessContext, rememberCurrentCommunity } from './accessContext';

export interface CommunityAccessOwner {
  currentCommunityId: () => string | null;
  /** Whoever has gone elsewhere before a switch is answered keeps their community, with the rights of now. */
  place: () => unknown;
  /** Takes over the newest context that the server has confirmed. */
  onConfirmed: (context: AccessContext) => void;
}

export type CommunityAccessOperations = ReturnType<typeof createCommunityAccess>;

/** Reads and switches the current community. Only the newest request counts, whatever order the answers take. */
export function createCommunityAccess({ currentCommunityId, place, onConfirmed }: CommunityAccessOwner) {
  let session = { accountId: '', token: '' };
  let invalidated = false;
  const running = createLatestRequest();
  let saves: Promise<unknown> = Promise.resolve();

  async function load(
    communityId: string | null,
    strict: boolean,
    { onSelected, onFailure }: SelectionCallbacks = {},
  ): Promise<AccessContext | null> {
    const fail = (reason: SelectionFailure): null => {
      try {
        onFailure?.(reason);
      } catch {
        // Who only wants to be told can't change the outcome.
      }
      return null;
    };
    const { accountId, token } = session;
    if (invalidated || !accountId || !token) return fail('scope-unavailable');
    const signal = running.begin();
    const from = place();
    const isNewest = () => !signal.aborted;

    let context: AccessContext;
    try {
      context = await fetchAccessContext(token, communityId, { signal, suppressSessionExpiry: true });
    } catch (error) {
      if (!isNewest()) return fail('request-superseded');
      fail(reasonOf(error));
      if (error instanceof ApiError && error.status === 401) {
        notifySessionExpiredFromExternal(error.message, error.code ?? 'SESSION_EXPIRED');
      }
      throw error;
    }
    if (!isNewest()) return fail('request-superseded');
    if (strict && place() !== from) {
      load(currentCommunityId(), false).catch(() => undefined);
      return fail('request-superseded');
    }
    if (context.userId !== accountId) {
      fail('account-mismatch');
      throw new Error('登录信息发生变化，请重新进入社群');
    }
    if (strict && context.currentCommunity?.communityId !== communityId) return fail('community-mismatch');

    try {
      const save = saves.then(() => (isNewest() ? rememberCurrentCommunity(context) : undefined));
      saves = save.catch(() => undefined);
      await save;
    } catch (error) {
      fail(isNewest() ? 'cache-failed' : 'request-superseded');
      throw error;
    }
    if (!isNewest()) return fail('request-superseded');
    try {
      await onSelected?.({ context, isCurrent: isNewest });
      if (!isNewest()) return fail('request-superseded');
      onConfirmed(context);
    } catch (error) {
      fail('confirmation-failed');
      throw error;
    }
    return context;
  }

  const selectCommunity: SelectCommunity = async (communityId, callbacks) => {
    try {
      return (await load(communityId, true, callbacks)) !== null;
    } catch {
      return false;
    }
  };

  return {
    selectCommunity,

    /** The server may answer with another current community, which then counts. */
    refreshAccessContext: (communityId?: string | null) => load(communityId || currentCommunityId(), false),

    /** Another account or token ends all that was under way, and allows new requests again. */
    setSession(accountId: string, token: string): void {
      if (session.accountId === accountId && session.token === token) return;
      running.abort();
      invalidated = false;
      session = { accountId, token };
    },

    /** Refuses everything until the session changes. Resolves when what is being stored is stored. */
    async invalidateCommunityAccess(): Promise<void> {
      invalidated = true;
      running.abort();
      await saves;
    },
  };
}

function reasonOf(error: unknown): SelectionFailure {
  if (!(error instanceof ApiError)) return 'request-failed';
  if (error.status === 401) return 'request-unauthorized';
  if (error.status === 403) return 'request-forbidden';
  if (error.kind === 'timeout') return 'request-timeout';
  return error.kind === 'network' ? 'request-network' : 'request-failed';
}
