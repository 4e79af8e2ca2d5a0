import { recordOf } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import { isVideoId } from '../mediaNames';
import type { VodUploadCredentials } from '../vodCredentials';

export const VOD_STATUSES = ['uploading', 'processing', 'ready', 'failed'] as const;

export interface LessonVodUpload {
  videoId: string;
  status: (typeof VOD_STATUSES)[number];
  /** They come while the upload is open, and are checked when a PUT is signed with them. */
  credentials: VodUploadCredentials | null;
}

interface Expected {
  courseId: string;
  lessonId: string;
  videoId?: string;
}

export function readLessonVodUpload(reply: unknown, expected: Expected): LessonVodUpload {
  const { upload, credentials } = recordOf(reply);
  const { videoId, status } = is
    .record({
      courseId: is.equal(expected.courseId),
      lessonId: is.equal(expected.lessonId),
      provider: is.equal('aliyun'),
      videoId: is.either(isVideoId).where((id) => id === (expected.videoId ?? id)),
      status: is.oneOf(VOD_STATUSES),
      providerStatus: is.readBy(textOf).where((text) => text !== 'DevelopmentMockUpload'),
    })
    .require(upload, refusal('视频任务不匹配或不是实际上传任务'));
  return { videoId, status, credentials: credentials ? readCredentials(credentials) : null };
}

function readCredentials(credentials: unknown): VodUploadCredentials {
  const { uploadAddress, uploadAuth, expiresAt } = recordOf(credentials);
  return {
    uploadAddress: textOf(uploadAddress),
    uploadAuth: textOf(uploadAuth),
    expiresAt: textOf(expiresAt),
  };
}
