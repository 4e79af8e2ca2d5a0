import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isPicking } from '../../core/currentness/whilePicking';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { appLifecycle } from '../../platform/appLifecycle';
import type { PaidAttachmentUploads } from './createPaidAttachmentUploads';
import type { PaidAttachmentEntry } from './paidAttachmentJournal';
import { pickPrivatePostFile } from './pickPrivatePostFile';

interface PanelState {
  loaded: boolean;
  entries: PaidAttachmentEntry[];
  busy: boolean;
  error: string;
  /** The percentage of the running transfer. */
  progress: number;
}

/** What a form shows of its private files and can do with them. Without a client there are none. */
export function createPaidAttachmentPanel(client: PaidAttachmentUploads | null, isCurrent: () => boolean) {
  const { getSnapshot, subscribe, change } = createViewState<PanelState>({
    loaded: !client,
    entries: [],
    busy: false,
    error: '',
    progress: 0,
  });
  const latest = createLatestRequest();

  const show = (next: Partial<PanelState>) => isCurrent() && change(next);
  const idleClient = () => (getSnapshot().loaded && !getSnapshot().busy ? client : null);

  async function refresh(): Promise<void> {
    if (!client) return;
    try {
      show({ entries: await client.restore(), loaded: true, error: '' });
    } catch (error) {
      show({ loaded: false, error: mobileErrorMessage(error, '附件记录读取失败') });
    }
  }

  async function run(operation: (uploads: PaidAttachmentUploads, signal: AbortSignal) => Promise<unknown>) {
    const uploads = idleClient();
    if (!uploads || !isCurrent()) return;
    change({ busy: true, error: '', progress: 0 });
    try {
      await operation(uploads, latest.begin());
    } catch (error) {
      show({ error: mobileErrorMessage(error, '附件上传失败') });
    }
    show({ entries: await uploads.restore().catch(() => getSnapshot().entries), busy: false });
  }

  const select = () =>
    run(async (uploads, signal) => {
      const file = await pickPrivatePostFile();
      if (!file || !isCurrent() || signal.aborted || appLifecycle.state() === 'background') return;
      await uploads.start(file, (progress) => show({ progress }));
    });

  /** The ids for the post that is about to be written. */
  async function prepareIds(): Promise<string[]> {
    const uploads = idleClient();
    if (!uploads) throw new NonpaymentInputError('附件记录尚未准备好，请重新读取');
    return uploads.prepareIds();
  }

  async function acknowledgeIds(post: unknown, ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    if (!client || !isCurrent()) throw new NonpaymentInputError('账号已变化，请保留原发布记录');
    await client.acknowledge(post, ids);
    show({ entries: await client.restore() });
  }

  function stop(): void {
    latest.abort();
    client?.cancel();
  }

  function open(): () => void {
    if (!client) return stop;
    void refresh();
    const stopListening = appLifecycle.onState((state) => {
      if (state !== 'active' && !isPicking()) stop();
    });
    return () => {
      stopListening();
      stop();
    };
  }

  const actions = {
    client,
    refresh,
    select,
    confirm: (localId: string) => run((uploads) => uploads.confirm(localId)),
    discard: (localId: string) => run((uploads) => uploads.discardReady(localId)),
    prepareIds,
    acknowledgeIds,
    acknowledge: (post: unknown, draft: { paidAttachmentIds?: readonly string[] }) =>
      acknowledgeIds(post, draft.paidAttachmentIds ?? []),
  };
  return { getSnapshot, subscribe, open, actions };
}
