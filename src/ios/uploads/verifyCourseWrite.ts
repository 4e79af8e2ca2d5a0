import { ensure } from '../../core/ensure';
import { holds, requireRight } from '../../core/session/requireRight';
import { operationRequests } from '../operationRequests';
import { activeUpload } from './uploadErrors';

export interface CourseWriteContext {
  token: string;
  accountId: string;
  communityId: string;
  /** Only work on lessons needs it. */
  courseId?: string;
}

/** Proves from a fresh access context that the account still manages the community's courses. */
export async function verifyCourseWrite(
  context: CourseWriteContext,
  signal: AbortSignal,
  isCurrent = () => !signal.aborted,
): Promise<void> {
  function check() {
    activeUpload(signal);
    ensure(isCurrent(), '当前课程读取已停止');
  }
  async function send(path: string) {
    check();
    const reply = await operationRequests(context, signal, isCurrent)(path);
    check();
    return reply;
  }
  const changed = () => new Error('当前账号或社群权限已变化，已停止课程操作');
  await requireRight(send, context, holds('course.manage'), changed);
}
