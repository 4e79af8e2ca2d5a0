import { isSafeInteger } from '../../core/json';
import { PAGE_SIZE, withPageParams } from '../../core/paging/pages';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, ONCE_AND_FRESH } from '../../core/request/scopedRequest';
import {
  isDenial,
  PersonalReferralError,
  PersonalReferralRetiredError,
  REFERRAL_CLOSED,
} from './personalReferralError';
import {
  readInvitedUsersPage,
  readPersonalReferralOverview,
  readPersonalReferralProfile,
  referralFault,
} from './referralRecords';

export interface PersonalReferralOptions extends ClientContext {
  accountId: string;
  enabled: () => boolean;
  onReadFailure?: (error: unknown) => void;
  onAccessDenied?: (status: number) => void;
}

const REFERRAL = '/growth/me/referral';

/** The member's own referral code, and who has registered with it. */
export function createPersonalReferralClient(options: PersonalReferralOptions) {
  const { accountId, token, request, enabled, isCurrent } = options;
  // A request counts only while neither generation has moved.
  let accessGeneration = 0;
  let readGeneration = 0;
  /** The latest overview has found no profile. */
  let mayOpen = false;

  const isWanted = () => enabled() && isCurrent();

  function check(): void {
    if (!enabled()) throw new PersonalReferralError(REFERRAL_CLOSED);
    if (!accountId || !token || !isCurrent()) throw new PersonalReferralError('账号或页面已变化，请重新进入');
  }

  function retireAll(): void {
    accessGeneration += 1;
    mayOpen = false;
  }

  async function send(path: string, init: ApiRequestOptions = { method: 'GET' }): Promise<unknown> {
    check();
    const [access, read] = [accessGeneration, readGeneration];
    const isRetired = () => !isWanted() || access !== accessGeneration || read !== readGeneration;
    const reply = await request(path, { ...init, ...ONCE_AND_FRESH }, token).catch((failure: unknown) => {
      if (isRetired()) throw new PersonalReferralRetiredError();
      const { status } = fieldsOf(failure);
      if (isDenial(status)) {
        retireAll();
        options.onAccessDenied?.(status);
        if (status === 401) options.onSessionExpired?.();
      }
      throw failure;
    });
    if (isRetired()) throw new PersonalReferralRetiredError();
    return reply;
  }

  return {
    async overview() {
      const own = (readGeneration += 1);
      mayOpen = false;
      try {
        const reply = await send(REFERRAL);
        if (own !== readGeneration) throw new PersonalReferralRetiredError();
        const overview = readPersonalReferralOverview(reply);
        mayOpen = overview.profile === null;
        return overview;
      } catch (failure) {
        if (!(failure instanceof PersonalReferralRetiredError) && own === readGeneration && isWanted()) {
          retireAll();
          options.onReadFailure?.(failure);
        }
        throw failure;
      }
    },

    /** Opens the profile. Each overview that found none allows this once. */
    async ensure() {
      check();
      if (!mayOpen) throw new PersonalReferralError('请先重新查询个人推广，再确认开通');
      mayOpen = false;
      return readPersonalReferralProfile(await send(REFERRAL, { method: 'POST', body: '{}' }));
    },

    async invited(page = 1, pageSize = PAGE_SIZE) {
      if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 50)) throw referralFault();
      const reply = await send(withPageParams('/growth/me/invited-users/page', page, pageSize));
      return readInvitedUsersPage(reply, page, pageSize);
    },
  };
}
