import { API_URL } from '../../../core/api';
import { createExpoCourseUploadPorts } from '../../media/courseUploadPorts';
import type { VideoBatchFile } from '../batch/batchRecord';
import { createExpoVideoBatchRegistration } from '../batch/createExpoVideoBatchRegistration';
import type { CourseVideoBatch } from '../tasks/videoBatch';
import { androidBatchVideoTransferEnabled } from '../videoFlags';
import { type CourseVideoScope, phoneRequests } from '../videoRequests';
import { createBatchVideoTransfer, isSameVideo } from './createBatchVideoTransfer';

/** The transfer on this phone. `registrationKey` names the attempt whose fingerprints count. */
export function createExpoBatchVideoTransfer(
  context: CourseVideoScope,
  batch: CourseVideoBatch,
  itemId: string,
  file: VideoBatchFile,
  isCurrent: () => boolean,
  enabled = androidBatchVideoTransferEnabled,
  registrationKey?: string,
) {
  async function expectedFingerprint(): Promise<string | null> {
    const registration = createExpoVideoBatchRegistration(context, isCurrent, true);
    const record = await registration.restore();
    if (!record || record.body.idempotencyKey !== registrationKey) return null;
    const index = record.body.files.findIndex(
      (one) => one.lessonId === file.lessonId && isSameVideo(one, file),
    );
    return index < 0 ? null : ((await registration.fileFingerprints(record))[index] ?? null);
  }

  return createBatchVideoTransfer({ ...context, apiUrl: API_URL }, batch, itemId, file, {
    ...createExpoCourseUploadPorts(isCurrent),
    ...phoneRequests(isCurrent),
    enabled,
    expectedFingerprint,
  });
}
