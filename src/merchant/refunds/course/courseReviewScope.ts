/*
 * Binds requests to one account, community and server, and stops work once that binding no longer
 * holds. `ask` confirms the session's account, then `send` makes the call with a check of `active`
 * on either side. `review` and `queue` read through `ask` and validate the reply, while the
 * journal and the decision requests build on the same scope.
 */
import { isUuidText } from '../../../core/ids';
import { isKeyOf, isSafeInteger, recordOf } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { type CourseRefundStatus, refundStatusLabels } from '../../../courses/refund/refundRequest';
import { QUEUE_PAGE_SIZE, readCourseRefundQueue } from './courseRefundQueue';
import { readCourseRefundReview, recordError } from './courseRefundReview';

export interface CourseRefundManagementInputs {
  api: string;
  accountId: string;
  communityId: string;
  current: () => boolean;
  readEnabled: () => boolean;
  writeEnabled: () => boolean;
  key: () => string;
  storage: {
    getItem: (key: string) => Promise<string | null>;
    setItem: (key: string, text: string) => Promise<void>;
  };
  request: Send;
}

/**
 * A class of its own, so that the panel can treat it like an expired login.
 */
export class CourseRefundIdentityError extends Error {
  override name = 'CourseRefundIdentityError';
  constructor() {
    super('当前账号未确认，请重新登录后查询');
  }
}

/**
 * Drops one trailing slash, so a base ending in `/api/` and one ending in `/api` give the same
 * owner and find the same record. A query, a fragment or an `@` is refused.
 */
function apiIdentity(api: string): string {
  const { protocol, search, hash, href } = new URL(api);
  if (protocol !== 'https:' || search || hash || api.includes('@')) throw recordError();
  return href.replace(/\/$/, '');
}

/** One operator in one community: who may ask, and what they can read without a record. */
export function createCourseReviewScope(inputs: CourseRefundManagementInputs) {
  const { accountId, communityId } = inputs;
  if (!isUuidText(accountId) || !isUuidText(communityId)) throw recordError();
  const owner = { api: apiIdentity(inputs.api), accountId, communityId };
  const base = `/communities/${communityId}/course-diamond-refund-requests`;

  // Throws instead of returning false, so a caller stops at once. Reading is the default; writing
  // needs both switches on.
  function active(signal: AbortSignal | undefined, access: 'read' | 'write' = 'read'): void {
    if (!inputs.current() || signal?.aborted) throw new Error('账号、社群或页面已变化，请重新进入后查询');
    if (!inputs.readEnabled() || (access === 'write' && !inputs.writeEnabled())) {
      throw new Error('课程退钻审核暂不可用，原记录已保留');
    }
  }

  async function send(path: string, signal?: AbortSignal, body?: object): Promise<unknown> {
    const access = body ? 'write' : 'read';
    const content = body ? { method: 'POST', body: JSON.stringify(body) } : { method: 'GET' };
    active(signal, access);
    // Without automatic retries, a second POST comes from an explicit retry, which looks the
    // decision up first.
    const reply = await inputs.request(path, { ...content, retryCount: 0, cache: 'no-store', signal });
    // The account or page may have changed during the wait, and the reply must not reach what
    // replaced it. A decision already sent stays recorded and can be looked up.
    active(signal, access);
    return reply;
  }

  /** A request with a body is a POST. Each one first makes sure whose session it goes out in. */
  async function ask(path: string, signal?: AbortSignal, body?: object): Promise<unknown> {
    // Runs before each call, so a decision is not posted when the session answers with another
    // account.
    if (recordOf(await send('/auth/me', signal)).id !== accountId) throw new CourseRefundIdentityError();
    return send(base + path, signal, body);
  }

  async function review(requestId: string, signal?: AbortSignal) {
    if (!isUuidText(requestId)) throw recordError();
    return readCourseRefundReview(await ask(`/${requestId}/review`, signal), requestId);
  }

  async function queue(page = 1, status: CourseRefundStatus = 'pending', signal?: AbortSignal) {
    if (!isSafeInteger(page, 1, 100_000) || !isKeyOf(refundStatusLabels, status)) throw recordError();
    const reply = await ask(`/page?page=${page}&pageSize=${QUEUE_PAGE_SIZE}&status=${status}`, signal);
    return readCourseRefundQueue(reply, { communityId, status, page });
  }

  // Names both the storage slot and the queue of operations. Another order or spelling here would
  // leave existing records unfound.
  const text = JSON.stringify([owner.api, accountId, communityId]);
  return { owner, text, storage: inputs.storage, active, ask, review, queue };
}
export type CourseReviewScope = ReturnType<typeof createCourseReviewScope>;
