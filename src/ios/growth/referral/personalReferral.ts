import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { shutFlag } from '../../../core/release/shutFlag';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import { fieldsOf } from '../../../core/request/apiError';
import {
  personalReferralOverview,
  personalReferralPreview,
  type PersonalReferralProfile,
} from './referralReplies';

/** Shuts all that leads outwards: copying, sharing and the poster. Reading and opening a referral work without it. */
export const personalReferralsEnabled = shutFlag('personalReferralsEnabled');

/** This build takes no referral from an incoming link, and sends none with a registration. */
export const personalReferralLink = (_link: unknown) => null;
export const registrationReferralInput = (_code: unknown, _consent: unknown) => ({});

export const REFERRAL_PATH = '/growth/me/referral';
const EXPIRED = '登录已失效，请重新登录';

export class PersonalReferralAccessError extends Error {
  readonly status: number;

  constructor(status: number) {
    super(status === 401 ? EXPIRED : '当前无法读取个人邀请资料，请重新核对');
    this.status = status;
  }
}

export async function requestPersonalReferral(
  path: string,
  options: ApiRequestOptions,
  token: string | undefined,
  isCurrent: () => boolean,
): Promise<unknown> {
  const isValid = () => isCurrent() && !options.signal?.aborted;
  const check = () => ensure(isValid(), '个人邀请页面已变化');
  check();
  try {
    const reply = await apiRequest(path, { ...options, suppressSessionExpiry: true, retryCount: 0 }, token);
    check();
    return reply;
  } catch (failure) {
    const { status } = fieldsOf(failure);
    if (!isValid() || (status !== 401 && status !== 403)) throw failure;
    if (token && status === 401)
      notifySessionExpiredFromExternal(EXPIRED, 'PERSONAL_REFERRAL_SESSION_EXPIRED');
    throw new PersonalReferralAccessError(status);
  }
}

export interface ReferralCall {
  token: string;
  signal: AbortSignal;
  isCurrent: () => boolean;
}

export const readReferralOverview = async ({ token, signal, isCurrent }: ReferralCall) =>
  personalReferralOverview(await requestPersonalReferral(REFERRAL_PATH, { signal }, token, isCurrent));

/** Nothing is passed on to others unless it's still the member's own, and a stranger can open it. */
export async function confirmReferral(shown: PersonalReferralProfile, call: ReferralCall, changed: string) {
  const { profile } = await readReferralOverview(call);
  // The link holds the code.
  ensure(profile?.referralUrl === shown.referralUrl && profile.displayName === shown.displayName, changed);
  const { referralCode } = profile;
  const { signal, isCurrent } = call;
  const preview = await requestPersonalReferral(
    `/referrals/${referralCode}`,
    { signal },
    undefined,
    isCurrent,
  );
  personalReferralPreview(preview, referralCode);
  return profile;
}
