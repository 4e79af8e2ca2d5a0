/*
 * Guides one account through its deletion. Opening reads the server's receipt and the device's
 * marker; only when neither exists and the member says yes does a POST go out. Receipts from the
 * status and from the POST take the same path, which binds them to the marker before showing them.
 * One operation runs at a time, and closing aborts it, after which nothing it finds is shown.
 * Inspecting does nothing until the controller is open.
 */
import { resultUnknown } from '../../../account/deletion/deletionAttempt';
import type { AccountDeletionScreenProps, DeletionView } from '../../../account/deletion/DeletionPage';
import { API_URL, apiRequest } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { recordOf } from '../../../core/json';
import { scopedRequest, type Send } from '../../../core/request/scopedRequest';
import { resumeFreeActivityAccountCleanup } from '../../activities/retention/freeActivityCleanup';
import {
  beginFreeActivityAccountDeletion,
  bindFreeActivityDeletionReceipt,
  freeActivityDeletionBinding,
} from '../../activities/retention/freeActivityDeletion';
import { type DeletionReceipt, deletionReceipt } from './deletionReceipt';

const PATH = '/me/account-deletion';
/**
 * A receipt's status picks its sentence here by name, so each status needs an entry.
 */
const MESSAGES = {
  completed: '账号已注销，请退出当前账号。',
  processing: '注销申请正在处理，不代表数据已全部删除。请勿重复提交。',
  failed: '账号注销尚未完成，请联系平台核对处理结果，不要重复提交。',
  cleaning: '账号已注销。本机报名资料清理仍在核对，退出当前账号后会继续清理。',
  unread: '无法确认账号身份或注销状态。登录失效不代表注销成功，请重新登录或联系平台核验。',
  unconfirmed:
    '注销未确认完成。移动端限制、身份校验或网络异常都可能导致请求未完成；请查询状态或联系平台。不会自动重发申请。',
};

interface Operation {
  send: Send;
  isCurrent: () => boolean;
  show: (next: Partial<DeletionView>) => void;
}

/** Asks for an account's deletion at most once: the attempt is written down before its request leaves. */
export function createIOSAccountDeletion({
  token,
  user,
}: Pick<AccountDeletionScreenProps, 'token' | 'user'>) {
  const view = createViewState<DeletionView>({ phase: 'loading', message: '', receipt: null });
  const owner = { api: API_URL, accountId: user.id };
  let running: AbortController | null = null;
  let isOpen = false;
  // Remembers an attempt in memory, even if writing the marker failed. It is never reset.
  let hasAttempted = false;

  function beginOperation({ signal }: AbortController): Operation {
    const isCurrent = () => !signal.aborted;
    function check(): void {
      if (!isCurrent()) throw resultUnknown();
    }
    // No retries, because a repeated POST could ask twice. A refused session stays a failure of
    // this operation, as a 401 here proves nothing about the deletion.
    const fixed = { signal, retryCount: 0, suppressSessionExpiry: true };
    const send = scopedRequest({ request: apiRequest, token, check }, fixed);
    return { send, isCurrent, show: (next) => isCurrent() && view.change(next) };
  }

  async function checkIdentity({ send }: Operation): Promise<void> {
    const { id, publicId } = recordOf(await send('/auth/me'));
    if (id !== user.id || publicId !== user.publicId) throw new Error('ACCOUNT_DELETION_IDENTITY_CHANGED');
  }

  // Binding comes first: if it throws, the receipt isn't shown and the inspection ends as unknown.
  // A completed deletion goes on to the local cleanup, and its sentence is then replaced by the
  // one about cleaning.
  async function acceptReceipt(receipt: DeletionReceipt, { isCurrent, show }: Operation): Promise<void> {
    await bindFreeActivityDeletionReceipt(owner, receipt, user.id, isCurrent);
    show({ receipt, phase: receipt.status, message: MESSAGES[receipt.status] });
    if (receipt.status !== 'completed' || !isCurrent()) return;
    await resumeFreeActivityAccountCleanup(owner, () => ({ kind: 'account', accountId: user.id }));
    show({ message: MESSAGES.cleaning });
  }

  /** Shows the server's request. True when there is none, and one may be made. */
  async function readStatus(operation: Operation): Promise<boolean> {
    const receipt = deletionReceipt(await operation.send(PATH));
    const marker = await freeActivityDeletionBinding(owner);
    if (!receipt) {
      // No receipt despite an earlier attempt leaves the outcome open, so this throws instead of
      // offering a new request.
      if (hasAttempted || marker) throw resultUnknown();
      await checkIdentity(operation);
      return true;
    }
    // Covers a missing marker and one not yet bound to this request, as when the app stopped
    // before the reply. The identity is checked before anything is written. Whether the marker is
    // new doesn't matter here, as nothing will be sent.
    if (marker?.requestId !== receipt.requestId) {
      await checkIdentity(operation);
      await beginFreeActivityAccountDeletion(owner, user.id, operation.isCurrent);
    }
    await acceptReceipt(receipt, operation);
    return false;
  }

  async function submit(operation: Operation): Promise<void> {
    // Set before the first wait, so every later failure in this method already counts as an
    // attempt.
    hasAttempted = true;
    operation.show({ phase: 'submitting' });
    // The marker has to be stored before the POST, or a crash in between would leave no trace of
    // it. If one existed already, nothing is sent.
    const isFirst = await beginFreeActivityAccountDeletion(owner, user.id, operation.isCurrent);
    if (!isFirst) throw new Error('ACCOUNT_DELETION_ALREADY_REQUESTED');
    const reply = await operation.send(PATH, {
      method: 'POST',
      headers: { 'x-ztv-client-platform': 'ios' },
      body: JSON.stringify({ confirmation: 'DELETE' }),
    });
    const receipt = deletionReceipt(reply);
    // For the status, an empty reply means no request. As the answer to a POST it is a failure,
    // and the attempt still counts.
    if (!receipt) throw new Error('ACCOUNT_DELETION_RECEIPT_MISSING');
    await acceptReceipt(receipt, operation);
  }

  /** Reads the status. With `confirm`, a member who may ask for the deletion is asked, and a yes sends it. */
  async function inspect(confirm?: () => Promise<boolean>): Promise<void> {
    // A call during a running inspection is dropped, not queued. The lock is held while the dialog
    // is open too.
    if (running || !isOpen) return;
    running = new AbortController();
    const operation = beginOperation(running);
    const { isCurrent, show } = operation;
    let failure = MESSAGES.unread;
    show({ phase: 'loading', message: '' });
    try {
      if (!(await readStatus(operation)) || !isCurrent()) return;
      show({ receipt: null, phase: confirm ? 'confirming' : 'ready' });
      if (!confirm) return;
      // The dialog can outlive the screen, so a yes counts only if the operation is still current.
      if (!(await confirm()) || !isCurrent()) return show({ phase: 'ready' });
      // From here on a request may have left, so a failure can no longer be told as a mere reading
      // problem.
      failure = MESSAGES.unconfirmed;
      await submit(operation);
    } catch {
      show({ phase: 'unknown', message: failure });
    } finally {
      // After a close, `running` may already belong to a reopened screen's operation, and an
      // aborted one must not clear it.
      if (isCurrent()) running = null;
    }
  }

  // Starts the first inspection at once and returns the function that closes the controller.
  function open() {
    isOpen = true;
    void inspect();
    return () => {
      isOpen = false;
      running?.abort();
      running = null;
    };
  }

  return { getSnapshot: view.getSnapshot, subscribe: view.subscribe, open, inspect };
}
