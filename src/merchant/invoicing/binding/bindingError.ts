import { fieldsOf } from '../../../core/request/apiError';

export type BindingFailureReason =
  | 'invalid'
  | 'stale'
  | 'disabled'
  | 'busy'
  | 'session'
  | 'permission'
  | 'unavailable'
  | 'conflict'
  | 'pending'
  | 'storage'
  | 'confirmation';

/** Whatever goes wrong with a seller binding. Its message is shown as it stands. */
export class InvoiceSellerBindingError extends Error {
  override readonly name = 'InvoiceSellerBindingError';
  readonly reason: BindingFailureReason;
  readonly status: number | null;

  constructor(reason: BindingFailureReason, message: string, status: number | null = null) {
    super(message);
    this.reason = reason;
    this.status = status;
  }
}

export const invalidBinding = () =>
  new InvoiceSellerBindingError('invalid', '开票绑定资料暂时无法确认，请刷新或联系平台');

export const staleBinding = () =>
  new InvoiceSellerBindingError('stale', '账号、社群或页面已变化，请重新进入后核对原申请');

export const bindingConflict = (message: string) => new InvoiceSellerBindingError('conflict', message, 409);

const UNAVAILABLE = '开票绑定服务暂不可用，请稍后查询或联系平台';

/** The error for a request of the binding itself that has failed. */
export function bindingFailure(failure: unknown): InvoiceSellerBindingError {
  switch (fieldsOf(failure).status) {
    case 400:
      return new InvoiceSellerBindingError('invalid', '申请信息未通过校验，请刷新后重新确认', 400);
    case 401:
      return new InvoiceSellerBindingError('session', '登录已失效，请重新登录后核对原申请', 401);
    case 403:
      return new InvoiceSellerBindingError('permission', '当前账号没有该社群的开票绑定权限', 403);
    case 404:
      return new InvoiceSellerBindingError('unavailable', UNAVAILABLE, 404);
    case 409:
      return bindingConflict('申请版本或经营主体已变化，请刷新核对原申请');
    default:
      return new InvoiceSellerBindingError('pending', '结果暂未确认，请查询或继续原申请，不要重复提交');
  }
}

/** What a panel says of a failure. Only its own reads of the access context fail with other errors. */
export function bindingSentence(error: unknown, own: { forbidden: string; otherwise: string }): string {
  if (error instanceof InvoiceSellerBindingError) return error.message;
  const { status } = fieldsOf(error);
  if (status === 401) return '登录已失效，请重新登录后查询原申请';
  if (status === 403) return own.forbidden;
  return status === 404 ? UNAVAILABLE : own.otherwise;
}
