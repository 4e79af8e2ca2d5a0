import { ensure } from '../../core/ensure';
import { holds, type ProvenAccess, requireRight } from '../../core/session/requireRight';
import { operationRequests } from '../operationRequests';
import type { ActivityContext } from './managedActivity';

type IsCurrent = () => boolean;

export const requireActivityManager = (
  context: ActivityContext,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  sentence: string,
): Promise<ProvenAccess> =>
  requireRight(
    operationRequests(context, signal, isCurrent),
    context,
    (access) => !signal.aborted && isCurrent() && holds('activity.manage')(access),
    () => new Error(sentence),
  );

/** Proves on a fresh access context that the account may still manage this community's activities. */
export async function verifyActivityWrite(
  context: ActivityContext,
  signal: AbortSignal,
  isCurrent: IsCurrent = () => true,
): Promise<ProvenAccess> {
  ensure(!signal.aborted && isCurrent(), '当前活动页面已变化');
  return requireActivityManager(context, signal, isCurrent, '活动管理权限或账号已变化，未执行写入');
}
