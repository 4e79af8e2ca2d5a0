type FailureKind = 'invalid' | 'conflict' | 'unavailable' | 'unknown' | 'denied' | 'retired';

/** Its message is the sentence to show. */
export class OwnerRefundFailure extends Error {
  readonly kind: FailureKind;

  constructor(kind: FailureKind, message: string) {
    super(message);
    this.kind = kind;
  }
}

export const invalidRefund = () => new OwnerRefundFailure('invalid', '原退款资料暂时无法核实，请重新核对');

export const accessLossSentence = (status: 401 | 403) =>
  status === 401 ? '登录已失效，请重新登录' : '未获得退款审核权限，请联系社群主';

export const ownerRefundSentence = (error: unknown, otherwise: string): string =>
  error instanceof OwnerRefundFailure ? error.message : otherwise;
