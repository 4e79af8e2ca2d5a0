import { isOneOf } from '../../../../core/json';
import { fieldsOf } from '../../../../core/request/apiError';

type FailureKind = 'invalid' | 'changed' | 'unavailable' | 'pending' | 'inactive';

/** Its message is shown as it is. */
export class MerchantDraftV1Error extends Error {
  constructor(
    readonly kind: FailureKind,
    message: string,
  ) {
    super(message);
  }
}

export const invalid = () =>
  new MerchantDraftV1Error('invalid', '原资料或保存回执无法核对，请保留草稿与原请求，不要重复保存。');

export function insist(rule: unknown, kind: FailureKind, sentence: string): asserts rule {
  if (!rule) throw new MerchantDraftV1Error(kind, sentence);
}

/** Turns the failure of a request into one of ours. A server without the endpoint has a sentence of its own. */
export const failingAs =
  (unavailable: string, pending: string) =>
  (error: unknown): never => {
    if (error instanceof MerchantDraftV1Error) throw error;
    insist(!isOneOf([404, 405, 501], fieldsOf(error).status), 'unavailable', unavailable);
    throw new MerchantDraftV1Error('pending', pending);
  };
