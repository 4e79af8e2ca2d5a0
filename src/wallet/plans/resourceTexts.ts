import { isIsoDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { byteCount } from './resourceRecords';

export const UNSTATED = '待确认';

const UNITS = [
  ['GB', 2 ** 30],
  ['MB', 2 ** 20],
  ['KB', 2 ** 10],
] as const;

const TIERS = { standard: '标准', professional: '专业', enterprise: '企业' };

const STATUSES = {
  provisioning: '开通中',
  active: '使用中',
  provisioning_failed: '开通未完成',
  expiring: '到期处理中',
  expired: '已到期',
  revoking: '退款回收中',
  revoked: '已退款回收',
  deprovision_failed: '回收待处理',
};

const padded = (value: number | bigint, digits: number) => String(value).padStart(digits, '0');

/** Hundredths are cut and never rounded, so that no quota looks larger than it is. */
export function resourceBytes(text: unknown): string {
  const digits = byteCount.read(text);
  if (digits === null) return UNSTATED;
  const bytes = BigInt(digits);
  const unit = UNITS.find(([, size]) => bytes >= BigInt(size));
  if (!unit) return `${digits} B`;
  const [name, size] = unit;
  const hundredths = (bytes * 100n) / BigInt(size);
  return `${hundredths / 100n}.${padded(hundredths % 100n, 2)} ${name}`;
}

/** The day in the phone's own time zone: 2026-05-01. */
export function resourceDate(text: unknown): string {
  if (!isIsoDateTime(text)) return UNSTATED;
  const day = new Date(text);
  return `${padded(day.getFullYear(), 4)}-${padded(day.getMonth() + 1, 2)}-${padded(day.getDate(), 2)}`;
}

export const resourcePeriod = ({ startsAt, expiresAt }: { startsAt: string; expiresAt: string }): string =>
  `${resourceDate(startsAt)} 至 ${resourceDate(expiresAt)}`;

export const resourceTier = (tier: unknown): string => labelFor(TIERS, tier, UNSTATED);

export const resourceEntitlementStatus = (status: unknown): string => labelFor(STATUSES, status);
