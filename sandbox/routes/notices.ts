/*
 * Lets managers look up members and send a notice to chosen audiences, chosen people or both. The
 * body is checked as a whole, the recipients are picked from the community's members, and each
 * gets a notification that opens the community. The audit records the title and the number
 * reached.
 */
import { is } from '../../src/core/shape';
import { pageOf, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { recordAudit } from '../world/audit';
import type { Community, Membership } from '../world/communities';
import { managedCommunity } from './communities';

/**
 * Either list may be empty, but not both, as the notice would then reach nobody. `confirmed` must
 * be exactly true.
 */
const notice = is
  .record({
    title: is.text(2, 160),
    body: is.text(2, 4000),
    confirmed: is.equal(true),
    audiences: is.list(is.oneOf(['all', 'admin', 'promoter', 'creator'])),
    recipientUserIds: is.list(is.string, 0, 100),
  })
  .where(({ audiences, recipientUserIds }) => audiences.length + recipientUserIds.length > 0);

/**
 * `admin` takes in the owner as well. Besides a matching role, `creator` covers whoever owns a
 * course in the community.
 */
function belongsTo(audience: string, { role, accountId }: Membership, community: Community, world: World) {
  if (audience === 'all' || audience === role) return true;
  if (audience === 'admin') return role === 'owner';
  return (
    audience === 'creator' && world.courses.of(community.id).some((one) => one.ownerUserId === accountId)
  );
}

/** What a community's managers announce. It arrives among each recipient's notifications. */
export const noticeRoutes = routes({
  'GET /communities/{id}/notice-recipient-candidates': (request, world) => {
    const { members } = managedCommunity(world, request.params.id, request.account, 'notice.publish');
    const sought = (textOf(request.query.q) ?? '').toLowerCase();
    // The line break between the two names keeps a search from matching the end of a nickname
    // joined to the start of a public id.
    const matches = members
      .map(({ accountId }) => world.accounts.byId(accountId)!)
      .filter(({ nickname, publicId }) => `${nickname}\n${publicId}`.toLowerCase().includes(sought));
    return pageOf(request, matches, ({ id, nickname, publicId }) => ({ userId: id, nickname, publicId }));
  },

  'POST /communities/{id}/notices': ({ account, params, body: sent }, world) => {
    const community = managedCommunity(world, params.id, account, 'notice.publish');
    const invalid = () => refuse(400, 'VALIDATION_ERROR', '通知内容或接收范围无效');
    const { title, body, audiences, recipientUserIds } = notice.require(sent, invalid);
    // Filtering the members, not the audiences, tells a person once even if several audiences fit.
    // Ids of people outside the community drop out.
    const recipients = community.members.filter(
      (member) =>
        recipientUserIds.includes(member.accountId) ||
        audiences.some((audience) => belongsTo(audience, member, community, world)),
    );
    const action = { screen: 'community', entityId: community.id };
    for (const { accountId } of recipients) {
      world.notifications.tell(accountId, { category: 'community', title, body, action });
    }
    // `otherMembers` is only a number, so those members are counted but get no notification: 5
    // recipients and 120 others give 125 for `all`.
    const recipientCount = recipients.length + (audiences.includes('all') ? community.otherMembers : 0);
    recordAudit(world, {
      communityId: community.id,
      action: 'community.notice.published',
      actorId: account.id,
      targetType: 'notice',
      after: { title, recipientCount, publishedAt: world.timestamp() },
    });
    return { recipientCount };
  },
});
