import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import { uuid } from '../../core/ids';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { fieldsOf } from '../../core/request/apiError';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { androidDataExportPorts } from './androidDataExportPorts';
import { createDataExportClient, type DataExportClient } from './createDataExportClient';
import type { DataExportTarget } from './exportTarget';
import { EXPORT_TITLES, privacyWarning, saveSentence } from './exportTexts';

export interface ExportIdentity {
  /** Without it, the first permission check says who the user is. */
  accountId?: string;
  token: string;
  target: DataExportTarget;
}

interface ExportState {
  isActive: boolean;
  /** The permission has been confirmed since the last failure and the last return to the app. */
  isAuthorised: boolean;
  checking: boolean;
  busy: boolean;
  /** The handle of the file that was saved last. */
  handle: string | null;
  message: string;
}

interface Operation {
  abort: AbortController;
  /** The save dialog or the share sheet has the member. Only then does an operation outlast the background. */
  isAway: boolean;
}

type Work = (client: DataExportClient, signal: AbortSignal) => Promise<Partial<ExportState>>;

export function createExportControl({ accountId, token, target }: ExportIdentity) {
  const scope = uuid();
  const { getSnapshot, subscribe, change } = createViewState<ExportState>({
    isActive: isInForeground(),
    isAuthorised: false,
    checking: isInForeground(),
    busy: false,
    handle: null,
    message: '',
  });
  let isOpen = false;
  let expectedUserId = accountId;
  let current: Operation | null = null;

  const isVisible = (operation: Operation) => current === operation && isInForeground();

  function begin(): Operation | null {
    if (!isOpen || !isInForeground() || current) return null;
    current = { abort: new AbortController(), isAway: false };
    return current;
  }

  function finish(operation: Operation | null): void {
    if (current !== operation) return;
    current = null;
    operation?.abort.abort();
    change({ busy: false, checking: false });
  }

  function clientFor(operation: Operation): DataExportClient {
    const expired = () => new Error('导出操作已失效');
    const client = createDataExportClient({
      token,
      target,
      scope,
      expectedUserId,
      request: apiRequest,
      ports: androidDataExportPorts,
      isCurrent: () => current === operation && (operation.isAway || isInForeground()),
      onNativeStart() {
        if (!isVisible(operation)) throw expired();
        operation.isAway = true;
      },
      async onNativeReturn() {
        if (!isVisible(operation)) throw expired();
        operation.isAway = false;
        await client.authorize(operation.abort.signal);
      },
    });
    return client;
  }

  function report(error: unknown, label: string): void {
    const { status } = fieldsOf(error);
    if (status === 401 || status === 403) {
      change({ handle: null });
      androidDataExportPorts.cancel(scope);
    }
    change({ isAuthorised: false, message: mobileErrorMessage(error, label) });
    if (status === 401) notifySessionExpiredFromExternal();
  }

  async function perform(operation: Operation, label: string, work: Work): Promise<void> {
    try {
      const outcome = await work(clientFor(operation), operation.abort.signal);
      if (isVisible(operation)) change({ ...outcome, isAuthorised: true });
    } catch (error) {
      if (isVisible(operation)) report(error, label);
    } finally {
      finish(operation);
    }
  }

  async function verify(): Promise<void> {
    const operation = begin();
    if (!operation) return;
    change({ isAuthorised: false, checking: true, message: '' });
    await perform(operation, '导出权限读取失败', async (client, signal) => {
      expectedUserId = await client.authorize(signal);
      return {};
    });
  }

  async function save(): Promise<void> {
    const operation = getSnapshot().isAuthorised && begin();
    if (!operation) return;
    const agrees = await isConfirmed(EXPORT_TITLES[target.kind], privacyWarning(target.kind), {
      text: '确认导出',
    });
    if (!agrees || !isVisible(operation)) return finish(operation);
    change({ busy: true, message: '', handle: null });
    await perform(operation, '资料导出失败', async (client, signal) => {
      const result = await client.save(signal);
      return { handle: result.status === 'saved' ? result.handle : null, message: saveSentence(result) };
    });
  }

  async function share(): Promise<void> {
    const { isAuthorised, handle } = getSnapshot();
    if (!isAuthorised || !handle) return;
    const operation = begin();
    if (!operation) return;
    change({ busy: true, message: '' });
    await perform(operation, '文件分享失败', async (client, signal) => {
      await client.share(handle, signal);
      return { message: '已打开系统分享，请在所选应用中确认发送结果。' };
    });
  }

  function followApp(): void {
    if (isInForeground()) {
      change({ isActive: true });
      void verify();
    } else {
      change({ isActive: false, isAuthorised: false });
      if (!current?.isAway) finish(current);
    }
  }

  function open(): () => void {
    isOpen = true;
    followApp();
    const stopFollowing = appLifecycle.onState(followApp);
    return () => {
      isOpen = false;
      stopFollowing();
      finish(current);
      change({ isAuthorised: false, handle: null });
      androidDataExportPorts.cancel(scope);
    };
  }

  return { getSnapshot, subscribe, open, verify, save, share };
}
