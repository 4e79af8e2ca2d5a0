import { isDateTime } from '../../../core/dateTime';
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { isDigest, isUuidText } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { parseKycProfile } from './kycProfile';
import { canonicalId } from './kycRequestJournal';

/** Stands for one version of the profile. It's sent back with the submission, and never stored. */
export const profileToken = is.either(isDigest);

const contextOf = (accountId: string) =>
  is.record({
    protocol: is.equal('kyc-submission-v1'),
    profileToken,
    profile: is.readBy((profile) => parseKycProfile(profile, accountId)),
  });
export type KycSubmissionContext = Checked<typeof contextOf>;

export const parseKycSubmissionContext = (reply: unknown, accountId: string): KycSubmissionContext =>
  contextOf(accountId).require(reply, refusal('实名提交服务尚未就绪，请保留本机准备状态'));

const receiptOf = (accountId: string) =>
  is
    .record({
      userId: is.equal(accountId),
      requestId: is.readBy(canonicalId),
      /** Once it's 'cancelled', the server refuses the request if it still arrives. */
      state: is.oneOf(['submitted', 'cancelled']),
      profileId: is.nullable(isUuidText),
      submittedAt: is.nullable(isDateTime),
      resolvedAt: isDateTime,
    })
    .where(({ state, profileId, submittedAt }) =>
      [profileId, submittedAt].every((value) => (value === null) === (state === 'cancelled')),
    );
export type KycSubmissionReceipt = Checked<typeof receiptOf>;

/** Null when the server has no record of the request, which doesn't prove that it will never arrive. */
export function parseKycSubmissionReceipt(
  value: unknown,
  { accountId }: FinancialSession,
  requestId: string,
): KycSubmissionReceipt | null {
  if (value === null) return null;
  return receiptOf(accountId)
    .where((receipt) => receipt.requestId === canonicalId(requestId))
    .require(value, refusal('实名原请求回执与当前账号、编号或状态不符'));
}
