import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { whilePicking } from '../../../core/currentness/whilePicking';
import { isConfirmed } from '../../../core/isConfirmed';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { ManagedCourse } from '../../authoring/managedCourse';
import type { BindingLease } from '../../authoring/screen/bindingLease';
import { createItemUploads } from '../transfer/createItemUploads';
import type { VideoBatchRecord } from './batchRecord';
import {
  appendVideoBatchFiles,
  assignVideoBatchTarget,
  isOpenTarget,
  pickVideoBatchFiles,
  selectedVideoBatchFiles,
  type VideoBatchRow,
} from './batchSelection';
import { createExpoVideoBatchRegistration } from './createExpoVideoBatchRegistration';

export interface BatchFormState {
  rows: readonly VideoBatchRow[];
  /** The row whose lesson is being chosen. */
  choosing: number | null;
  /** While there is one, its files show in place of the rows. */
  record: VideoBatchRecord | null;
  message: string;
  /** The key of a batch that was put aside for another. It stays stored until that one is prepared. */
  putAside: string | null;
  /** The stored record can't be read, so nothing may be registered. */
  blocked: boolean;
  busy: boolean;
}

export interface BatchFormHost {
  lease: BindingLease;
  baseline: ManagedCourse;
  onClose: () => void;
}

/** Choosing videos, giving each a lesson, and registering them. It does one thing at a time. */
export function createBatchForm(lease: BindingLease, host: () => BatchFormHost) {
  const { getSnapshot, subscribe, change } = createViewState<BatchFormState>({
    rows: [],
    choosing: null,
    record: null,
    message: '',
    putAside: null,
    blocked: false,
    busy: true,
  });
  const request = createLatestRequest();
  let isShown = false;
  const isCurrent = () => isShown && lease.isCurrent();
  const isIdle = () => isCurrent() && !getSnapshot().busy;
  const client = createExpoVideoBatchRegistration(lease.context, isCurrent, true);
  const uploads = createItemUploads(lease.context, { isCurrent, isIdle, onBusy: (busy) => change({ busy }) });

  function show(next: Partial<BatchFormState>): void {
    if (isCurrent()) change(next);
  }

  async function restore(): Promise<void> {
    try {
      const record = await client.restore();
      show({ record });
      if (record && record.phase !== 'prepared') lease.markSubmitted();
    } catch {
      show({ blocked: true, message: '原批次记录无法读取，已保留；请先核对，不要重新登记。' });
    }
    show({ busy: false });
  }

  /** After a failure, the stored record tells how far it got. */
  async function showFailure(): Promise<void> {
    show({ message: '暂未完成核对，原请求会保留。请检查文件和课时后重试。' });
    try {
      const stored = await client.restore();
      // The batch that was put aside would displace the selection for the next one.
      if (!stored || stored.body.idempotencyKey !== getSnapshot().putAside) show({ record: stored });
    } catch {
      show({ blocked: true, message: '原批次记录无法确认，请保留记录并联系管理员。' });
    }
  }

  async function run(action: (state: BatchFormState, signal: AbortSignal) => Promise<void>): Promise<void> {
    if (!isIdle() || getSnapshot().blocked) return;
    change({ busy: true, message: '' });
    await action(getSnapshot(), request.begin()).catch(showFailure);
    change({ busy: false });
  }

  function close(): void {
    if (!isCurrent()) return;
    isShown = false;
    host().onClose();
    void lease.finish();
  }

  /** With a record shown, this is a new attempt with its files. */
  const prepare = () =>
    run(async ({ rows, record: earlier, putAside }, signal) => {
      const { baseline } = host();
      const files = earlier?.body.files ?? selectedVideoBatchFiles(rows, baseline);
      if (!files.every(({ lessonId }) => isOpenTarget(baseline, lessonId))) {
        throw new NonpaymentInputError('目标已不符合要求');
      }
      const isAnother = earlier !== null || putAside !== null;
      const record = await client.prepare(files, signal, isAnother, (next) =>
        client.rememberFiles(next, rows, earlier),
      );
      show({ record });
    });

  function editSelection(edit: (state: BatchFormState) => Partial<BatchFormState>): void {
    const state = getSnapshot();
    if (isIdle() && !state.blocked && !state.record) change(edit(state));
  }

  /** A yes counts only for what was on the screen when the question was asked. */
  async function confirms(...question: Parameters<typeof isConfirmed>): Promise<boolean> {
    const asked = getSnapshot();
    const isYes = await isConfirmed(...question);
    const { rows, record } = getSnapshot();
    return isYes && isIdle() && rows === asked.rows && record === asked.record;
  }

  return {
    getSnapshot,
    subscribe,
    uploadOf: uploads.of,
    prepare,

    open() {
      isShown = true;
      const stopUploads = uploads.open();
      void restore();
      return () => {
        isShown = false;
        request.abort();
        stopUploads();
      };
    },

    addFiles: () =>
      run(async ({ rows }) => {
        const picked = await whilePicking(pickVideoBatchFiles);
        if (picked.length > 0) show({ rows: appendVideoBatchFiles(rows, picked) });
      }),
    remove: (removed: VideoBatchRow) =>
      editSelection(({ rows }) => ({ rows: rows.filter((row) => row !== removed) })),
    chooseFor: (choosing: number) => editSelection(() => ({ choosing })),
    assign: (lessonId: string) =>
      editSelection(({ rows, choosing }) => {
        if (choosing === null) return {};
        try {
          return { rows: assignVideoBatchTarget(rows, choosing, lessonId, host().baseline), choosing: null };
        } catch {
          return { message: '该课时无法分配，请选择其他未发布视频课时。' };
        }
      }),

    register: () =>
      run(async ({ record: shown }, signal) => {
        // Without its fingerprints, no file of the batch could ever be sent.
        if (shown?.phase === 'prepared') await client.fileFingerprints(shown);
        lease.markSubmitted();
        const record = await client.submitOriginal(signal);
        show({ record });
        if (record.phase === 'registered') close();
      }),

    async tryAnew(): Promise<void> {
      const consequence = '将保留原请求并使用新的批次标识；不会修改原请求的文件顺序。';
      if (await confirms('重新核对此批次？', consequence, { text: '确认重新核对' })) await prepare();
    },

    beginAnother(): void {
      const { record } = getSnapshot();
      if (isIdle() && record) change({ rows: [], record: null, putAside: record.body.idempotencyKey });
    },

    async back(): Promise<void> {
      const { choosing, rows, record } = getSnapshot();
      if (!isIdle()) return;
      if (choosing !== null) return change({ choosing: null });
      if (rows.length === 0 || record) return close();
      const loss = '本次文件分配尚未登记，返回后将清空选择。';
      if (await confirms('返回课程编辑？', loss, { text: '放弃选择并返回' }, '继续分配')) close();
    },
  };
}

export type BatchForm = Omit<ReturnType<typeof createBatchForm>, 'getSnapshot' | 'subscribe' | 'open'>;
