/*
 * Holds the shapes and rules for join applications that the list, the review request and the
 * journal share. Server data enters through `verifyJoinApplication`, which checks the full record,
 * or through `readApplicationList`, which checks the fields the list shows. Both tie an
 * application to the community that was asked for and throw when it doesn't match.
 */
import { isDateTime } from '../../core/dateTime';
import { record } from '../../core/finance/financialValues';
import { isRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';

export const JOIN_STATUS_LABELS = { pending: '待审核', approved: '已通过', rejected: '已拒绝' };

export const joinDecision = is.oneOf(['approved', 'rejected']);
export type JoinDecision = Checked<typeof joinDecision>;

/**
 * One to 160 letters, digits, underscores or hyphens, so an id containing a slash is refused.
 */
export const applicationId = is.matching(/^[\w-]{1,160}$/);
export const applicantNumber = is.nullable(is.integer(1));

/**
 * Spaces around the reason don't count: a rejection with " 短 " has length 1 and fails. Other
 * statuses pass even with a null reason.
 */
export const hasEnoughReason = (status: string, reason: string | null): boolean =>
  status !== 'rejected' || (reason ?? '').trim().length >= 2;

export const joinApplicationsPath = (communityId: string) =>
  `/communities/${encodeURIComponent(communityId)}/join-applications`;

const foreignList = () => new Error('入群申请列表与当前社群不匹配');

/**
 * The fields must also agree with each other. A pending application has neither review time nor
 * reason; a decided one was reviewed no earlier than it was created, and equal times pass.
 */
const applicationOf = (communityId: string) =>
  is
    .record({
      communityId: is.equal(communityId),
      id: applicationId,
      applicantNickname: isFilledText,
      applicantNumericId: applicantNumber,
      message: is.string,
      createdAt: isDateTime,
      status: is.keyOf(JOIN_STATUS_LABELS),
      reviewReason: is.nullable(is.text(0, 500)),
      reviewedAt: is.nullable(isDateTime),
    })
    .where(({ status, createdAt, reviewedAt, reviewReason }) =>
      status === 'pending'
        ? reviewedAt === null && reviewReason === null
        : reviewedAt !== null &&
          Date.parse(reviewedAt) >= Date.parse(createdAt) &&
          hasEnoughReason(status, reviewReason),
    );

export type JoinApplication = Checked<typeof applicationOf>;

export const verifyJoinApplication = (value: unknown, communityId: string): JoinApplication =>
  applicationOf(communityId).require(record(value), foreignList);

const anyText = is.readBy(textOf);

/** The list asks less of an application than the journal does. */
const listedIn = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    id: is.string,
    applicantNickname: anyText,
    message: anyText,
    status: anyText,
    reviewReason: anyText,
  });

export type ListedApplication = Checked<typeof listedIn>;

/**
 * The reply's other fields are kept beside the checked items, so paging data survives.
 */
export function readApplicationList(reply: unknown, communityId: string) {
  if (!isRecord(reply)) throw foreignList();
  return { ...reply, items: is.list(listedIn(communityId)).require(reply.items, foreignList) };
}
