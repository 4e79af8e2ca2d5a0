import type { Course } from '../sandbox/world/courses';
import { hexUnits } from '../src/core/journal/keySpellings';
import { PRODUCTION_API_BASE as apiUrl } from '../src/core/settings';

interface Receipt {
  id: string;
  items: { lessonId: string | null; asset: { fileName: string; fileSize: number } }[];
}

/** What the phone of a course's owner holds once it has registered this batch of MP4 files, all of one content. */
export function storedBatch(course: Course, receipt: Receipt, fingerprint = '0'.repeat(32)) {
  const { id: courseId, communityId, ownerUserId: accountId } = course;
  const files = receipt.items.map(({ lessonId, asset }) => ({
    lessonId,
    fileName: asset.fileName,
    mimeType: 'video/mp4',
    byteSize: asset.fileSize,
  }));
  const expectedBindings = files.map(({ lessonId }) => ({
    lessonId,
    expectedBindingRevision: '0'.repeat(64),
  }));
  const body = { courseId, idempotencyKey: receipt.id, files, expectedBindings };
  const key = `video-batch.v1.${hexUnits(apiUrl, 2)}.${accountId}.${communityId}.${courseId}`;
  return {
    [key]: JSON.stringify({ version: 1, accountId, communityId, apiUrl, phase: 'registered', body, receipt }),
    [`${key}.files.${receipt.id}`]: JSON.stringify({
      version: 1,
      requestKey: receipt.id,
      courseId,
      files: files.map((file) => ({ ...file, fingerprint })),
    }),
  };
}
