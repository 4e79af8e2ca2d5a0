/*
 * Sets the stage for tests of decisions on course refunds. courseRefundScene follows a request to
 * its purchase's course and on to the community, then opens a session for a member who holds the
 * finance capability there.
 */
import type { World } from '../../../sandbox/world';
import { capabilitiesOf } from '../../../sandbox/world/communities';
import { addCourseRefundRequest } from '../../../sandbox/world/courseRefunds';

const DECISIONS = '/communities/{id}/course-diamond-refund-requests/{requestId}/decisions/{key}';
export const DECIDE = `POST ${DECISIONS}`;

/** The request for 1000 diamonds that waits from the start, and the session of an owner who may decide it. */
export function courseRefundScene(world: World) {
  // Counted from the end of the list, so a request appended before this call would shift the
  // choice to another one.
  const request = world.courseRefunds.all.at(-3)!;
  const course = world.courses.byId(request.purchase.courseId)!;
  const community = world.communities.byId(course.communityId)!;
  const { accountId } = community.members.find((one) =>
    capabilitiesOf(community, one.accountId).includes('finance.manage'),
  )!;
  const token = world.sessions.open(world.accounts.byId(accountId)!);
  // Runs when the test calls it, and reuses the purchase under a different request key.
  const addRequest = () =>
    addCourseRefundRequest(world, {
      purchase: request.purchase,
      requestKey: 'another',
      requestedDiamonds: 5,
      reason: '买错了',
    });
  return { request, course, addRequest, session: { accountId, token, communityId: community.id } };
}
