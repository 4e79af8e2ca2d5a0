import { fieldsOf } from '../../core/request/apiError';

/** Its message is the sentence to show. */
export class PersonalReferralError extends Error {}

/** The answer to a request that another has superseded. Nobody shows it. */
export class PersonalReferralRetiredError extends PersonalReferralError {
  constructor() {
    super('当前请求已失效，请重新查询');
  }
}

export const REFERRAL_CLOSED = '个人邀请服务暂未开放';

const DENIALS = new Map<unknown, string>([
  [401, '登录已失效，请重新登录'],
  [403, '暂时无权使用个人推广'],
  [503, REFERRAL_CLOSED],
]);

export const isDenial = (status: unknown): status is number => DENIALS.has(status);

export function personalReferralMessage(error: unknown): string {
  const own = error instanceof PersonalReferralError ? error.message : null;
  return DENIALS.get(fieldsOf(error).status) ?? own ?? '操作未完成，请重新查询；不会自动重试开通';
}
