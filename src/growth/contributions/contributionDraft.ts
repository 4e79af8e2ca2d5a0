import { isUuidText } from '../../core/ids';
import { hasExactKeys, recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';

export const CONTRIBUTION_TYPES = { content: '内容贡献', sale: '成交贡献', operations: '运营贡献' };
export const CONTRIBUTION_STATUSES = {
  submitted: '待核验',
  verified: '已核验',
  rejected: '未通过',
  revoked: '已撤销',
};

export const contributionPendingMessage = '提交结果尚未确认，输入已保留。请先核对贡献记录，不要重复提交。';

export interface ContributionIds {
  accountId: string;
  communityId: string;
  periodId: string;
}

const draftShape = is.exact({
  type: is.keyOf(CONTRIBUTION_TYPES),
  description: is.text(0, 2000),
  evidenceUrl: is.text(0, 2000),
  proposedPoints: is.text(0, 7),
});
export type ContributionDraft = Checked<typeof draftShape>;

export const emptyContributionDraft = (): ContributionDraft => ({
  type: 'content',
  description: '',
  evidenceUrl: '',
  proposedPoints: '',
});

export function readContributionDraft(value: unknown): ContributionDraft {
  if (!hasExactKeys(recordOf(value), Object.keys(emptyContributionDraft()))) {
    throw new UserInputError('本机草稿信息不完整，请勿重复提交');
  }
  return draftShape.require(value, () => new UserInputError('请检查贡献类型、说明、证据和积分'));
}

const canBeSubmitted = ({ description, evidenceUrl, proposedPoints }: ContributionDraft) =>
  description.trim().length >= 5 &&
  evidenceUrl.trim().length >= 5 &&
  /^[1-9]\d{0,6}$/.test(proposedPoints) &&
  Number(proposedPoints) <= 1_000_000;

export function contributionBody({ periodId }: ContributionIds, given: ContributionDraft) {
  const draft = readContributionDraft(given);
  if (!canBeSubmitted(draft)) throw new UserInputError('说明和证据至少填写5个字，积分应为1至1000000的整数');
  return {
    periodId,
    type: draft.type,
    description: draft.description.trim(),
    evidenceUrl: draft.evidenceUrl.trim(),
    proposedPoints: Number(draft.proposedPoints),
  };
}
export type ContributionBody = ReturnType<typeof contributionBody>;

export function contributionDraftKey({ accountId, communityId, periodId }: ContributionIds): string {
  const ids = [accountId, communityId, periodId];
  if (!ids.every(isUuidText)) throw new UserInputError('账号、社群或贡献周期已变化，请重新进入');
  return `contribution-draft.v1.${ids.join('.')}`;
}

export const draftRecordOf = ({ accountId, communityId, periodId }: ContributionIds) =>
  is
    .exact({
      version: is.equal(1),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      periodId: is.equal(periodId),
      phase: is.oneOf(['draft', 'review', 'pending', 'confirmed']),
      draft: draftShape,
      receiptId: is.nullable(isUuidText),
    })
    .where(({ phase, receiptId }) => phase === 'pending' || (phase === 'confirmed') === (receiptId !== null))
    .where(({ phase, draft }) => phase === 'draft' || canBeSubmitted(draft));
export type ContributionDraftRecord = Checked<typeof draftRecordOf>;

/** The server's record of exactly this submission. */
export const submittedContributionOf = (ids: ContributionIds, body: ContributionBody) =>
  is.record({
    id: isUuidText,
    communityId: is.equal(ids.communityId),
    contributorUserId: is.equal(ids.accountId),
    periodId: is.equal(ids.periodId),
    type: is.equal(body.type),
    description: is.equal(body.description),
    evidenceUrl: is.equal(body.evidenceUrl),
    proposedPoints: is.equal(body.proposedPoints),
    status: is.keyOf(CONTRIBUTION_STATUSES),
  });
