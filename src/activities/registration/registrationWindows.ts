import { isDateTime } from '../../core/dateTime';
import { serverNow } from '../../core/serverClock';

/** Null when either time is unknown. */
const hasPassed = (time: unknown, now: number): boolean | null =>
  isDateTime(time) && Number.isFinite(now) ? Date.parse(time) <= now : null;

/** Why the activity takes no registration; null while it does. Whether places are left is another matter. */
export function activityRegistrationMessage(
  activity: { isListed?: unknown; status?: unknown; registrationEndsAt?: unknown },
  now = serverNow(),
): string | null {
  const { isListed, status, registrationEndsAt } = activity;
  if (isListed !== true || (status !== 'published' && status !== 'postponed')) {
    return '该活动当前不接受报名，可查看已有报名记录。';
  }
  const hasEnded = hasPassed(registrationEndsAt, now);
  if (hasEnded === null) return '报名时间暂未确认，请刷新活动后重试。';
  return hasEnded ? '活动报名已截止，可查看已有报名记录。' : null;
}

/** Why a registration can't be cancelled; null while it can. */
export function activityCancellationMessage(
  activity: { startsAt?: unknown },
  now = serverNow(),
): string | null {
  const hasStarted = hasPassed(activity.startsAt, now);
  if (hasStarted === null) return '活动开始时间暂未确认，请刷新活动后重试。';
  return hasStarted ? '活动已开始，无法直接取消报名；请联系组织者。' : null;
}
