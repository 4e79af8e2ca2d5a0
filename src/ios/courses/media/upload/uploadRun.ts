import type { CourseCoverFile } from '../../editor/drafts/courseCoverDraft';
import type { IOSCourseUploadRecord, UploadSlot } from './uploadRecord';

export type UploaderStatus = 'unknown' | 'preparing' | 'uploading' | 'processing' | 'ready' | 'failed';

export interface UploaderState {
  record: IOSCourseUploadRecord | null;
  loaded: boolean;
  busy: boolean;
  message: string;
  progress: number;
  status: UploaderStatus;
  /** The address on the phone of the cover that was just picked. */
  pickedCover: string | null;
  /** The cover that was chosen when the course was created. */
  preselected: CourseCoverFile | null;
}

/** What one operation on a slot works with. `show`, `remember` and `accept` throw as `check` does. */
export interface UploadRun extends UploadSlot {
  signal: AbortSignal;
  /** Throws once the operation is no longer current. Nobody sees that error. */
  check: () => void;
  show: (next: Partial<UploaderState>) => void;
  onProgress: (percent: number) => void;
  /** Writes the record and holds it. */
  remember: (record: IOSCourseUploadRecord, creating?: boolean) => Promise<IOSCourseUploadRecord>;
  /** Stores the finished file's reference and hands it to the editor. */
  accept: (record: IOSCourseUploadRecord, readyUrl: string) => Promise<void>;
}
