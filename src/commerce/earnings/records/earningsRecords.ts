import { isIsoDateTime } from '../../../core/dateTime';
import { isSafeInteger } from '../../../core/json';
import { UserInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { anyRecord, orSay, readerOf } from './refusals';

/** How money is paid out today. Older withdrawals don't say which of the two they were. */
export type WithdrawalKind = 'personal' | 'company';
export type WithdrawalSource = 'legacy' | WithdrawalKind;

const INCOMPLETE = '收益记录信息暂不完整，请重新加载';
export const WITHDRAWAL_INCOMPLETE = '提现记录信息暂不完整，请重新加载';

const fieldsIn = readerOf(anyRecord, INCOMPLETE);
const text = readerOf(is.either(isFilledText), INCOMPLETE);
const time = (value: unknown) =>
  readerOf(is.either(isIsoDateTime), '收益记录日期暂不完整，请重新加载')(text(value));

/** An amount that makes no sense is never shown as a figure, and doesn't hide the others. */
export const confirmedEarningsAmount = (value: unknown): number | null =>
  isSafeInteger(value, 0) ? value : null;
const amount = is.readBy(confirmedEarningsAmount);

const summary = is.record({
  pendingMinor: amount,
  reserveMinor: amount,
  withdrawableMinor: amount,
  withdrawnMinor: amount,
  negativeMinor: amount,
  withdrawalRestricted: is.readBy(is.boolean.read),
});
export type AndroidEarningsSummary = Checked<typeof summary>;

export function readAndroidEarningsSummary(reply: unknown, accountId: string): AndroidEarningsSummary {
  if (fieldsIn(reply).ownerUserId !== accountId) throw new UserInputError('收益账户发生变化，请重新进入');
  return readerOf(summary, INCOMPLETE)(reply);
}

export interface AndroidWithdrawalRecord {
  id: string;
  withdrawalNo: string;
  source: WithdrawalSource;
  status: string;
  createdAt: string;
  paidAt: string | null;
  /** What was applied for, before tax. */
  amountMinor: number | null;
  taxWithheldMinor: number | null;
  otherTaxesMinor: number | null;
  feeMinor: number | null;
  netPayoutMinor: number | null;
  taxState: string | null;
  recipientMasked: string | null;
}

function termsOf(source: WithdrawalSource, accountId: string) {
  const userId = orSay(is.equal(accountId), '提现记录归属不匹配，请重新进入');
  const revision = is.integer(1);
  if (source === 'legacy') return is.record({ userId });
  if (source === 'personal') return is.record({ userId, revision, canConfirm: is.boolean });
  return is.record({ revision, personalTaxMinor: orSay(is.equal(0), '企业提现税务信息待确认，请重新加载') });
}

export function readAndroidWithdrawalRecord(
  reply: unknown,
  accountId: string,
  source: WithdrawalSource = 'legacy',
): AndroidWithdrawalRecord {
  const fields = fieldsIn(reply);
  if (!termsOf(source, accountId).read(fields)) throw new UserInputError(WITHDRAWAL_INCOMPLETE);
  const isLegacy = source === 'legacy';
  const isPersonal = source === 'personal';
  return {
    id: text(fields.id),
    withdrawalNo: text(fields.withdrawalNo),
    source,
    status: text(isLegacy ? fields.status : fields.state),
    createdAt: time(fields.createdAt),
    paidAt: (fields.paidAt ?? null) === null ? null : time(fields.paidAt),
    amountMinor: confirmedEarningsAmount(fields.amountMinor),
    taxWithheldMinor: confirmedEarningsAmount(isLegacy ? fields.taxWithheldMinor : fields.personalTaxMinor),
    otherTaxesMinor: isPersonal ? confirmedEarningsAmount(fields.otherTaxesMinor) : null,
    feeMinor: isLegacy ? confirmedEarningsAmount(fields.feeMinor) : null,
    netPayoutMinor: confirmedEarningsAmount(fields.netPayoutMinor),
    taxState: isPersonal ? text(fields.taxState) : null,
    recipientMasked: source === 'company' ? text(fieldsIn(fields.recipient).accountMasked) : null,
  };
}

export interface AndroidWithdrawalCapabilities {
  source: WithdrawalKind;
  enabled: boolean;
  minimumMinor: number;
  /** Companies have no limit. */
  maximumMinor: number | null;
  nativeEnabled: boolean | null;
}

const SERVICE_INCOMPLETE = '提现服务信息暂不完整，请重新加载';
const service = {
  enabled: is.boolean,
  currency: is.equal('CNY'),
  minimumMinor: is.integer(1),
  singleAdminReview: is.equal(true),
};
const personalService = is
  .record({
    ...service,
    payoutMethod: is.equal('personal_wechat'),
    nativeEnabled: is.boolean,
    maximumMinor: is.integer(),
  })
  .where(({ minimumMinor, maximumMinor }) => minimumMinor <= maximumMinor);
const companyService = is.record({
  ...service,
  payoutMethod: is.equal('manual_corporate_bank'),
  personalTaxWithholding: is.equal(false),
  invoiceBeforePayout: is.equal(true),
});

export function readAndroidWithdrawalCapabilities(
  reply: unknown,
  source: WithdrawalKind,
): AndroidWithdrawalCapabilities {
  const fields = fieldsIn(reply);
  const { enabled, minimumMinor, maximumMinor, nativeEnabled } =
    source === 'personal'
      ? readerOf(personalService, SERVICE_INCOMPLETE)(fields)
      : { ...readerOf(companyService, SERVICE_INCOMPLETE)(fields), maximumMinor: null, nativeEnabled: null };
  return { source, enabled, minimumMinor, maximumMinor, nativeEnabled };
}

const verification = is.record({
  id: is.string,
  status: is.string,
  type: is.string,
  legalNameMasked: is.string,
  payoutAccountMasked: is.string,
  changePending: is.boolean,
});
/** Who is paid, as the platform has checked it. */
export type PayeeVerification = Checked<typeof verification>;

export const readPayeeVerification = (reply: unknown): PayeeVerification | null =>
  (reply ?? null) === null ? null : readerOf(verification, '认证信息暂不完整，请重新加载')(reply);
