import { apiRequest, notifySessionExpiredFromExternal } from '../api';
import { fault } from '../ensure';
import type { ApiRequest, ApiRequestOptions } from '../request/apiClient';
import { fieldsOf } from '../request/apiError';
import type { Send } from '../request/scopedRequest';
import { holds, requireRight, type Right } from '../session/requireRight';

export interface FinancialSession {
  token: string;
  accountId: string;
  communityId?: string;
  /** In the place of `apiRequest`. Tests walk the writes that its guard refuses with it. */
  request?: ApiRequest;
}

/** Whose records are read: the member's own, a community's, or those of its merchant. */
export type FinancialGate = 'account' | 'finance' | 'merchant';

export type IsCurrent = () => boolean;
const always: IsCurrent = () => true;

/** Sends only while the operation lasts, and reports an expired login itself. */
export async function financialRequest(
  { token, request = apiRequest }: Pick<FinancialSession, 'token' | 'request'>,
  path: string,
  options: ApiRequestOptions & { signal: AbortSignal },
  isCurrent = always,
): Promise<unknown> {
  const { signal } = options;
  if (signal.aborted || !isCurrent()) throw new Error('本次操作已停止，请核对原记录');
  try {
    return await request(path, { ...options, suppressSessionExpiry: true }, token);
  } catch (error) {
    if (fieldsOf(error).status === 401 && !signal.aborted && isCurrent()) {
      notifySessionExpiredFromExternal('登录已失效，请重新登录', 'FINANCIAL_SESSION_EXPIRED');
    }
    throw error;
  }
}

const GATES: Record<FinancialGate, Right> = {
  account: () => true,
  finance: holds('finance.manage'),
  merchant: (access) => GATES.finance(access) && holds('merchant.open', 'merchant.manage')(access),
};

/** Proves from a fresh access context that the account may still see these records. */
export async function verifyAccess(
  session: FinancialSession,
  signal: AbortSignal,
  gate: FinancialGate,
  isCurrent = always,
): Promise<void> {
  const { token, accountId } = session;
  if (!token || !accountId || signal.aborted) throw new Error('请重新登录后查看');
  const send: Send = (path) => financialRequest(session, path, { signal, retryCount: 0 }, isCurrent);
  const changed = fault('当前账号或社群权限已变化，请重新进入后查看');
  await requireRight(send, session, (access) => !signal.aborted && GATES[gate](access), changed);
}

/** A read between two proofs of access: nothing shows that the user lost the right to see meanwhile. */
export async function readFinancial<T>(
  session: FinancialSession,
  gate: FinancialGate,
  path: string,
  signal: AbortSignal,
  parse: (reply: unknown) => T,
  isCurrent = always,
): Promise<T> {
  await verifyAccess(session, signal, gate, isCurrent);
  const value = parse(await financialRequest(session, path, { signal, retryCount: 0 }, isCurrent));
  await verifyAccess(session, signal, gate, isCurrent);
  if (signal.aborted) throw new Error('本次读取已取消');
  return value;
}
