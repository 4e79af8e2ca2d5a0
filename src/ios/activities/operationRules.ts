import { isDateTime } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { is } from '../../core/shape';
import type { ActivityRegistration } from './activityRegistration';
import type { ManagedActivityRecord } from './managedActivity';

export type ActivityOperation = 'unlist' | 'relist' | 'cancel' | 'postpone' | 'complete' | 'publish';

export const SCHEDULE_TIMES = ['startsAt', 'endsAt', 'registrationEndsAt'] as const;

export type TimeAndPlace = Pick<ManagedActivityRecord, (typeof SCHEDULE_TIMES)[number] | 'location'>;

/** What the server's answer, and the record read after it, must show. */
export function assertActivityOperation(
  activity: ManagedActivityRecord,
  operation: ActivityOperation,
  expected?: TimeAndPlace,
): void {
  const { status, isListed } = activity;
  const hasHappened = {
    unlist: !isListed,
    relist: isListed,
    cancel: status === 'cancelled',
    complete: status === 'completed' && activity.settlementReadiness === 'awaiting_verification',
    publish: status === 'published',
    postpone:
      status === 'postponed' &&
      activity.location === expected?.location &&
      SCHEDULE_TIMES.every((time) => Date.parse(activity[time]) === Date.parse(expected[time])),
  };
  if (hasHappened[operation]) return;
  throw new Error(
    operation === 'postpone' ? '活动变更内容尚未确认' : '活动目标状态尚未生效，请刷新核对，不要重复提交',
  );
}

export function assertCheckedIn(after: unknown, before: ActivityRegistration): void {
  is.record({
    id: is.equal(before.id),
    activityId: is.equal(before.activityId),
    ticketTypeId: is.equal(before.ticketTypeId),
    status: is.oneOf(['checked_in', 'attended']),
    checkedInAt: isDateTime,
  }).require(after, () => new Error('签到目标状态未确认，不能视为核销成功'));
}

export const hasPaidTicket = ({ tickets }: Pick<ManagedActivityRecord, 'tickets'>): boolean =>
  tickets.some(({ priceMinor }) => priceMinor !== 0);

export function requireFreeCancellation(
  activity: Pick<ManagedActivityRecord, 'tickets'>,
  registrations: readonly ActivityRegistration[],
): void {
  const involvesMoney = ({ amountMinor, status }: ActivityRegistration) =>
    amountMinor !== 0 || ['pending_payment', 'refunding', 'refunded'].includes(status);
  ensure(
    !hasPaidTicket(activity) && !registrations.some(involvesMoney),
    '此活动涉及付费或退款，当前非资金流程不允许取消',
  );
}

function statusAfter(operation: ActivityOperation, { status }: ActivityRegistration) {
  const isLive = ['confirmed', 'checked_in', 'pending_payment', 'waitlisted'].includes(status);
  if (operation === 'cancel' && isLive) return 'cancelled';
  return operation === 'complete' && status === 'checked_in' ? 'attended' : status;
}

export function assertRegistrationTransition(
  operation: ActivityOperation,
  before: readonly ActivityRegistration[],
  after: readonly ActivityRegistration[],
): void {
  const laterById = new Map(after.map((later) => [later.id, later]));
  for (const earlier of before) {
    const later = laterById.get(earlier.id);
    ensure(
      later?.activityId === earlier.activityId && later.status === statusAfter(operation, earlier),
      '报名关联状态尚未确认，不能视为操作完成',
    );
  }
}

/** The code that a check-in by hand sends: as it was typed, or taken from a pasted ticket. */
export function checkinCode(input: string, registrationId: string): string {
  const text = input.trim();
  if (!text.startsWith('ztv-ticket:')) {
    if (/^[\w-]{8,64}$/.test(text)) return text;
    throw new Error('请输入有效签到码或粘贴完整签到凭证');
  }
  const [, id, code] = /^ztv-ticket:v1:([\da-f-]{36}):([\da-f]{8})$/i.exec(text) ?? [];
  ensure(id === registrationId && code, '签到凭证与所选报名记录不匹配');
  return code;
}
