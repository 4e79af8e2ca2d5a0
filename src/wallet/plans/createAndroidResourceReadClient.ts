/*
 * Reads a community's plan, quota and add-ons over the scoped request of one account. All three
 * methods go through `read`, which first asks for the finance right and then sends the actual
 * request, and the readers check the reply against the same community.
 */
import { nativeEntityId } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../core/session/requireRight';
import {
  readAndroidPlanWorkspace,
  readAndroidResourceAllocation,
  readEntitlementPage,
  resourceFault,
} from './resourceRecords';

export const NOT_A_RESOURCE_MANAGER = '未获得资源管理授权，请联系管理员或社群主';

const MAX_PAGE_SIZE = 50;

/** A community's plan, quota and add-ons. Each read first proves the right to them anew. */
export function createAndroidResourceReadClient(context: NonpaymentScope, communityId: string) {
  const community = `/communities/${nativeEntityId(communityId)}`;
  const send = scopedNonpaymentRequest(context);

  // The order matters: when the right is gone, `requireRight` rejects and the second request isn't
  // sent. Both carry the same signal, so an abort reaches either.
  async function read(path: string, signal?: AbortSignal): Promise<unknown> {
    const holder = { accountId: context.accountId, communityId };
    const refusal = () => new UserInputError(NOT_A_RESOURCE_MANAGER);
    await requireRight(send, holder, holdsActively('finance.manage'), refusal, { signal });
    return send(community + path, { signal });
  }

  return {
    plan: async (signal?: AbortSignal) => readAndroidPlanWorkspace(await read('/plan', signal), communityId),
    allocation: async (signal?: AbortSignal) =>
      readAndroidResourceAllocation(await read('/resources', signal), communityId),
    async entitlements(page: number, pageSize: number, signal?: AbortSignal) {
      // Refuses a page below 1 or a size outside 1 to 50 before anything is sent, even the check
      // of the right.
      if (!isSafeInteger(page, 1) || !isSafeInteger(pageSize, 1, MAX_PAGE_SIZE)) throw resourceFault();
      const reply = await read(withPageParams('/resources/entitlements/page', page, pageSize), signal);
      return readEntitlementPage(reply, communityId, page);
    },
  };
}
