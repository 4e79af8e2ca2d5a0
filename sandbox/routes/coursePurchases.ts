/*
 * Decides who may buy a course, offers courses for money among the goods, and gives free ones to
 * community members. courseForSale holds the conditions of a purchase and is shared with the
 * diamond routes. A paid order and a free claim both end in grantCourse, which gives the account
 * its entitlement. Loading the module is what registers the course goods.
 */
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';
import { type Course, isCourseOnShow } from '../world/courses';
import { goods } from '../world/goods';
import { entitlementView, grantCourse, heldEntitlement } from '../world/learning';
import { courseOf } from './courses';

/** A course that has a price and that this member doesn't have yet, or the refusal. */
export function courseForSale(world: World, account: Account, id: string): Course {
  const course = courseOf(world, id);
  if (course.priceMinor === 0) throw refuse(409, 'COURSE_IS_FREE', '免费课程无需购买');
  // An author counts as owning the course even without an entitlement.
  if (course.ownerUserId === account.id || heldEntitlement(world, account.id, course.id)) {
    throw refuse(409, 'COURSE_ALREADY_OWNED', '已拥有该课程');
  }
  return course;
}

goods.add('course', {
  virtual: true,
  // Conditions are checked when the offer is made. Nothing is granted until deliver is called,
  // which then uses the account and course found here.
  offer({ account, body }, world) {
    const course = courseForSale(world, account, String(body.subjectId));
    return {
      subjectId: course.id,
      subjectTitle: course.title,
      communityId: course.communityId,
      priceMinor: course.priceMinor,
      deliver: () => grantCourse(world, account.id, course),
    };
  },
});

/** Courses that cost nothing. They are for the members of their community. */
export const courseClaimRoutes = routes({
  'POST /courses/{id}/acquire': ({ account, params }, world) => {
    const course = courseOf(world, params.id);
    // Looked up first, so that a repeated claim still succeeds after the course went off sale or
    // got a price.
    const held = heldEntitlement(world, account.id, course.id);
    if (held) return { outcome: 'already_owned', entitlement: entitlementView(world, held) };
    if (!isCourseOnShow(course) || course.saleStatus !== 'on_sale') {
      throw refuse(409, 'COURSE_NOT_ON_SALE', '课程当前不可领取');
    }
    if (course.priceMinor > 0) throw refuse(409, 'COURSE_PRICE_CHANGED', '课程价格已变化');
    // The assertion relies on each course's community being present in the world.
    if (!membershipOf(world.communities.byId(course.communityId)!, account.id)) {
      throw refuse(403, 'COMMUNITY_MEMBERSHIP_REQUIRED', '请先加入社群');
    }
    return {
      outcome: 'granted',
      entitlement: entitlementView(world, grantCourse(world, account.id, course)),
    };
  },
});
