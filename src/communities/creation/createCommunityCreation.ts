import { apiRequest, isAuthenticationError, notifySessionExpiredFromExternal } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import type { RunningOperation } from '../../core/currentness/createOperations';
import { userFacingError } from '../../core/messages/userFacing';
import { fieldsOf } from '../../core/request/apiError';
import { accessContextPath, readMemberAccess } from '../../core/session/memberAccess';
import { communityCreationJournal } from './communityCreationJournal';
import {
  barsCreation,
  type CommunityCreationDraft,
  communityCreationPayload,
  type CommunityCreationRecord,
  definiteCreationRejection,
} from './creationRecord';
import type { CreationRules } from './creationRules';

export interface CreationState {
  typed: CommunityCreationDraft;
  record: CommunityCreationRecord | null;
  /** The record has been read during this stay of the screen. */
  loaded: boolean;
  busy: boolean;
  notice: string;
}

export type CommunityCreation = ReturnType<typeof createCommunityCreation>;

const ONCE = { retryCount: 0, suppressSessionExpiry: true };
const draftOf = (record: CommunityCreationRecord | null) => record?.draft ?? { name: '', description: '' };

export function hasUnsavedEdits({ loaded, record, typed }: CreationState): boolean {
  const { name, description } = draftOf(record);
  return loaded && !barsCreation(record) && (typed.name !== name || typed.description !== description);
}

/** The form for a new community: its draft, its one request, and the way into what was created. */
export function createCommunityCreation(accountId: string, token: string, rules: CreationRules) {
  const { getSnapshot, subscribe, change } = createViewState<CreationState>({
    typed: draftOf(null),
    record: null,
    loaded: false,
    busy: false,
    notice: '',
  });
  // Opened at each use, so that an account id which it refuses shows as an unreadable record.
  const journal = () => communityCreationJournal(accountId);
  const heldRevision = () => getSnapshot().record?.revision ?? null;
  let holdsLease = () => false;
  let running: AbortController | null = null;

  function stop(): void {
    running?.abort();
    running = null;
  }

  function begin(): RunningOperation {
    stop();
    const { signal } = (running = new AbortController());
    const holds = holdsLease;
    return { signal, isCurrent: () => !signal.aborted && holds() };
  }

  function end({ signal }: RunningOperation): void {
    if (running?.signal !== signal) return;
    running = null;
    change({ busy: false });
  }

  async function run<T>(work: (operation: RunningOperation) => Promise<T>): Promise<T | undefined> {
    if (running || !getSnapshot().loaded || !holdsLease()) return undefined;
    const operation = begin();
    change({ busy: true, notice: '' });
    try {
      return await work(operation);
    } finally {
      end(operation);
    }
  }

  function noticeOf(record: CommunityCreationRecord | null, created: CreationRules['created']): string {
    if (record?.operation?.receipt) return created(record.operation.receipt);
    return record?.operation?.phase === 'pending' ? rules.pending : '';
  }

  async function reload(): Promise<void> {
    const reading = begin();
    change({ loaded: false, busy: false });
    try {
      if (!reading.isCurrent()) return;
      const record = await journal().read();
      if (!reading.isCurrent()) return;
      const isUnchanged = (record?.revision ?? null) === heldRevision() && !barsCreation(record);
      const typed = rules.keepsTyping && isUnchanged ? getSnapshot().typed : draftOf(record);
      change({ record, typed, loaded: true, notice: noticeOf(record, rules.createdEarlier) });
    } catch {
      if (reading.isCurrent()) change({ notice: '暂时无法读取本机创建记录，请保留原记录后重试' });
    } finally {
      end(reading);
    }
  }

  /** A journal that refuses has to be read again before anything else is tried. */
  async function write(work: (operation: RunningOperation) => Promise<void>): Promise<void> {
    if (barsCreation(getSnapshot().record)) return;
    await run((operation) =>
      work(operation).catch((error: unknown) => {
        if (operation.isCurrent()) change({ loaded: false, notice: rules.unrecorded(error) });
      }),
    );
  }

  async function send(id: string, pending: CommunityCreationRecord, { signal, isCurrent }: RunningOperation) {
    const maySettle = () => rules.settlesWhenGone || isCurrent();
    try {
      const body = JSON.stringify(communityCreationPayload(pending.draft));
      const reply = await apiRequest('/communities', { ...ONCE, method: 'POST', body, signal }, token);
      if (!maySettle()) return;
      const record = await journal().confirm(id, reply);
      if (isCurrent()) change({ record, notice: noticeOf(record, rules.created) });
    } catch (error) {
      if (!maySettle()) return;
      const { status } = fieldsOf(error);
      const rejecting = definiteCreationRejection(status) ? journal().reject(id, status) : null;
      const record = await rejecting?.catch(() => null);
      if (!isCurrent()) return;
      change(record ? { record, notice: rules.refused(error) } : { notice: rules.pending });
      if (isAuthenticationError(error)) notifySessionExpiredFromExternal();
    }
  }

  return {
    getSnapshot,
    subscribe,
    reload,
    stop,

    /** Begins a stay of the screen with a reading of the record, and answers what ends it. */
    open(isCurrent: () => boolean): () => void {
      holdsLease = isCurrent;
      void reload();
      return stop;
    },

    type: (texts: Partial<CommunityCreationDraft>) => change({ typed: { ...getSnapshot().typed, ...texts } }),
    discard: () => change({ typed: draftOf(getSnapshot().record) }),

    saveDraft: () =>
      write(async ({ isCurrent }) => {
        const record = await journal().save(getSnapshot().typed, heldRevision(), isCurrent);
        if (isCurrent()) change({ record, notice: '本机草稿已保存' });
      }),

    submit: () =>
      write(async (operation) => {
        const id = rules.newOperationId();
        const record = await journal().begin(getSnapshot().typed, id, heldRevision(), operation.isCurrent);
        if (operation.isCurrent()) {
          change({ record });
          await send(id, record, operation);
        } else {
          await journal().notSent(id);
        }
      }),

    /**
     * Makes the community the current one. A yes holds even though the screen is gone by then: the switch
     * itself has the shell build every screen anew.
     */
    async activate(id: string, onActivate: (communityId: string) => Promise<boolean>): Promise<boolean> {
      if (getSnapshot().record?.operation?.phase === 'pending') return false;
      const isEntered = await run(async ({ signal, isCurrent }) => {
        try {
          const reply = await apiRequest(
            accessContextPath(id),
            { ...ONCE, cache: 'no-store', signal },
            token,
          );
          if (!isCurrent()) return false;
          const { userId, communityId } = readMemberAccess(reply);
          if (userId !== accountId || communityId !== id) {
            throw new Error('当前账号暂时无法进入该社群，请稍后重试。创建记录已保留。');
          }
          if (await onActivate(id)) return true;
          throw new Error('当前社群状态尚未刷新，请稍后重试进入；不会重新创建');
        } catch (error) {
          if (!isCurrent()) return false;
          change({ notice: userFacingError(error, '暂时无法进入社群，请稍后重试。创建记录已保留。') });
          if (isAuthenticationError(error)) notifySessionExpiredFromExternal();
          return false;
        }
      });
      return isEntered === true;
    },
  };
}
