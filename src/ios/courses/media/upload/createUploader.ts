/*
 * Keeps the upload state of one slot and admits one operation at a time. `open` sets the test for
 * being current and starts `load`, and until a load has succeeded `run` refuses to begin. `run`
 * gives the operation an `UploadRun`, whose methods write to the store and the view state, and
 * turns a failure into a status and a sentence. Operations end through `release`, which aborts
 * their signal and tells the host. The stored record outlives them until `settle` removes it.
 */
import { createViewState } from '../../../../core/createViewState';
import { createLatestRequest } from '../../../../core/currentness/createLatestRequest';
import { ensure } from '../../../../core/ensure';
import { readFailure } from '../../../failureSentences';
import { CourseAssetNotReadyError, CourseFileSelectionError } from '../../../uploads/uploadErrors';
import { courseAuthorDraftStorage } from '../../editor/drafts/courseAuthorDraftStorage';
import { queryIdentity } from './assetRoad';
import { canSendAgain, choose, confirmedCoverFile, query } from './courseUploadTask';
import {
  type IOSCourseUploadRecord,
  isSettledBy,
  uploadRecordStore,
  type UploadSlot,
  UploadTaskExistsError,
} from './uploadRecord';
import type { UploaderState, UploadRun } from './uploadRun';

/** The editor, as it is at the moment of asking. */
export interface UploadHost {
  /**
   * While true, no operation starts. One that is already under way goes on.
   */
  disabled: boolean;
  /** The slot's reference in the editor's form. */
  contentUrl: string | null;
  /** The editor takes the finished file into its form. */
  onReady: (readyUrl: string) => Promise<void>;
  /**
   * Hears true when an operation starts and false when it is released.
   */
  onBusy: (busy: boolean) => void;
}

/**
 * `interrupt` applies just these fields: the record stays in the state, but `loaded: false` blocks
 * `run` until the next load.
 */
const UNLOADED = { loaded: false, status: 'unknown', pickedCover: null } as const;
const BLANK = { ...UNLOADED, record: null, progress: 0, preselected: null };

/**
 * A not-ready asset is a definite answer and shows as failed or processing. Everything else stays
 * 'unknown', and the general sentence depends on whether a task exists, because the server may
 * then already hold something.
 */
function failureOf(error: unknown, hasTask: boolean): Pick<UploaderState, 'status' | 'message'> {
  if (error instanceof CourseAssetNotReadyError) {
    return { status: error.failed ? 'failed' : 'processing', message: error.message };
  }
  const general = hasTask
    ? '上传或处理尚未确认，请保留原任务后查询；没有自动重传或改用公开媒体地址'
    : readFailure('尚未开始上传，请稍后重试')(error);
  return { status: 'unknown', message: error instanceof CourseFileSelectionError ? error.message : general };
}

