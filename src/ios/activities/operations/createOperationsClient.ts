import { apiRequest } from '../../../core/api';
import type { RunningOperation } from '../../../core/currentness/createOperations';
import { ensure } from '../../../core/ensure';
import type { Send } from '../../../core/request/scopedRequest';
import { is } from '../../../core/shape';
import { checkinPath, checkinRequest, registrationOf } from '../activityRegistration';
import {
  type ActivityContext,
  activityPath,
  type ManagedActivityRecord,
  requireManagedActivity,
} from '../managedActivity';
import {
  type ActivityOperation,
  assertActivityOperation,
  assertCheckedIn,
  assertRegistrationTransition,
  requireFreeCancellation,
  type TimeAndPlace,
} from '../operationRules';
import { verifyActivityWrite } from '../verifyActivityWrite';

export interface OperationPlan {
  operation: Exclude<ActivityOperation, 'publish'>;
  /** The activity as the organiser saw it when deciding. */
  shown: ManagedActivityRecord;
  expected: TimeAndPlace;
  reason: string;
}

function bodyOf({ operation, expected, reason }: OperationPlan): string | undefined {
  if (operation === 'complete') return undefined;
  return JSON.stringify(operation === 'postpone' ? { ...expected, message: reason } : { reason });
}

/**
 * The requests of one running operation. No write carries a key, so each is sent once and proved by reading
 * again; `onDispatch` tells from when on a failure leaves its outcome unknown.
 */
export function createOperationsClient(
  context: ActivityContext,
  activityId: string,
  { signal, isCurrent }: RunningOperation,
) {
  const send: Send = async (path, options) => {
    const reply = await apiRequest(path, { ...options, signal, retryCount: 0 }, context.token);
    ensure(isCurrent(), '当前活动页面已变化');
    return reply;
  };

  const detail = async () =>
    requireManagedActivity(await send(activityPath(activityId, 'manage')), context, activityId);

  const rows = async () =>
    is
      .list(registrationOf(activityId))
      .require(
        await send(activityPath(activityId, 'registrations')),
        () => new Error('报名记录不属于当前活动'),
      );

  async function mutate(plan: OperationPlan, onDispatch: () => void): Promise<ManagedActivityRecord> {
    const { operation, shown, expected } = plan;
    await verifyActivityWrite(context, signal);
    const fresh = await detail();
    ensure(
      !(['updatedAt', 'status', 'isListed'] as const).some((name) => fresh[name] !== shown[name]),
      '活动状态已变化，请刷新后重新确认',
    );
    const before = operation === 'cancel' || operation === 'complete' ? await rows() : null;
    if (before && operation === 'cancel') requireFreeCancellation(fresh, before);

    onDispatch();
    const reply = await send(activityPath(activityId, operation), { method: 'POST', body: bodyOf(plan) });
    assertActivityOperation(requireManagedActivity(reply, context, activityId), operation, expected);
    const after = await detail();
    assertActivityOperation(after, operation, expected);
    if (before) assertRegistrationTransition(operation, before, await rows());
    return after;
  }

  async function checkIn(registrationId: string, code: string, onDispatch: () => void): Promise<void> {
    const find = async () => (await rows()).find(({ id }) => id === registrationId);
    await verifyActivityWrite(context, signal);
    const before = await find();
    ensure(before?.status === 'confirmed', '报名状态已变化，不可重复核销');

    onDispatch();
    assertCheckedIn(await send(checkinPath(registrationId), checkinRequest(code)), before);
    const after = await find();
    ensure(after, '报名记录读取失败');
    assertCheckedIn(after, before);
  }

  return { detail, mutate, checkIn };
}
