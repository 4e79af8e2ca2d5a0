import { readInstant } from '../../core/dateTime';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { localDateTimeToIso, readLocalDateTime, twoDigits } from '../../ui/localDateTime';

const TYPED = /^(\d{4})-(\d{2})-(\d{2}) (\d{2})[:：](\d{2})$/;

/** The instant, in UTC, of a deadline as the server wrote it or as it was typed in the phone's own time. */
export function courseDeadlineInput(text: string | null | undefined): string {
  if (!text) return '';
  const instant = writtenInstant(text) ?? typedInstant(text);
  if (!instant) throw new NonpaymentInputError('请填写有效交付时间，例如2026-12-31 12:00');
  return instant;
}

/** The server's deadline in the form in which one is typed. What was typed stays as it is. */
export function courseDeadlineDisplay(text: string): string {
  const local = readLocalDateTime(text);
  if (!local) return text;
  const { year, month, day, hour, minute } = local;
  return `${year}-${twoDigits(month)}-${twoDigits(day)} ${twoDigits(hour)}:${twoDigits(minute)}`;
}

function writtenInstant(text: string): string | null {
  const whole = readInstant(text);
  // A deadline that wasn't touched has to go back to the server with its milliseconds.
  const milliseconds = Number((/\.(\d{1,3})/.exec(text)?.[1] ?? '').padEnd(3, '0'));
  return whole && new Date(whole.getTime() + milliseconds).toISOString();
}

function typedInstant(text: string): string | null {
  const typed = TYPED.exec(text);
  if (!typed) return null;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0] = typed.slice(1).map(Number);
  return localDateTimeToIso({ year, month, day, hour, minute });
}
