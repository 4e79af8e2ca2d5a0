import { isIsoDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isKeyOf, isRecord } from '../../core/json';
import { labelFor } from '../../core/labels';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';

const STATUSES = { pending: '待审核', approved: '已通过', rejected: '已拒绝' } as const;

export const isJoinApplicationStatus = (value: unknown) => isKeyOf(STATUSES, value);

/** The fields are in the order in which a snapshot has them. */
const applicationTo = (communityId: string) =>
  is.record({
    id: is.string,
    communityId: is.equal(communityId),
    applicantNickname: is.filled(100),
    /** The number that members tell each other. */
    applicantNumericId: is.nullable(is.integer(1)),
    status: isJoinApplicationStatus,
    message: is.nullable(is.string),
    reviewReason: is.nullable(is.string),
    createdAt: isIsoDateTime,
    reviewedAt: is.nullable(isIsoDateTime),
  });

/** Someone's request to join a community that admits by approval. */
export type JoinApplication = Checked<typeof applicationTo>;

export function readJoinApplication(value: unknown, communityId: string): JoinApplication {
  if (!isRecord(value)) throw new UserInputError('申请记录暂不完整，请重新加载');
  const mismatch = () => new UserInputError('申请记录与当前社群不匹配或资料不完整，请重新加载');
  const application = applicationTo(communityId).require(value, mismatch);
  return { ...application, id: nativeEntityId(application.id) };
}

/** Two views of an application show the same when their snapshots are the same text. */
export const joinApplicationSnapshot = (application: JoinApplication): string =>
  JSON.stringify(readJoinApplication(application, application.communityId));

export const joinApplicationStatus = (status: unknown): string =>
  labelFor(STATUSES, status, '审核状态待确认');
