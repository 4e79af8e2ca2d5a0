import { isAhead, isDateTime } from '../../../../core/dateTime';
import { ensure } from '../../../../core/ensure';
import { financialRequest } from '../../../../core/finance/financialRequest';
import { record } from '../../../../core/finance/financialValues';
import { isKeyOf, isSameJsonText } from '../../../../core/json';
import { holds, requireRight } from '../../../../core/session/requireRight';
import type { FinanceScope } from '../../financeScope';
import {
  INVOICE_MODES,
  loadMerchantInvoiceWorkspace,
  type MerchantInvoiceWorkspace,
  merchantPolicy,
  workspacePath,
} from '../invoiceWorkspace';
import { merchantPolicySaveStore } from './merchantPolicySaveStore';
import {
  MerchantPolicyPermissionError,
  merchantPolicySaveReceipt,
  type MerchantPolicySaveRequest,
  newMerchantPolicySaveRequest,
} from './policySave';

export const OTHER_MERCHANT = '当前商户已变化，请返回原商户核对保存记录';

export async function requirePolicyReadAccess(
  scope: FinanceScope,
  signal: AbortSignal,
  isCurrent: () => boolean,
  ...alsoNeeded: string[]
): Promise<void> {
  await requireRight(
    (path) => financialRequest(scope, path, { signal, retryCount: 0 }, isCurrent),
    scope,
    (access) => ['finance.manage', ...alsoNeeded].every((capability) => holds(capability)(access)),
    () => new MerchantPolicyPermissionError(),
  );
}

const mayIssueAutomatically = ({ merchant, policy, capability }: MerchantInvoiceWorkspace) =>
  merchant.status === 'active' &&
  merchant.riskStatus === 'clear' &&
  policy.ordinaryEnabled &&
  capability?.status === 'ENABLED' &&
  capability.ordinaryAuthorized &&
  isDateTime(capability.lastSuccessfulSyncAt) &&
  [capability.securityExpiresAt, capability.resourceExpiresAt].every((end) => end === null || isAhead(end));

/** Sends the change once. From `beforeWrite` on, any failure leaves its record pending. */
export async function setMerchantInvoiceMode(
  scope: FinanceScope,
  seen: MerchantInvoiceWorkspace,
  mode: string,
  signal: AbortSignal,
  enabled: boolean,
  isCurrent: () => boolean,
  beforeWrite?: (request: MerchantPolicySaveRequest) => void | Promise<void>,
) {
  ensure(enabled, '本版仅供核对开票策略，尚未开放变更');
  ensure(isKeyOf(INVOICE_MODES, mode), '请选择有效的商户开票方式');
  await requirePolicyReadAccess(scope, signal, isCurrent, 'merchant.manage');
  const fresh = await loadMerchantInvoiceWorkspace(scope, signal, isCurrent);
  const { id } = seen.merchant;
  const expectedVersion = seen.policy.version;
  ensure(
    fresh.merchant.id === id && fresh.policy.version === expectedVersion,
    '开票策略已变化，请保留选择并重新核对',
  );
  ensure(mode === 'MANUAL_REVIEW' || mayIssueAutomatically(fresh), '商户开票授权或普通发票条件尚未确认');

  const request = newMerchantPolicySaveRequest(scope, id, expectedVersion, mode);
  const store = merchantPolicySaveStore(scope, id);
  const goesOn = () => !signal.aborted && isCurrent();
  await store.begin(request);
  await beforeWrite?.(request);
  ensure(goesOn(), '操作已停止，请重新查询原策略');
  const body = JSON.stringify({ processingMode: mode, expectedVersion });
  const options = { method: 'PUT', body, idempotencyKey: request.requestKey, signal, retryCount: 0 };
  const reply = record(await financialRequest(scope, `${workspacePath(scope)}/policy`, options, isCurrent));
  await requirePolicyReadAccess(scope, signal, isCurrent);
  const saveReceipt = await store.resolve(reply.saveReceipt, goesOn);
  const policy = saveReceipt.status === 'completed' ? merchantPolicy(saveReceipt.policy, id) : fresh.policy;
  return { ...fresh, policy, saveReceipt };
}

/** Asks what became of the stored save. "Pending" and "not found" prove nothing, and settle nothing. */
export async function recoverMerchantPolicySave(
  scope: FinanceScope,
  request: MerchantPolicySaveRequest,
  signal: AbortSignal,
  isCurrent: () => boolean,
) {
  ensure(
    request.actorUserId === scope.accountId && request.communityId === scope.communityId,
    '上次保存记录与当前账号或社群不一致，请保留记录',
  );
  const store = merchantPolicySaveStore(scope, request.merchantProfileId);
  ensure(
    isSameJsonText((await store.read())?.request, request),
    '上次保存记录缺少原请求依据，请保留记录并联系支持',
  );
  await requirePolicyReadAccess(scope, signal, isCurrent);
  const workspace = await loadMerchantInvoiceWorkspace(scope, signal, isCurrent);
  ensure(workspace.merchant.id === request.merchantProfileId, OTHER_MERCHANT);
  const path = `${workspacePath(scope)}/policy/save-requests/${encodeURIComponent(request.requestKey)}`;
  const reply = record(
    await financialRequest(scope, path, { signal, cache: 'no-store', retryCount: 0 }, isCurrent),
  );
  await requirePolicyReadAccess(scope, signal, isCurrent);

  const { status, provesNotApplied, mayStartNewIntent } = reply;
  if (status === 'pending' || status === 'not_found') {
    ensure(provesNotApplied === false && mayStartNewIntent === false, '保存结果还在确认，请保留上次记录');
    return { status, provesNotApplied, mayStartNewIntent, workspace } as const;
  }
  const receipt = await merchantPolicySaveReceipt(reply.receipt, request);
  ensure(receipt.status === status, '保存结果与上次记录不一致，请保留原记录');
  await store.resolve(receipt, () => !signal.aborted && isCurrent());
  return { status: receipt.status, receipt, workspace };
}
