import { parseJsonRecord } from '../json';
import {
  corporateWithdrawalRouteCandidate,
  isCorporateWithdrawalOriginalQuery,
  isMoneyWrite,
  isPersonalWithdrawalOriginalQuery,
  isPersonalWithdrawalRead,
  personalWithdrawalRouteCandidate,
} from './internalTransactionBlocker';
import { isReadMethod } from './methods';
import { assertDomesticMutationShape } from './moneyWriteShapes';
import {
  assertCorporateWithdrawalMutationShape,
  assertPersonalWithdrawalApplicationShape,
} from './withdrawalShapes';

export interface TransactionRequest {
  path: string;
  /** The HTTP method, in upper case. */
  method: string;
  /** JSON text; a body of any other kind fits no shape. */
  body?: unknown;
  /** The key that the request carries apart from its body. */
  idempotencyKey?: string;
  token: string;
  /** Whether money writes may be sent at all. */
  enabled: boolean;
  loadToken: () => Promise<string | null>;
}

/** Money moves only for the session that is stored now; the second read sees a change during the first. */
async function confirmToken({ token, loadToken }: TransactionRequest, refusal: string): Promise<void> {
  if (!token || (await loadToken()) !== token || (await loadToken()) !== token) throw new Error(refusal);
}

function assertSameKey({ body, idempotencyKey }: TransactionRequest, refusal: string): void {
  if (idempotencyKey === undefined) return;
  if (parseJsonRecord(body)?.idempotencyKey !== idempotencyKey) throw new Error(refusal);
}

function assertEnabled({ enabled }: TransactionRequest): void {
  if (!enabled) throw new Error('当前安卓内部测试包未开放交易操作');
}

/** Lets reads and writes without money pass, and of the money writes only those the release knows. */
export async function assertDomesticTransactionRequest(request: TransactionRequest): Promise<void> {
  const { path, method, body, idempotencyKey } = request;

  if (isCorporateWithdrawalOriginalQuery(path, method, body)) {
    assertSameKey(request, '企业原申请查询标识不一致，未发送');
    return confirmToken(request, '登录状态已变化，企业原申请查询未发送');
  }

  if (personalWithdrawalRouteCandidate(path)) {
    if (isPersonalWithdrawalRead(path, method)) return;
    if (isPersonalWithdrawalOriginalQuery(path, method, body)) {
      assertSameKey(request, '原申请查询标识不一致，未发送');
      return confirmToken(request, '登录状态已变化，原申请查询未发送');
    }
    assertEnabled(request);
    assertPersonalWithdrawalApplicationShape(path, method, body, idempotencyKey);
    return confirmToken(request, '登录状态已变化，个人提现申请未发送');
  }

  if (!isReadMethod(method) && corporateWithdrawalRouteCandidate(path)) {
    assertEnabled(request);
    assertCorporateWithdrawalMutationShape(path, method, body, idempotencyKey);
    return confirmToken(request, '登录状态已变化，企业提现请求未发送');
  }

  if (!isMoneyWrite(path, method)) return;
  assertEnabled(request);
  assertDomesticMutationShape(path, method, body, idempotencyKey);
  return confirmToken(request, '登录状态已变化，交易未发送');
}
