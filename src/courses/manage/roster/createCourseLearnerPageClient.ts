import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import { type ClientContext, scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import {
  type CourseLearnerPage,
  readAndroidCourseLearnerPage,
  requireRosterPaging,
} from './courseLearnerPage';

export const androidCourseLearnerPaginationEnabled = true;

export const ROSTER_OFF = '学员名单暂时无法查看，请稍后再试。';

export interface RosterIdentity {
  accountId: string;
  token: string;
  communityId: string;
  courseId: string;
}

export interface RosterPorts extends RosterIdentity, ClientContext {
  enabled?: boolean;
}

const gone = refusal('请重新打开学员名单。');
const rightLost = refusal('课程管理身份已变化，请返回原社群核对');

function translated(failure: unknown): unknown {
  const { status } = fieldsOf(failure);
  if (status === 409) return new NonpaymentInputError('学员列表已变化，请刷新当前页');
  if (status === 401 || status === 403)
    return new NonpaymentInputError('登录或课程管理权限已变化，请重新进入');
  return failure;
}

export function createCourseLearnerPageClient(ports: RosterPorts) {
  const { accountId, communityId, courseId, enabled = androidCourseLearnerPaginationEnabled } = ports;
  [accountId, communityId, courseId].forEach(nativeEntityId);
  const send = scopedNonpaymentRequest(ports);

  async function page(number = 1, pageSize = 10, signal?: AbortSignal): Promise<CourseLearnerPage> {
    const isWanted = () => ports.isCurrent() && !signal?.aborted;
    if (!enabled) throw new NonpaymentInputError(ROSTER_OFF);
    if (!isWanted()) throw gone();
    requireRosterPaging(number, pageSize);

    const options = { signal, cache: 'no-store', suppressSessionExpiry: true } as const;
    const authorise = () => requireRight(send, ports, holdsActively('course.manage'), rightLost, options);
    try {
      await authorise();
      const reply = await send(
        `/courses/${courseId}/learners/page?page=${number}&pageSize=${pageSize}`,
        options,
      );
      const read = readAndroidCourseLearnerPage(reply, courseId, communityId, number, pageSize);
      await authorise();
      if (signal?.aborted) throw gone();
      return read;
    } catch (failure) {
      if (fieldsOf(failure).status === 401 && isWanted()) ports.onSessionExpired?.();
      throw translated(failure);
    }
  }

  return { enabled, page };
}
