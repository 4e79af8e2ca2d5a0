import { isDateTime } from '../../../../core/dateTime';
import { ensure, fault } from '../../../../core/ensure';
import { record } from '../../../../core/finance/financialValues';
import { isLowerCaseUuid, isUuidV4, uuid } from '../../../../core/ids';
import { textDigest } from '../../../../core/journal/fingerprints';
import { isSameJsonText } from '../../../../core/json';
import { type Checked, is } from '../../../../core/shape';
import { verified } from '../../../finance/financialRecords';
import type { FinanceScope } from '../../financeScope';
import { type InvoiceMode, invoiceMode, policyOf } from '../invoiceWorkspace';

const CONTRACT = 'invoice-policy-save-v1';
export const STILL_CONFIRMING = '保存结果还在确认，请先核对上次记录';
const UNPROVEN = '保存结果尚未确认，请先核对上次记录';

export class MerchantPolicyPermissionError extends Error {
  override readonly name = 'MerchantPolicyPermissionError';

  constructor() {
    super('当前账号或社群权限已变化，请重新进入后查看');
  }
}

/** The server counts versions in 32 bits, and a save adds one. */
export const savableVersion = is.integer(1, 2_147_483_646);

/** Requests are compared and hashed as JSON text, so the order of these members is fixed. */
const requestOf = ({ accountId, communityId }: FinanceScope, merchantId: string) =>
  is.record({
    contractVersion: is.equal(CONTRACT),
    actorUserId: is.equal(accountId),
    communityId: is.equal(communityId),
    merchantProfileId: is.equal(merchantId),
    requestKey: is.either(isUuidV4).where(isLowerCaseUuid),
    expectedVersion: savableVersion,
    submittedFields: is.exact({ processingMode: invoiceMode }),
  });
export type MerchantPolicySaveRequest = Checked<typeof requestOf>;

export function checkedRequest(
  value: unknown,
  scope: FinanceScope,
  merchantId: string,
): MerchantPolicySaveRequest {
  record(record(value).submittedFields);
  return requestOf(scope, merchantId).require(value, fault('上次保存记录与当前账号或商户不一致，请保留记录'));
}

export function newMerchantPolicySaveRequest(
  scope: FinanceScope,
  merchantProfileId: string,
  expectedVersion: number,
  processingMode: InvoiceMode,
): MerchantPolicySaveRequest {
  const request = {
    contractVersion: CONTRACT,
    actorUserId: scope.accountId,
    communityId: scope.communityId,
    merchantProfileId,
    requestKey: uuid(),
    expectedVersion,
    submittedFields: { processingMode },
  };
  return checkedRequest(request, scope, merchantProfileId);
}

const nothing = is.equal(null);

const rejection = is.record({
  status: is.equal('rejected'),
  provesNotApplied: is.equal(true),
  rejectionCode: is.oneOf([
    'POLICY_NOT_INITIALIZED',
    'POLICY_VERSION_CONFLICT',
    'POLICY_CONFIGURATION_INVALID',
  ]),
  appliedVersion: nothing,
  policy: nothing,
});

const completionOf = ({ merchantProfileId, expectedVersion, submittedFields }: MerchantPolicySaveRequest) =>
  is.record({
    status: is.equal('completed'),
    provesNotApplied: is.equal(false),
    rejectionCode: nothing,
    appliedVersion: is.equal(expectedVersion + 1),
    policy: policyOf(merchantProfileId).where(
      ({ version, processingMode }) =>
        version === expectedVersion + 1 && processingMode === submittedFields.processingMode,
    ),
  });

export type MerchantPolicySaveReceipt = Checked<typeof rejection> | Checked<typeof completionOf>;

/** The receipt as it came, if it echoes this very request and proves how that ended. */
export async function merchantPolicySaveReceipt(
  value: unknown,
  request: MerchantPolicySaveRequest,
): Promise<MerchantPolicySaveReceipt> {
  const receipt = record(value);
  const { submittedFields: fields, ...identity } = request;
  ensure(
    isSameJsonText(record(receipt.submittedFields), fields) &&
      Object.entries(identity).every(([name, sent]) => receipt[name] === sent) &&
      receipt.requestFingerprint === textDigest(JSON.stringify({ ...identity, fields })) &&
      isDateTime(receipt.completedAt),
    '保存结果与上次记录不一致，请保留记录并联系支持',
  );
  if (receipt.status === 'rejected') return verified(rejection, receipt, UNPROVEN);
  ensure(receipt.status === 'completed', STILL_CONFIRMING);
  record(receipt.policy);
  return verified(completionOf(request), receipt, UNPROVEN);
}
