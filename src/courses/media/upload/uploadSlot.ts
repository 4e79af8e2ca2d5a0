import { nativeEntityId } from '../../../core/ids';
import { hexUnits, underscored } from '../../../core/journal/keySpellings';
import { isKeyOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { CourseMediaContext } from '../courseMediaContext';
import type { CourseUploadPorts } from '../courseUploadPorts';
import { isKeyUnder } from '../mediaNames';

export interface CourseUploadContext extends CourseMediaContext {
  /** The cover of a course that doesn't exist yet. Course and lesson are then empty. */
  initialCover?: boolean;
}

const PURPOSES = {
  cover: 'cover',
  file: 'lesson_file',
  audio: 'lesson_media',
  video: 'lesson_media',
} as const;

/** The place of one file in a course. It takes one upload at a time. */
export interface UploadSlot extends CourseUploadContext {
  /** Whether the server can be asked for the upload by the key of its request. */
  recovery: boolean;
  apiOrigin: string;
  purpose: (typeof PURPOSES)[keyof typeof PURPOSES];
  journalKey: string;
  isObjectKey: (value: unknown) => value is string;
}

export function uploadSlot(
  context: CourseUploadContext,
  assetRecovery: CourseUploadPorts['assetRecovery'],
): UploadSlot {
  const { accountId, communityId, courseId, lessonId, kind, initialCover } = context;
  checkContext(context);
  const recovery = kind !== 'video' && assetRecovery.enabled;
  if (initialCover && !recovery) throw new NonpaymentInputError('封面上传暂未开放，原草稿已保留');
  const apiOrigin = publishApiOrigin(assetRecovery.apiUrl);
  if (recovery && !apiOrigin.startsWith('https://')) {
    throw new NonpaymentInputError('当前课件恢复服务地址不可验证');
  }
  const purpose = PURPOSES[kind];
  return {
    ...context,
    recovery,
    apiOrigin,
    purpose,
    journalKey: initialCover
      ? `android_initial_cover_${accountId}_${communityId}_${hexUnits(apiOrigin, 2)}`
      : `android_course_upload_${underscored(accountId)}_${courseId}_${lessonId || 'cover'}_${kind}`,
    isObjectKey: (value) => isKeyUnder(`communities/${communityId}/courses/${purpose}/`, value),
  };
}

function checkContext(context: CourseUploadContext): void {
  const { accountId, token, communityId, courseId, lessonId, kind, initialCover } = context;
  nativeEntityId(accountId);
  if (!token || !isKeyOf(PURPOSES, kind)) throw new NonpaymentInputError('上传账号或文件类型无效');
  nativeEntityId(communityId);
  if (initialCover && (kind !== 'cover' || courseId || lessonId)) {
    throw new NonpaymentInputError('初始封面不能绑定虚构课程或课时');
  }
  if (!initialCover) nativeEntityId(courseId);
  if (kind !== 'cover') nativeEntityId(lessonId);
}