/** The upload task of one slot, with one operation at a time. */
export function createUploader(slot: UploadSlot, host: () => UploadHost) {
  const { context, kind } = slot;
  const store = uploadRecordStore(slot);
  const { getSnapshot, subscribe, change } = createViewState<UploaderState>({
    ...BLANK,
    busy: false,
    message: '',
  });
  const loading = createLatestRequest();
  let running: AbortController | null = null;
  let isHere = () => false;

  // `running` is cleared before the abort and the callbacks, so a listener that calls back into
  // here finds nothing left to release.
  function release(): void {
    const ended = running;
    if (!ended) return;
    running = null;
    ended.abort();
    change({ busy: false });
    host().onBusy(false);
  }

  async function load(): Promise<void> {
    if (!isHere()) return;
    release();
    // State changes of this load go through `show`, which drops them once the signal is aborted.
    const signal = loading.begin();
    const show = (next: Partial<UploaderState>) => !signal.aborted && change(next);
    show(BLANK);
    try {
      const record = await store.read();
      if (record) show({ record, message: '存在原上传任务，请先查询；不会重复创建或自动重传文件' });
      else if (kind === 'cover' && !host().contentUrl) {
        // A draft that can't be read costs only the offer. The load still completes, and the
        // author can pick a cover by hand.
        await confirmedCoverFile(slot).then(
          (preselected) => show({ preselected }),
          () => show({ message: '原预选封面无法读取，可在当前课程重新选择图片；未自动上传。' }),
        );
      }
      show({ loaded: true });
    } catch {
      // `loaded` stays false here. Starting a task without knowing the stored one could create a
      // second asset for the slot.
      show({ message: '无法读取上传记录，已停止创建新任务，请稍后重试' });
    }
  }

  function beginRun(signal: AbortSignal, isCurrent: () => boolean): UploadRun {
    function check(): void {
      ensure(isCurrent(), '上传操作已失效');
    }
    function show(next: Partial<UploaderState>): void {
      check();
      change(next);
    }
    // The store runs `check` inside its queue, so an operation that ended while waiting for its
    // turn writes nothing. The last `check` comes after the state has caught up with the store:
    // the caller stops, but the written record isn't lost from view.
    async function remember(next: IOSCourseUploadRecord, creating = false) {
      const record = await store.write(next, check, creating);
      // Nothing more is sent once the operation has ended, so its new task goes again.
      if (creating && !isCurrent()) await store.remove(record);
      // What an aborted operation has stored is held too, or a query would ask about an older record.
      else if (isHere() && getSnapshot().loaded) change({ record });
      check();
      return record;
    }
    // The URL is stored before the editor hears of it, so if `onReady` fails, a later query can
    // arrive here again with the same URL. The preselected cover leaves the draft only after the
    // form has taken the file.
    async function accept(record: IOSCourseUploadRecord, readyUrl: string): Promise<void> {
      await remember({ ...record, readyUrl });
      show({ status: 'ready' });
      await host().onReady(readyUrl);
      check();
      const { preselected } = getSnapshot();
      if (preselected) {
        const draft = courseAuthorDraftStorage(context.accountId, context.communityId);
        await draft.clearCoverFile(context.courseId, preselected.fingerprint);
      }
      show({ preselected: null, message: '处理已完成，请保存课程以确认课件关联；不会自动发布或收款' });
    }
    // Late progress is dropped quietly, where `show` would throw.
    const onProgress = (progress: number) => isCurrent() && change({ progress });
    return { ...slot, signal, check, show, onProgress, remember, accept };
  }

  async function run(operation: (run: UploadRun, state: UploaderState) => Promise<void> | null | false) {
    // A call that doesn't fit is ignored, not queued. `running` is set before the first await, so
    // two quick taps start one operation.
    if (!isHere() || !getSnapshot().loaded || running || host().disabled) return;
    const own = (running = new AbortController());
    const isCurrent = () => !own.signal.aborted && isHere();
    change({ busy: true, message: '', status: 'preparing' });
    host().onBusy(true);
    try {
      await operation(beginRun(own.signal, isCurrent), getSnapshot());
    } catch (error) {
      // Whoever ended the operation has already set the state, and its late error must not cover
      // that.
      if (!isCurrent()) return;
      change(failureOf(error, getSnapshot().record !== null));
      // The store holds a task from another uploader. Loading again releases this operation and
      // shows that record in place of the error.
      if (error instanceof UploadTaskExistsError) await load();
    } finally {
      // This operation may have been released already and followed by a new one, which must not be
      // ended here.
      if (running === own) release();
    }
  }

  function interrupt(): void {
    loading.abort();
    release();
    change(UNLOADED);
  }

  return {
    getSnapshot,
    subscribe,
    interrupt,
    /** Begins a stay in front of the author, and answers what ends it. */
    open(isCurrent: () => boolean): () => void {
      isHere = isCurrent;
      void load();
      return interrupt;
    },
    reload: load,
    // A new task needs an empty slot and a second sending needs a record, so neither can lay
    // another task over a stored one.
    choose: () => run((one, { record }) => !record && choose(one, null)),
    chooseAgain: () => run((one, { record }) => record && canSendAgain(record) && choose(one, record)),
    choosePreselected: () =>
      run(
        (one, { record, preselected: cover }) =>
          !record && cover && choose(one, null, { cover, isWanted: () => !host().contentUrl }),
      ),
    query: () => run((one, { record }) => record && query(one, record)),
    queryIdentity: () => run((one, { record }) => record && queryIdentity(one, record)),
    abort(): void {
      if (!running || !isHere()) return;
      // Released first, the operation can no longer change the state, so the message below stays.
      release();
      change({ status: 'unknown', message: '本次上传已中止，请查询原任务；已上传的文件没有删除' });
    },
    /**
     * Forgets the task once the saved course holds its file, or the author has taken that out of the form again. A
     * removal that fails is tried at the next load.
     */
    async settle(savedUrl: string | null, discardedUrl: string | null = null): Promise<void> {
      const { loaded, record } = getSnapshot();
      if (!loaded || !record) return;
      // With a ready URL 'a', a saved 'a' settles the task as saved. A saved 'b' with a discarded
      // 'a' settles it too, but also clears the picked cover. If neither is 'a', the record stays.
      const isSaved = isSettledBy(record, savedUrl);
      if (!isSaved && !isSettledBy(record, discardedUrl)) return;
      const isGone = await store.remove(record).catch(() => false);
      // The state may have taken another record while the removal waited, and that one must not be
      // wiped.
      if (!isGone || getSnapshot().record !== record) return;
      change({
        record: null,
        ...(isSaved ? { message: '课件关联已保存' } : { pickedCover: null, message: '' }),
      });
    },
  };
}
