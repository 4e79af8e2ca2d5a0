/*
 * Lists the applications to a community and decides on one of them. `list` hands on a page as the
 * server answers it. `review` checks the input and the capability, posts the decision and then
 * searches the pages with `find`, so what it returns is the application from the list and not the
 * answer to the post. The lock that keeps two reviews apart is up to the caller.
 */
import { nativeEntityId } from '../../core/ids';
import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import type { MembershipRequests } from './createMembershipRequests';
import { isJoinApplicationStatus } from './joinApplication';

const PAGE_SIZE = 100;
/**
 * With 100 to a page, `find` looks through at most 2000 applications.
 */
const MAX_PAGES = 20;

/** What a community's managers do with applications to join it. */
export function createApplicationReview(requests: MembershipRequests, communityId: string) {
  const { get, post, requireCapability } = requests;
  const page = (status: string, number: number, pageSize: number, signal?: AbortSignal) =>
    get(withPageParams(`/join-applications/page?status=${status}`, number, pageSize), signal);

  // Takes the sentence from its caller because `review` asks twice, before the decision and after
  // it.
  const assertReviewer = (refusal: string) =>
    requireCapability('members.manage', () => new NonpaymentInputError(refusal));

  async function find(id: string): Promise<JsonRecord | null> {
    for (let number = 1; number <= MAX_PAGES; number++) {
      const reply = await page('all', number, PAGE_SIZE);
      const { items, total } = recordOf(reply);
      const found: unknown = Array.isArray(items)
        ? items.find((item) => isRecord(item) && item.id === id)
        : null;
      if (isRecord(found)) return found;
      // With a total of 250 the search goes on after pages 1 and 2 (100 and 200) and ends after
      // page 3 (300). The negated form also ends it when the total is missing: the comparison with
      // NaN is false.
      if (!(number * PAGE_SIZE < Number(total))) return null;
    }
    return null;
  }

  return {
    async list(status: string, number: number, pageSize: number, signal?: AbortSignal): Promise<unknown> {
      // The status goes into the query as it is, so only "all" and the known ones get through.
      const isList = status === 'all' || isJoinApplicationStatus(status);
      if (!isList || !isSafeInteger(number, 1) || !isSafeInteger(pageSize, 1, 100)) {
        throw new NonpaymentInputError('申请筛选参数无效');
      }
      return page(status, number, pageSize, signal);
    },

    /** Answers the application as a later look at the list shows it. */
    async review(applicationId: string, decision: string, typedReason: string): Promise<JsonRecord> {
      // The lengths below are those of the trimmed reason: one character between spaces is too
      // short for a rejection. An approval may go without a reason.
      const reason = typedReason.trim();
      if ((decision !== 'approved' && decision !== 'rejected') || reason.length > 500) {
        throw new NonpaymentInputError('审核参数无效');
      }
      if (decision === 'rejected' && reason.length < 2) {
        throw new NonpaymentInputError('拒绝申请请填写至少两个字的原因');
      }
      await assertReviewer('未获得授权，请联系管理员或社群主');

      const id = nativeEntityId(applicationId);
      // Serves both the answer to the post and the application found later. Community and decision
      // must match each time.
      const isDecided = (application: unknown): application is JsonRecord =>
        isRecord(application) && application.communityId === communityId && application.status === decision;
      const reply = await post(`/join-applications/${id}/review`, { decision, reason });
      // The id is compared here only, as `find` already searches by it.
      if (!isDecided(reply) || reply.id !== id) {
        throw new NonpaymentInputError('审核结果待确认，请刷新原申请');
      }
      const found = await find(id);
      if (!isDecided(found)) {
        throw new NonpaymentInputError('审核结果还没确认，请刷新原申请查看，先不要重复审核');
      }
      // The decision has been sent by now; if the capability is gone, the member gets this
      // sentence instead of the application.
      await assertReviewer('权限已变化，请重新进入确认审核状态');
      return found;
    },
  };
}
