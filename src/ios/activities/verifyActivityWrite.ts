import { financialRequest } from '../../core/finance/financialRequest';
import type { Send } from '../../core/request/scopedRequest';
import { holds, type ProvenAccess, requireRight } from '../../core/session/requireRight';
import type { ActivityContext } from './managedActivity';

type IsCurrent = () => boolean;

/** The requests of one operation: each goes out once, and only while the operation lasts. */
export const activityRequests =
  (context: Pick<ActivityContext, 'token'>, signal: AbortSignal, isCurrent?: IsCurrent): Send =>
  (path, options) =>
    financialRequest(context, path, { ...options, signal, retryCount: 0 }, isCurrent);

export const requireActivityManager = (
  context: ActivityContext,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  sentence: string,
): Promise<ProvenAccess> =>
  requireRight(
    activityRequests(context, signal, isCurrent),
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
  if (signal.aborted || !isCurrent()) throw new Error('当前活动页面已变化');
  return requireActivityManager(context, signal, isCurrent, '活动管理权限或账号已变化，未执行写入');
}
