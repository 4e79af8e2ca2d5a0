import { twoDigits } from '../../ui/localDateTime';

const BEIJING_OFFSET_MS = 8 * 3_600_000;

/** Date and time in Beijing, wherever the phone is: 2024年3月5日 09:07. */
export function formatPersonalReferralTime(time: string): string {
  const at = new Date(Date.parse(time) + BEIJING_OFFSET_MS);
  if (Number.isNaN(at.getTime())) return '时间暂不可用';
  const clock = [at.getUTCHours(), at.getUTCMinutes()].map(twoDigits).join(':');
  return `${at.getUTCFullYear()}年${at.getUTCMonth() + 1}月${at.getUTCDate()}日 ${clock}`;
}
