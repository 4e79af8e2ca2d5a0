import { type JsonRecord, recordOf } from '../../../core/json';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import { CourseDiamondError } from '../../../courses/purchase/diamond/courseDiamondError';
import type { CourseDiamondScope } from '../../../courses/purchase/diamond/courseDiamondJournal';
import { readCoursePurchase } from '../../../courses/purchase/diamond/readCoursePurchase';

export type CourseRequest = (
  path: string,
  options: ApiRequestOptions & { signal: AbortSignal },
) => Promise<unknown>;

export type CourseRequests = ReturnType<typeof courseRequests>;

/** What one operation asks of the server. Nothing leaves, and no answer counts, once it's no longer current. */
export function courseRequests(
  { accountId, courseId }: CourseDiamondScope,
  request: CourseRequest,
  signal: AbortSignal,
  current: () => boolean,
) {
  const isCurrent = () => !signal.aborted && current();

  function check(): void {
    if (!isCurrent()) throw new CourseDiamondError('retired');
  }

  async function send(path: string, options?: ApiRequestOptions): Promise<unknown> {
    check();
    const reply = await request(path, { ...options, signal, retryCount: 0 });
    check();
    return reply;
  }

  const ofCourse = (path: string) => `/courses/${encodeURIComponent(courseId)}/${path}`;

  return {
    isCurrent,
    check,
    get: (path: string) => send(ofCourse(path)),
    post: (path: string, body: JsonRecord) =>
      send(ofCourse(path), { method: 'POST', body: JSON.stringify(body) }),

    async proveIdentity(): Promise<void> {
      if (recordOf(await send('/auth/me')).id !== accountId) throw new CourseDiamondError('account');
    },

    /** Whether the member still lacks the course, and has a wallet that may pay this many diamonds. */
    async isEligible(diamonds = 0): Promise<boolean> {
      const reader = { accountId, current: isCurrent, request: send };
      const { canLearn, entitlement, wallet } = await readCoursePurchase(reader, courseId);
      const mayPay = !wallet.accountRestricted && wallet.availableDiamonds >= diamonds;
      return mayPay && !canLearn && !entitlement?.active;
    },
  };
}
