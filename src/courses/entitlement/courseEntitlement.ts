import { isDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isOneOf, isRecord, type JsonRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';

const SOURCES = ['standalone_purchase', 'community_benefit', 'redemption', 'trial', 'admin_grant'] as const;

/** A learner's right to a course. Only `active` together with `accessAllowed` opens its lessons. */
export interface CourseEntitlement {
  id: string;
  courseId: string;
  source: (typeof SOURCES)[number];
  active: boolean;
  accessAllowed: boolean;
  accessReason: string;
  startsAt: string;
  expiresAt: string | null;
  progressPercent: number;
}

export function courseDiamondRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('课程支付资料暂不完整，请查询原记录');
  return value;
}

export function readCourseDiamondEntitlement(value: unknown, courseId: string): CourseEntitlement {
  const entitlement = courseDiamondRecord(value);
  const { id, source, active, accessAllowed, accessReason, startsAt, expiresAt, progressPercent } =
    entitlement;
  if (
    typeof id !== 'string' ||
    entitlement.courseId !== courseId ||
    !isOneOf(SOURCES, source) ||
    typeof active !== 'boolean' ||
    typeof accessAllowed !== 'boolean' ||
    typeof accessReason !== 'string' ||
    !isDateTime(startsAt) ||
    !(expiresAt === null || isDateTime(expiresAt)) ||
    typeof progressPercent !== 'number' ||
    !(progressPercent >= 0 && progressPercent <= 100)
  ) {
    throw new NonpaymentInputError('课程权益尚未确认，请稍后刷新核对');
  }
  return {
    id: nativeEntityId(id),
    courseId,
    source,
    active,
    accessAllowed,
    accessReason,
    startsAt,
    expiresAt,
    progressPercent,
  };
}

/** Whether the server lets the learner in. */
export const isHeldEntitlement = ({ active, accessAllowed }: CourseEntitlement): boolean =>
  active && accessAllowed;

/** Whether it's held, and by the phone's clock has begun and not ended. */
export function isUsableEntitlement(entitlement: CourseEntitlement, now: number): boolean {
  const { startsAt, expiresAt } = entitlement;
  const hasEnded = expiresAt !== null && Date.parse(expiresAt) <= now;
  return isHeldEntitlement(entitlement) && Date.parse(startsAt) <= now && !hasEnded;
}
