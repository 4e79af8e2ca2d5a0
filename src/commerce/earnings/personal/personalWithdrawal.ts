import { isVersionedUuid } from '../../../core/ids';
import { UserInputError } from '../../../core/messages/inputErrors';
import { yuanToFen } from '../../../core/money';
import { type Checked, is } from '../../../core/shape';
import {
  readAndroidEarningsSummary,
  readAndroidWithdrawalCapabilities,
  readAndroidWithdrawalRecord,
} from '../records/earningsRecords';
import { anyRecord, readerOf, saying } from '../records/refusals';
import { TAX_STATES, WITHDRAWAL_STATES } from '../records/withdrawalLabels';

export const PERSONAL_PATH = '/me/personal-withdrawals';

export const personalSessionEnded = saying('个人提现会话已结束，请重新进入');
export const personalObject = readerOf(anyRecord, '个人提现信息不完整，请重新加载');

const withdrawal = is.record({
  id: isVersionedUuid,
  withdrawalNo: is.string,
  state: is.keyOf(WITHDRAWAL_STATES.personal),
  amountMinor: is.integer(1),
  personalTaxMinor: is.integer(0),
  otherTaxesMinor: is.integer(0),
  netPayoutMinor: is.integer(0),
  taxState: is.keyOf(TAX_STATES),
  reviewNote: is.nullable(is.string),
});
export type PersonalWithdrawal = Checked<typeof withdrawal>;

/** The reply, if it's about the very withdrawal that this phone has written down. */
export function readPersonalWithdrawal(
  reply: unknown,
  accountId: string,
  original: { amountMinor: number; withdrawalId: string | null },
): PersonalWithdrawal {
  readAndroidWithdrawalRecord(personalObject(reply), accountId, 'personal');
  return withdrawal
    .where(
      ({ id, amountMinor }) => amountMinor === original.amountMinor && id === (original.withdrawalId ?? id),
    )
    .require(reply, saying('原申请回包不匹配，保留原申请等待核对'));
}

export const personalApplicationTerminal = ({ state }: Pick<PersonalWithdrawal, 'state'>): boolean =>
  state === 'paid' || state === 'paid_tax_review' || state === 'rejected';

export const personalApplicationAmount = (text: string): number | null =>
  yuanToFen(text, { min: 1, digits: 13 });

export type PersonalWithdrawalEligibility = ReturnType<typeof readPersonalEligibility>;

export function readPersonalEligibility(
  replies: { capability: unknown; kyc: unknown; earnings: unknown },
  accountId: string,
) {
  const capability = readAndroidWithdrawalCapabilities(replies.capability, 'personal');
  const accountBalance = readAndroidEarningsSummary(replies.earnings, accountId);
  const payee = replies.kyc === null ? null : personalObject(replies.kyc);
  if (payee && payee.userId !== accountId) throw new UserInputError('收益方认证归属不匹配，请重新进入');
  const { withdrawableMinor, withdrawalRestricted } = accountBalance;
  const isVerified =
    payee?.type === 'personal' && payee.status === 'approved' && payee.changePending === false;
  const eligible =
    capability.enabled && isVerified && withdrawalRestricted === false && withdrawableMinor !== null;
  return { capability, eligible, withdrawableMinor, accountBalance };
}
