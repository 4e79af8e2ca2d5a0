import { fieldsOf } from '../../../core/request/apiError';
import { createScopedPaidPostRequest } from '../../../core/request/scopedRequest';
import { accessContextPath } from '../../../core/session/memberAccess';
import { grantedAccess, holdsActively } from '../../../core/session/requireRight';
import { is } from '../../../core/shape';
import type { MerchantPorts } from '../../merchantPorts';
import { merchantScope } from '../../merchantScope';
import { accessLossSentence, invalidRefund, OwnerRefundFailure } from './ownerRefundFailure';
import { readLowerCaseId } from './ownerRefundReview';

export interface OwnerRefundPorts extends MerchantPorts {
  /** Called before the failure is thrown, so that the screen can clear what it shows. */
  onAccessDenied?: (status: 401 | 403) => void;
  enabled?: boolean;
  writesEnabled?: boolean;
}

function failureOf(status: unknown): OwnerRefundFailure {
  if (status === 404) return new OwnerRefundFailure('unavailable', '原退款核对服务尚未可用，请稍后再试');
  return status === 409
    ? new OwnerRefundFailure('conflict', '退款资料或原决定已变化，请重新核对；未确认的原请求仍会保留')
    : new OwnerRefundFailure('unknown', '本次结果尚未确认，请核对原请求，不会自动重提');
}

/** One reviewer in one community, with the requests that only they may make. */
export function createOwnerRefundScope(ports: OwnerRefundPorts) {
  const scope = merchantScope({
    accountId: readLowerCaseId(ports.accountId),
    communityId: readLowerCaseId(ports.communityId),
    apiUrl: ports.apiUrl,
  });
  const token = is.filled(20_000).require(ports.token, invalidRefund);
  const request = createScopedPaidPostRequest(ports);

  function check(signal?: AbortSignal): void {
    if (ports.isCurrent() && !signal?.aborted) return;
    throw new OwnerRefundFailure('retired', '当前页面已变化，请重新进入原退款');
  }

  function denial(status: 401 | 403): OwnerRefundFailure {
    ports.onAccessDenied?.(status);
    return new OwnerRefundFailure('denied', accessLossSentence(status));
  }

  /** A request with a body is a POST. */
  async function call(path: string, signal?: AbortSignal, body?: string): Promise<unknown> {
    const method = body === undefined ? 'GET' : 'POST';
    check(signal);
    try {
      return await request(path, { method, body, signal, retryCount: 0, cache: 'no-store' }, token);
    } catch (failure) {
      check(signal);
      const { status } = fieldsOf(failure);
      throw status === 401 || status === 403 ? denial(status) : failureOf(status);
    }
  }

  async function authorize(signal?: AbortSignal): Promise<void> {
    const context = await call(accessContextPath(scope.communityId), signal);
    if (!grantedAccess(context, scope, holdsActively('finance.manage'))) throw denial(403);
    check(signal);
  }

  /** Hands out what was read only if the right held before and after. */
  async function read<T>(path: string, reader: (reply: unknown) => T, signal?: AbortSignal): Promise<T> {
    await authorize(signal);
    const value = reader(await call(path, signal));
    await authorize(signal);
    return value;
  }

  return { ...scope, token, storage: ports.storage, check, call, authorize, read };
}
export type OwnerRefundScope = ReturnType<typeof createOwnerRefundScope>;
