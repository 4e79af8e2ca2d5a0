import { isUuidText } from '../ids';
import type { JsonRecord } from '../json';
import { UserInputError } from '../messages/inputErrors';
import { fieldsOf } from './apiError';

const UNAVAILABLE = 'COURSE_PROGRESS_UNAVAILABLE';

export interface RefusedRequest {
  path: string;
  method?: string;
  status: number;
  body: JsonRecord;
}

/** Recognises the refusal to show progress to someone who hasn't joined the course; it has no code. */
export function androidOptionalCourseProgressCode(refused: RefusedRequest): string | undefined {
  const { path, method = 'GET', status, body } = refused;
  const courseId = /^\/courses\/([^/]+)\/progress$/.exec(path)?.[1];
  const matches =
    status === 403 &&
    method.toUpperCase() === 'GET' &&
    isUuidText(courseId) &&
    body.code == null &&
    body.message === '没有课程学习权益';
  return matches ? UNAVAILABLE : undefined;
}

/** The progress records, or null where there is no progress to show. */
export async function readOptionalAndroidCourseProgress(
  pendingRequest: Promise<unknown>,
): Promise<unknown[] | null> {
  let reply: unknown;
  try {
    reply = await pendingRequest;
  } catch (error) {
    const { status, code } = fieldsOf(error);
    if (status === 403 && code === UNAVAILABLE) return null;
    throw error;
  }
  if (!Array.isArray(reply)) throw new UserInputError('学习进度数据暂不完整，请重新加载');
  return reply;
}
