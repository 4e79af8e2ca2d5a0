import { readInstant } from '../../core/dateTime';
import { ensure } from '../../core/ensure';

export type ActivitySchedule = Record<'startsAt' | 'endsAt' | 'registrationEndsAt', string>;

/** The instant of a time that names its zone, to the millisecond. */
export function zonedInstant(text: string): Date | null {
  const [ending, fraction = ''] = /(?:\.(\d+))?(?:Z|[+-]\d{2}:\d{2})$/.exec(text) ?? [];
  const second = ending ? readInstant(text) : null;
  return second && new Date(second.getTime() + Number(fraction.padEnd(3, '0').slice(0, 3)));
}

/** The three times in UTC, if they're valid and in order. */
export function scheduleOfActivity(times: ActivitySchedule): ActivitySchedule {
  const [start, end, closing] = [times.startsAt, times.endsAt, times.registrationEndsAt].map(zonedInstant);
  ensure(start && end && closing, '请选择有效日期与时区');
  ensure(end > start, '活动结束时间必须晚于开始时间');
  ensure(closing <= start, '报名截止时间不能晚于活动开始时间');
  return {
    startsAt: start.toISOString(),
    endsAt: end.toISOString(),
    registrationEndsAt: closing.toISOString(),
  };
}
