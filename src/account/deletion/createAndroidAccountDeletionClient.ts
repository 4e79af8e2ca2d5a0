import type { RegistrationDeletionState } from '../../activities/retention/retentionRecords';
import { createViewState } from '../../core/createViewState';
import { recordOf } from '../../core/json';
import type { ApiRequest } from '../../core/request/apiClient';
import { scopedRequest } from '../../core/request/scopedRequest';
import type { User } from '../../navigation/user';
import { createDeletionAttempt, type DeletionRetention, resultUnknown } from './deletionAttempt';
import { failureMessage, interruptionMessage, receiptMessage } from './deletionMessages';
import { type AccountDeletionReceipt, readAndroidAccountDeletionReceipt } from './deletionReceipt';

export interface AccountDeletionState {
  phase: 'loading' | 'ready' | 'confirming' | 'submitting' | 'unknown' | AccountDeletionReceipt['status'];
  receipt: AccountDeletionReceipt | null;
  message: string;
}

/** The member's last word. Nothing else starts until one of the two was called. */
export interface AccountDeletionConfirmation {
  cancel: () => void;
  confirm: () => Promise<void>;
}

export interface AccountDeletionOptions {
  token: string;
  user: Pick<User, 'id' | 'publicId'>;
  /** False once the account or the session is another. */
  current: () => boolean;
  request: ApiRequest;
  retention?: DeletionRetention;
}

export const CONFIRMATION_WORD = 'DELETE';
const PATH = '/me/account-deletion';
const identityChanged = () => new Error('ACCOUNT_DELETION_IDENTITY_CHANGED');

/**
 * Asks for the deletion of an account, once. When an attempt is known and the server shows no request, the
 * outcome is unknown: that is never a chance to ask again.
 */
export function createAndroidAccountDeletionClient(options: AccountDeletionOptions) {
  const { token, user, current, request, retention } = options;
  if (retention && retention.owner.accountId !== user.id) throw identityChanged();
  const attempt = retention && createDeletionAttempt(retention);
  const view = createViewState<AccountDeletionState>({ phase: 'loading', receipt: null, message: '' });
  let active = true;
  let disposed = false;
  let attempted = false;
  let running: AbortController | null = null;

  const isClientCurrent = () => !disposed && active && token !== '' && current();
  const show = (phase: AccountDeletionState['phase']) => view.change({ phase, receipt: null, message: '' });

  function snapshot(): AccountDeletionState {
    const state = view.getSnapshot();
    return { ...state, receipt: state.receipt && { ...state.receipt } };
  }

  function stop(): void {
    running?.abort();
    running = null;
  }

  type Operation = ReturnType<typeof begin>;

  function begin() {
    const own = (running = new AbortController());
    const isCurrent = () => running === own && isClientCurrent();
    function check(): void {
      if (!isCurrent()) throw identityChanged();
    }
    const fixed = { retryCount: 0, suppressSessionExpiry: true, signal: own.signal };
    return {
      isCurrent,
      check,
      send: scopedRequest({ request, token, check }, fixed),
      fail(error: unknown, { submitting }: { submitting: boolean }): void {
        if (isCurrent()) view.change({ phase: 'unknown', message: failureMessage(error, submitting) });
      },
      release(): void {
        if (running === own) running = null;
      },
    };
  }

  async function checkIdentity({ send }: Operation): Promise<void> {
    const { id, publicId } = recordOf(await send('/auth/me'));
    if (id !== user.id || publicId !== user.publicId) throw identityChanged();
  }

  async function accept(
    receipt: AccountDeletionReceipt,
    local: RegistrationDeletionState | undefined,
    { check }: Operation,
  ): Promise<void> {
    const known = [view.getSnapshot().receipt?.requestId, local?.requestId];
    if (known.some((id) => id && id !== receipt.requestId))
      throw new Error('ACCOUNT_DELETION_REQUEST_CHANGED');
    const dataWaits = local && (await attempt?.settle(receipt, local, check));
    check();
    view.change({ phase: receipt.status, receipt, message: receiptMessage(receipt, dataWaits === true) });
  }

  /** Shows the request that the server has, or answers true when there is room for one. */
  async function mayAsk(operation: Operation): Promise<boolean> {
    const local = await attempt?.read();
    operation.check();
    if (local && local.phase !== 'absent') {
      attempted = true;
      await checkIdentity(operation);
    }
    const receipt = readAndroidAccountDeletionReceipt(await operation.send(PATH));
    if (receipt) {
      await accept(receipt, local, operation);
      return false;
    }
    if (attempted || view.getSnapshot().receipt) throw resultUnknown();
    await checkIdentity(operation);
    return true;
  }

  async function submit(operation: Operation): Promise<void> {
    attempted = true;
    show('submitting');
    try {
      const reserved = await attempt?.reserve(operation.check);
      const reply = await operation.send(PATH, {
        method: 'POST',
        headers: { 'x-ztv-client-platform': 'android' },
        body: JSON.stringify({ confirmation: CONFIRMATION_WORD }),
      });
      const receipt = readAndroidAccountDeletionReceipt(reply);
      if (!receipt) throw new Error('ACCOUNT_DELETION_RECEIPT_MISSING');
      await accept(receipt, reserved, operation);
    } catch (error) {
      operation.fail(error, { submitting: true });
    } finally {
      operation.release();
    }
  }

  function confirmationOf(operation: Operation): AccountDeletionConfirmation {
    const isOpen = () => operation.isCurrent() && view.getSnapshot().phase === 'confirming';
    return {
      cancel() {
        if (!isOpen()) return;
        stop();
        show('ready');
      },
      async confirm() {
        if (isOpen()) await submit(operation);
      },
    };
  }

  async function inspect(then: 'ready' | 'confirming'): Promise<AccountDeletionConfirmation | null> {
    if (running || !isClientCurrent()) return null;
    const operation = begin();
    view.change({ phase: 'loading', message: '' });
    try {
      if ((await mayAsk(operation)) && operation.isCurrent()) {
        show(then);
        if (then === 'confirming') return confirmationOf(operation);
      }
    } catch (error) {
      operation.fail(error, { submitting: false });
    }
    operation.release();
    return null;
  }

  return {
    snapshot,
    subscribe: (listener: (state: AccountDeletionState) => void) =>
      view.subscribe(() => listener(snapshot())),
    refresh: () => inspect('ready'),

    async prepare(typed: string): Promise<AccountDeletionConfirmation | null> {
      const isOffered = view.getSnapshot().phase === 'ready' && !attempted;
      return isOffered && typed === CONFIRMATION_WORD ? inspect('confirming') : null;
    },

    setActive(inForeground: boolean): void {
      active = inForeground;
      if (active || !running) return;
      stop();
      view.change({ phase: 'unknown', message: interruptionMessage(attempted) });
    },

    dispose(): void {
      disposed = true;
      stop();
    },
  };
}
