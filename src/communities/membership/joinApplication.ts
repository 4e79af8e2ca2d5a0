import { isIsoDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isKeyOf, isRecord, isSafeInteger } from '../../core/json';
import { labelFor } from '../../core/labels';
import { UserInputError } from '../../core/messages/inputErrors';
import { isFilledText } from '../../core/text';

const STATUSES = { pending: '待审核', approved: '已通过', rejected: '已拒绝' } as const;

/** Someone's request to join a community that admits by approval. */
export interface JoinApplication {
  id: string;
  communityId: string;
  applicantNickname: string;
  /** The number that members tell each other. */
  applicantNumericId: number | null;
  status: keyof typeof STATUSES;
  message: string | null;
  reviewReason: string | null;
  createdAt: string;
  reviewedAt: string | null;
}

export const isJoinApplicationStatus = (value: unknown): value is JoinApplication['status'] =>
  isKeyOf(STATUSES, value);

const isTextOrNull = (value: unknown): value is string | null => value === null || typeof value === 'string';

/** The fields are in the order in which a snapshot has them. */
export function readJoinApplication(value: unknown, communityId: string): JoinApplication {
  if (!isRecord(value)) throw new UserInputError('申请记录暂不完整，请重新加载');
  const { applicantNickname, applicantNumericId, status, message, reviewReason, createdAt, reviewedAt } =
    value;
  if (
    typeof value.id !== 'string' ||
    value.communityId !== communityId ||
    !isFilledText(applicantNickname) ||
    applicantNickname.length > 100 ||
    !(applicantNumericId === null || isSafeInteger(applicantNumericId, 1)) ||
    !isJoinApplicationStatus(status) ||
    !isTextOrNull(message) ||
    !isTextOrNull(reviewReason) ||
    !isIsoDateTime(createdAt) ||
    !(reviewedAt === null || isIsoDateTime(reviewedAt))
  ) {
    throw new UserInputError('申请记录与当前社群不匹配或资料不完整，请重新加载');
  }
  return {
    id: nativeEntityId(value.id),
    communityId,
    applicantNickname,
    applicantNumericId,
    status,
    message,
    reviewReason,
    createdAt,
    reviewedAt,
  };
}

/** Two views of an application show the same when their snapshots are the same text. */
export const joinApplicationSnapshot = (application: JoinApplication): string =>
  JSON.stringify(readJoinApplication(application, application.communityId));

export const joinApplicationStatus = (status: unknown): string =>
  labelFor(STATUSES, status, '审核状态待确认');
