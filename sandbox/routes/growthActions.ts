/*
 * Changes the growth records: it binds a member to a promoter, turns a creation code into a
 * community, and takes a contribution from claim to verdict. Each handler makes all its checks
 * before its first write, so a refused request leaves the world as it was. A contribution starts
 * as submitted, and its review moves the period's total and may reverse a reward, so event, period
 * and reward have to change together.
 */
import { randomUUID } from 'node:crypto';

import { is } from '../../src/core/shape';
import { found, textOf } from '../answers';
import { openRoutes, refuse, routes } from '../route';
import { communityView, createCommunity, membershipOf } from '../world/communities';
import { communityOf, managedCommunity } from './communities';

const invalid = () => refuse(400, 'VALIDATION_ERROR', '请检查填写的内容');

const claim = is.record({
  periodId: is.string,
  type: is.oneOf(['content']),
  description: is.text(5, 2000),
  evidenceUrl: is.string,
  proposedPoints: is.integer(1, 1_000_000),
});
/**
 * The keys are the decisions that a review accepts, the values the status each one leads to. A key
 * added here is accepted by verdict at once.
 */
const STATUS_AFTER = { approve: 'verified', reject: 'rejected', revoke: 'revoked' } as const;
/**
 * Points must come with an approval and with nothing else: approve with 50 passes, while approve
 * without points and reject with 50 both fail.
 */
const verdict = is
  .record({
    decision: is.keyOf(STATUS_AFTER),
    reason: is.text(3, 1000),
    approvedPoints: is.optional(is.integer(1, 1_000_000)),
  })
  .where(({ decision, approvedPoints }) => (decision === 'approve') === (approvedPoints !== undefined));

/** Binding to a promoter, using a creation code, and claiming and reviewing a contribution. */
export const growthActionRoutes = [
  ...openRoutes({
    'GET /creation-codes/offer': () => ({
      priceMinor: 29_900,
      incentiveBps: 1000,
      nonRefundable: true,
      developmentDefault: false,
    }),
  }),

  ...routes({
    // An earlier binding in the community stays, and is the answer.
    'POST /growth/attributions/bind'({ account, body }, { growth, timestamp }) {
      // The community comes from the promoter's record, not from the body. A code whose promoter
      // isn't active counts as unknown.
      const { communityId, userId } = found(
        growth.promoters.find(
          ({ inviteCode, status }) => inviteCode === body.inviteCode && status === 'active',
        ),
        'INVITE_CODE_NOT_FOUND',
        '推广码不存在',
      );
      if (userId === account.id) throw refuse(409, 'SELF_BINDING', '不能绑定自己的推广码');
      const earlier = growth.bindings.find(
        (one) => one.userId === account.id && one.communityId === communityId,
      );
      if (earlier) return earlier;
      // New bindings go to the front, which is why the first one is the answer below.
      growth.bindings.unshift({
        id: randomUUID(),
        userId: account.id,
        communityId,
        promoterUserId: userId,
        source: 'invite_code',
        correctionReason: null,
        boundAt: timestamp(),
      });
      return growth.bindings[0];
    },

    'POST /creation-codes/activate'({ account, body }, world) {
      const { all } = world.communities;
      const name = textOf(body.communityName);
      if (!name) throw invalid();
      const code = found(
        world.growth.creationCodes.find((one) => one.code === body.code),
        'CREATION_CODE_NOT_FOUND',
        '创建码不存在',
      );
      // This and the name check come before the community is made, so a refusal leaves the code
      // unspent.
      if (code.status !== 'purchased_unactivated') throw refuse(409, 'CREATION_CODE_USED', '创建码不可用');
      if (all.some((one) => one.name === name)) throw refuse(409, 'COMMUNITY_NAME_TAKEN', '社群名称已被使用');
      const text = { name, description: '', facts: { 群主: account.id } };
      // The length is read before the push, so it equals the index that the new community will
      // have in the list.
      const community = createCommunity(randomUUID(), all.length, text, (id) => ({ id }), world.now());
      // The code's activation time is copied from this value, so both records carry the same
      // moment.
      community.createdAt = world.timestamp();
      all.push(community);
      code.status = 'activated';
      code.activatedAt = community.createdAt;
      code.activatedByUserId = account.id;
      code.createdCommunityId = community.id;
      return { community: { ...communityView(world, community), currentUserRole: 'owner' } };
    },

    'POST /growth/contribution/events'({ account, body }, world) {
      const { periods, events } = world.contributions;
      const claimed = claim.require(body, invalid);
      // The period must be open, and it alone decides the community whose membership is checked
      // next.
      const { communityId } = found(
        periods.find(({ id, status }) => id === claimed.periodId && status === 'open'),
        'CONTRIBUTION_PERIOD_NOT_FOUND',
        '贡献周期未开放',
      );
      if (!membershipOf(communityOf(world, communityId), account.id)) {
        throw refuse(403, 'PERMISSION_DENIED', '请先加入社群');
      }
      // The claim is spread first, so the fields set here win over any of the same name. Points
      // stay null until a review approves some.
      events.unshift({
        ...claimed,
        id: randomUUID(),
        communityId,
        contributorUserId: account.id,
        status: 'submitted',
        approvedPoints: null,
        decisionReason: null,
        createdAt: world.timestamp(),
      });
      return events[0];
    },

    'POST /growth/contribution/events/{id}/review'({ account, params, body }, world) {
      const { events, periods, rewards } = world.contributions;
      const event = found(
        events.find(({ id }) => id === params.id),
        'CONTRIBUTION_NOT_FOUND',
        '贡献不存在',
      );
      managedCommunity(world, event.communityId, account, 'growth.manage');
      // A revocation carries no points, so it falls back on those approved earlier. A rejection
      // falls back on the null of a submitted claim.
      const { decision, reason, approvedPoints = event.approvedPoints } = verdict.require(body, invalid);
      // Submitted claims can be approved or rejected, verified ones only revoked. Rejected and
      // revoked are final, so a verdict sent twice gets a 409 and can't count its points twice.
      if (event.status !== (decision === 'revoke' ? 'verified' : 'submitted')) {
        throw refuse(409, 'CONTRIBUTION_STATE_CHANGED', '贡献状态已变化');
      }
      event.status = STATUS_AFTER[decision];
      event.approvedPoints = approvedPoints;
      event.decisionReason = reason;
      const period = periods.find(({ id }) => id === event.periodId)!;
      // Approving 50 points adds 50, revoking them later takes the same 50 away, and a rejection
      // adds 0.
      period.totalVerifiedPoints += (approvedPoints ?? 0) * (decision === 'revoke' ? -1 : 1);
      const paid = rewards.find(
        ({ periodId, contributorUserId }) =>
          periodId === period.id && contributorUserId === event.contributorUserId,
      );
      // Rewards are kept per contributor and period, so revoking one event reverses the whole
      // reward, with its gross amount recorded as reversed.
      if (paid && decision === 'revoke') {
        const reversedMinor = paid.grossRewardMinor;
        Object.assign(paid, { status: 'reversed', reserveMinor: 0, withdrawableMinor: 0, reversedMinor });
      }
      return event;
    },
  }),
];
