import { ensure } from '../../core/ensure';

/** A picked file can't be used. Nothing has been started. */
export class CourseFileSelectionError extends Error {}

/** The server has the file, and has rejected it or is still looking at it. */
export class CourseAssetNotReadyError extends Error {
  readonly failed: boolean;

  constructor(failed: boolean) {
    super(failed ? '文件处理未通过，请查询原任务后核对' : '文件仍在扫描或处理中，请稍后查询原任务');
    this.failed = failed;
  }
}

export function activeUpload(signal: AbortSignal): void {
  ensure(!signal.aborted, '上传已中止，请查询原任务状态');
}
