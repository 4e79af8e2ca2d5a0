/*
 * Holds what an author prepares for one course version and the actions that change it. Actions
 * come from during, which binds them to one stay, and they act only while that stay lasts and no
 * section holds a grant. Longer work goes through run, which merges its result into the state if
 * it's still current, while small edits go through edit and are dropped when something is busy. A
 * stored record is read on opening, and its revision accompanies the next save.
 */
import { createViewState } from '../../../core/createViewState';
import { createOperations, type RunningOperation } from '../../../core/currentness/createOperations';
import { ensure } from '../../../core/ensure';
import { readFailure } from '../../failureSentences';
import { pickCourseFiles } from '../../uploads/inspectCourseFile';
import type { CourseWriteContext } from '../../uploads/verifyCourseWrite';
import type { BeginOperation } from '../videos/useVideoSection';
import type { LibraryAsset, VideoLibraryPage } from './libraryAsset';
import {
  type MediaPreparationRecord,
  mediaPreparationStorage,
  type PreparedCourse,
} from './mediaPreparationStorage';
import { loadLibrary, verifyPreparation } from './preparationReads';
import { type PreparedVideoFile, prepareVideoFiles } from './preparedVideoFiles';

export interface PreparationState {
  mode: 'files' | 'library';
  /**
   * The order of this list is the order of the batch.
   */
  files: PreparedVideoFile[];
  chapterId: string;
  selectedAsset: LibraryAsset | null;
  page: VideoLibraryPage | null;
  /**
   * The record as last read or saved here; null if none was found.
   */
  record: MediaPreparationRecord | null;
  /** The stored record has been read in this stay. */
  ready: boolean;
  /** A section inside the panel is at work. */
  granted: boolean;
}

export type PreparationActions = ReturnType<ReturnType<typeof createMediaPreparation>['during']>;

/**
 * The state changes an operation asks for, together with the sentence to show. An empty object
 * changes nothing.
 */
type Outcome = Partial<PreparationState> & { message?: string };

/** What an author prepares for one version of a course. Nothing here uploads, binds or publishes. */
export function createMediaPreparation(context: Required<CourseWriteContext>, course: PreparedCourse) {
  const storage = mediaPreparationStorage(context, course);
  const operations = createOperations(readFailure('操作未完成，原选择和草稿仍保留'));
  // A course without chapters gives an empty chapterId, with which the panel keeps saving
  // disabled.
  const { getSnapshot, subscribe, change } = createViewState<PreparationState>({
    mode: 'files',
    files: [],
    chapterId: course.chapters[0]?.id ?? '',
    selectedAsset: null,
    page: null,
    record: null,
    ready: false,
    granted: false,
  });

  /** What the author can do while the panel is open, in sight and not locked by the editor. */
  function during(isHere: () => boolean) {
    // Being busy isn't tested here, since a running operation is judged by this same check and
    // would otherwise invalidate itself.
    const isValid = () => isHere() && !getSnapshot().granted;
    const isEditable = () => isValid() && !operations.getSnapshot().busy;
    const { say } = operations.under(isHere);
    // Silently ignores the change when editing isn't possible, so callers needn't check first.
    const edit = (next: Partial<PreparationState>) => isEditable() && change(next);

    // The work receives the state as it was at the start. If it throws, or is no longer current
    // when it ends, none of its changes are applied.
    const run = (work: (running: RunningOperation, state: PreparationState) => Promise<Outcome>) =>
      void operations.under(isValid).run(async (running) => {
        const { message, ...next } = await work(running, getSnapshot());
        if (running.isCurrent()) change(next);
        return message;
      });
    const readPage = (page: number) =>
      run(async (running) => ({ page: await loadLibrary(context, page, running) }));

    return {
      edit,
      readPage,

      // Clears ready first, so saving and restoring wait until this stay has read the record.
      // After a failed read ready stays false, which keeps an unreadable record from being
      // overwritten.
      open(): () => void {
        change({ ready: false });
        if (isHere()) {
          storage.read().then(
            (record) => isHere() && change({ record, ready: true }),
            () => say('本机准备记录无法读取，原记录仍保留，未覆盖。'),
          );
        }
        return operations.stop;
      },

      // The mode changes before the page is read, because edit is refused once an operation is
      // running.
      showLibrary(): void {
        edit({ mode: 'library' });
        readPage(1);
      },

      /** A press on a page that has since been replaced does nothing. */
      select: (drawn: VideoLibraryPage, asset: LibraryAsset) =>
        drawn === getSnapshot().page && asset.status === 'ready' && edit({ selectedAsset: asset }),

      /** The same for a list that has changed. */
      editFiles: (drawn: PreparedVideoFile[], files: PreparedVideoFile[]) =>
        drawn === getSnapshot().files && edit({ files }),

      // Finds the file by fingerprint rather than position, so a title reaches its file even after
      // the order has changed.
      retitle: (fingerprint: string, title: string) =>
        edit({
          files: getSnapshot().files.map((file) =>
            file.fingerprint === fingerprint ? { ...file, title } : file,
          ),
        }),

      chooseFiles: () =>
        run(async ({ isCurrent }, { files }) => {
          const pick = await pickCourseFiles('video', true);
          return pick.canceled ? {} : { files: await prepareVideoFiles(pick.files, files, isCurrent) };
        }),

      // Passes the revision this panel knows, or null for a first save, so storage can notice a
      // record changed elsewhere. The record that comes back supplies the revision for the next
      // save.
      save: () =>
        getSnapshot().ready &&
        run(async ({ isCurrent }, { chapterId, files, selectedAsset, record }) => {
          const value = { courseVersion: course.editVersion, chapterId, files, selectedAsset };
          return {
            record: await storage.save(value, record?.revision ?? null, isCurrent),
            message: '选择和顺序已保存到本机，未绑定素材、创建课时或上传。',
          };
        }),

      // Reads storage afresh instead of using the record in the state, and verifies it before
      // anything is replaced. A failure on the way leaves the present selection as it was.
      restore: () =>
        run(async (running) => {
          const record = await storage.read();
          ensure(record, '未找到本机准备记录');
          await verifyPreparation(context, record.value, running);
          const { files, chapterId, selectedAsset } = record.value;
          const message = '已恢复本机准备记录，请核对文件、顺序和目标章节；尚未上传或绑定。';
          return { files, chapterId, selectedAsset, record, message };
        }),

      /** Lets one section work alone, if the editor agrees. */
      beginOperation(reloadAfter: boolean, askEditor: BeginOperation): ReturnType<BeginOperation> {
        // The editor is asked only when this panel could start, so a refusal here never leaves the
        // editor holding a grant.
        const endEditor = isEditable() && askEditor(reloadAfter);
        if (!endEditor) return undefined;
        // Makes the release work once. A second call could otherwise clear the grant of a later
        // operation.
        let isHeld = true;
        change({ granted: true });
        return (outcome) => {
          if (!isHeld) return;
          isHeld = false;
          // The panel's own grant is released before the editor's, whose end may replace the
          // panel.
          change({ granted: false });
          endEditor(outcome);
        };
      },
    };
  }

  return { getSnapshot, subscribe, operations, during };
}
