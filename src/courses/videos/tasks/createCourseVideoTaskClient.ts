import { nativeEntityId } from '../../../core/ids';
import type { ClientContext } from '../../../core/request/scopedRequest';
import { batchesPath, type CourseVideoScope, videoRequests } from '../videoRequests';
import { readCourseVideoTasks } from './videoBatch';

export function createCourseVideoTaskClient(options: CourseVideoScope & ClientContext) {
  const { accountId, communityId, courseId } = options;
  for (const id of [accountId, communityId, courseId]) nativeEntityId(id);
  const { get } = videoRequests(options, { gone: '账号或课程已变化，请重新进入视频任务中心' });
  return {
    /** The latest batches; the server decides which those are. */
    list: async (signal: AbortSignal) =>
      readCourseVideoTasks(await get(`${batchesPath(communityId)}?courseId=${courseId}`, signal), courseId),
  };
}
