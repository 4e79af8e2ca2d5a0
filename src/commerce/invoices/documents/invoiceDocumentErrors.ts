import { isOneOf } from '../../../core/json';
import { fieldsOf } from '../../../core/request/apiError';

export const DOCUMENT_UNAVAILABLE = '电子票据暂时无法打开，请刷新记录后重试。';

export class InvoiceDocumentAccessError extends Error {
  override name = 'InvoiceDocumentAccessError';
  readonly status?: 401 | 403;
  readonly reason?: 'short_lived_grant_required';

  constructor(
    message = DOCUMENT_UNAVAILABLE,
    facts: Pick<InvoiceDocumentAccessError, 'status' | 'reason'> = {},
  ) {
    super(message);
    this.status = facts.status;
    this.reason = facts.reason;
  }
}

export class InvoiceFileCleanupError extends Error {
  override name = 'InvoiceFileCleanupError';

  constructor() {
    super('原票清理未确认，请检查所选保存位置');
  }
}

export const noAccess = () => new InvoiceDocumentAccessError();

/** The status with which the server has refused the member, if it has. */
export function refusalOf(failure: unknown): 401 | 403 | undefined {
  const { status } = fieldsOf(failure);
  return isOneOf([401, 403] as const, status) ? status : undefined;
}
