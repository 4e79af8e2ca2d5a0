/*
 * Answers the complete member, registration and learner lists for export. Each route requires the
 * 'data.export' right in the community concerned, and the activity and course routes check a
 * management right as well. Rows are joined with mini program ids from wechatOf, which works them
 * out from the account id instead of reading them from the world.
 */
import { found } from '../answers';
import { idOf } from '../ids';
import { routes } from '../route';
import { recordAudit } from '../world/audit';
import { chance } from '../world/chance';
import { learnersOf } from '../world/learners';
import { rosterOf } from '../world/roster';
import { managedCommunity } from './communities';
import { managedCourse } from './managedCourses';

/** About two people in three have used the mini program. */
function wechatOf(accountId: string) {
  const name = `mini program of ${accountId}`;
  // The id is an 'o' followed by at most 27 characters of a hyphenless id. Both the draw and the
  // id start from the same text, which names the account.
  const wechatMiniOpenIds = chance(name) < 2 / 3 ? [`o${idOf(name).replaceAll('-', '').slice(0, 27)}`] : [];
  // The flag is derived from the list, so the two can't disagree.
  return { wechatMiniBound: wechatMiniOpenIds.length > 0, wechatMiniOpenIds };
}

/**
 * Text stays as it is, because JSON would put quotes around it. A list such as ['a', 'b'] becomes
 * the text ["a","b"], and true becomes the text true.
 */
const asText = (answer: unknown) => (typeof answer === 'string' ? answer : JSON.stringify(answer));

/** Whole lists with nothing masked, for those who may export them. */
export const exportRoutes = routes({
  'GET /communities/{id}/members/export'({ account, params }, world) {
    const community = managedCommunity(world, params.id, account, 'data.export');
    const roster = rosterOf(world, community);
    // The audit entry records the size of the same roster that is mapped below, and it is written
    // before the rows are answered.
    recordAudit(world, {
      communityId: params.id,
      action: 'community.members.exported',
      actorId: account.id,
      targetType: 'community_member_export',
      after: { rowCount: roster.length, includesPhone: true, includesOpenId: true },
    });
    return roster.map(({ membership, nickname, phone, joinedAt, expiresAt, status }) => ({
      userId: membership.accountId,
      nickname,
      phoneCountryCode: '+86',
      phone,
      role: membership.role,
      joinedAt,
      expiresAt,
      status,
      ...wechatOf(membership.accountId),
    }));
  },

  'GET /activities/{id}/registrations/export'({ account, params }, world) {
    const activity = found(world.activities.byId(params.id), 'ACTIVITY_NOT_FOUND', '活动不存在');
    // The two rights are separate, and a caller needs both. They can be checked only after the
    // activity is found, since it names the community.
    managedCommunity(world, activity.communityId, account, 'activity.manage');
    managedCommunity(world, activity.communityId, account, 'data.export');
    return world.registrations.ofActivity(activity.id).map((registration) => {
      const { id, attendeeName, attendeePhone, status, amountMinor, checkedInAt, createdAt } = registration;
      const answers = Object.entries(registration.formAnswers);
      // A ticket type that the activity doesn't list gives an empty ticket name, so the
      // registration still gets its row.
      return {
        registrationId: id,
        attendeeName,
        attendeePhone,
        ticketName: activity.tickets.find((ticket) => ticket.id === registration.ticketTypeId)?.name ?? '',
        status,
        amountMinor,
        formAnswers: Object.fromEntries(answers.map(([key, answer]) => [key, asText(answer)])),
        checkedInAt,
        createdAt,
        ...wechatOf(registration.accountId),
      };
    });
  },

  'GET /courses/{id}/learners/export'({ account, params }, world) {
    const course = managedCourse(world, params.id, account);
    managedCommunity(world, course.communityId, account, 'data.export');
    // The mini program fields are spread last and would replace learner fields of the same name.
    return learnersOf(world, course).map((learner) => ({ ...learner, ...wechatOf(learner.userId) }));
  },
});
