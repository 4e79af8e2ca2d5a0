import {
  financialRequest,
  type FinancialSession,
  readFinancial,
} from '../../../core/finance/financialRequest';
import { amountValue, record } from '../../../core/finance/financialValues';
import { isUuidText, isWithdrawalKey } from '../../../core/ids';
import { isSafeInteger, type JsonRecord } from '../../../core/json';
import {
  earningsRead,
  kycRead,
  withdrawalCapability,
  type WithdrawalKind,
  withdrawalRecord,
} from './earningsReads';
import type { PendingWithdrawal } from './withdrawalDraftStore';

/** The replies as they came, so that any change between a check and its confirmation is noticed. */
export interface WithdrawalContext {
  earnings: JsonRecord;
  kyc: JsonRecord | null;
  capability: JsonRecord;
  existing: JsonRecord[];
}

export type Withdrawal = JsonRecord & { id: string; amountMinor: number };

export const withdrawalPrefix = (kind: WithdrawalKind): string => `/me/${kind}-withdrawals`;

export const isClosed = ({ state }: JsonRecord): boolean => state === 'paid' || state === 'rejected';

/** A company's channel may have no maximum. One that isn't an amount counts as none. */
export const channelMaximum = ({ maximumMinor }: JsonRecord): number | null =>
  isSafeInteger(maximumMinor, 0) ? maximumMinor : null;

export async function readWithdrawalContext(
  scope: FinancialSession,
  kind: WithdrawalKind,
  signal: AbortSignal,
  isCurrent?: () => boolean,
): Promise<WithdrawalContext> {
  const { accountId } = scope;
  const prefix = withdrawalPrefix(kind);
  const read = <T>(path: string, parse: (reply: unknown) => T) =>
    readFinancial(scope, 'account', path, signal, parse, isCurrent);
  const [earnings, kyc, capability, existing] = await Promise.all([
    read('/me/earnings', (reply) => earningsRead(reply, accountId) && record(reply)),
    read('/me/kyc', (reply) => kycRead(reply, accountId) && record(reply)),
    read(`${prefix}/capabilities`, (reply) => withdrawalCapability(reply, kind) && record(reply)),
    read(prefix, (reply) => {
      if (!Array.isArray(reply)) throw new Error('原申请记录暂时无法读取，请先核对');
      return reply.map((row) => withdrawalRecord(row, kind, accountId) && record(row));
    }),
  ]);
  return { earnings, kyc, capability, existing };
}

export function checkWithdrawalEligibility(
  { earnings, kyc, capability, existing }: WithdrawalContext,
  kind: WithdrawalKind,
  amountMinor: number,
): void {
  const isPersonal = kind === 'personal';
  if (!capability.enabled) throw new Error('当前出款渠道尚未开放，可先保留申请草稿');
  if (earnings.withdrawalRestricted) throw new Error('当前账户限制提现，请先核对限制原因');
  if (kyc?.status !== 'approved' || kyc.changePending || kyc.type !== (isPersonal ? 'personal' : 'company')) {
    throw new Error('请先完成对应主体实名认证及变更审核');
  }
  if (
    amountMinor < amountValue(capability.minimumMinor) ||
    amountMinor > (channelMaximum(capability) ?? Infinity)
  ) {
    throw new Error('申请金额不符合当前渠道范围，请按页面显示的范围修改');
  }
  if (amountMinor > amountValue(earnings.withdrawableMinor)) {
    throw new Error('申请金额超过当前可提现参考额，请重新核对');
  }
  if (isPersonal && !existing.every(isClosed)) {
    throw new Error('已有待处理个人申请，请先核对原申请，不要另开新单');
  }
}

/** The reply, if it is the application of this very request. */
export function checkedWithdrawal(
  reply: unknown,
  kind: WithdrawalKind,
  { accountId }: FinancialSession,
  { amountMinor, withdrawalId }: PendingWithdrawal,
): Withdrawal {
  const { id } = withdrawalRecord(reply, kind, accountId);
  const row = record(reply);
  if (!isUuidText(id) || row.amountMinor !== amountMinor || (withdrawalId ?? id) !== id) {
    throw new Error('原申请返回内容尚未核对一致，请勿重复提交');
  }
  return { ...row, id, amountMinor };
}

export async function queryWithdrawal(
  scope: FinancialSession,
  kind: WithdrawalKind,
  pending: PendingWithdrawal,
  signal: AbortSignal,
  isCurrent?: () => boolean,
): Promise<Withdrawal> {
  if (!isUuidText(pending.withdrawalId)) {
    throw new Error('暂未取得原申请编号，只能按原请求继续核对，不能另开新单');
  }
  const path = `${withdrawalPrefix(kind)}/${pending.withdrawalId}`;
  const parse = (reply: unknown) => checkedWithdrawal(reply, kind, scope, pending);
  return readFinancial(scope, 'account', path, signal, parse, isCurrent);
}

/** A request without an id may be sent again: the server answers its key with the first application. */
export async function submitWithdrawal(
  scope: FinancialSession,
  kind: WithdrawalKind,
  pending: PendingWithdrawal,
  signal: AbortSignal,
  writesEnabled: boolean,
  isCurrent?: () => boolean,
): Promise<Withdrawal> {
  if (!writesEnabled) throw new Error('本版尚未开放提交，可先保留草稿并核对申请条件');
  if (pending.withdrawalId) return queryWithdrawal(scope, kind, pending, signal, isCurrent);
  const { amountMinor, idempotencyKey } = pending;
  if (!isWithdrawalKey(idempotencyKey) || !isSafeInteger(amountMinor, 1)) {
    throw new Error('原申请记录暂时无法确认');
  }
  const body = JSON.stringify({ amountMinor, idempotencyKey });
  const options = { method: 'POST', body, signal, retryCount: 0 };
  const reply = await financialRequest(scope, withdrawalPrefix(kind), options, isCurrent);
  return checkedWithdrawal(reply, kind, scope, pending);
}
