/*
 * Shows a member what a code offers, redeems it and lists past redemptions. Preview and redeem
 * both go through usableCode, which makes the checks and returns a grant function without running
 * it. Redeeming then admits the member, runs the grant and marks the code, in that order. The
 * batches in world.redemptions hold the codes, and the lists are read from them.
 */
import { found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';
import { grantCourse, heldEntitlement } from '../world/learning';
import { type RedemptionBatch, redemptionsOf } from '../world/redemptions';
import { confirmRegistration, isLive, register } from '../world/registrations';
import { admit, communityToJoin } from './membership';

const unusable = (message: string) => refuse(409, 'REDEMPTION_CODE_NOT_ACTIVE', message);

/** What gives the member a batch's course or seat. It refuses someone who has that already. */
function grantOf(world: World, account: Account, batch: RedemptionBatch): () => void {
  const { kind, communityId, targetId, targetOptionId } = batch;
  if (kind === 'course') {
    const course = world.courses.of(communityId).find(({ id }) => id === targetId);
    // This check runs when the grant is prepared, so the preview meets it too.
    if (!course || heldEntitlement(world, account.id, targetId)) throw unusable('课程不可兑换或已拥有');
    return () => void (grantCourse(world, account.id, course).source = 'redemption');
  }
  const activity = world.activities.of(communityId).find(({ id }) => id === targetId);
  const ticket = activity?.tickets.find(({ id }) => id === targetOptionId);
  const isRegistered = world.registrations.all.some(
    (one) => one.accountId === account.id && one.activityId === targetId && isLive(one),
  );
  // A ticket that does not exist and one with nothing remaining fail alike.
  if (!activity || !ticket?.remaining || isRegistered) throw unusable('名额已满或已报名');
  return () => {
    const registration = register(world, account, activity, ticket);
    // The code stands in for payment, so the amount is set to zero and a registration that is not
    // yet confirmed, such as one awaiting payment, is confirmed here.
    registration.amountMinor = 0;
    if (registration.status !== 'confirmed') confirmRegistration(world, registration);
  };
}

/** The preview refuses all that redeeming would, because a refused write stays pending on the phone. */
function usableCode(world: World, account: Account, text: unknown) {
  const batch = found(
    world.redemptions.batches.find(({ codes }) => codes.some(({ code }) => code === text)),
    'REDEMPTION_CODE_NOT_FOUND',
    '兑换码不存在',
  );
  const code = batch.codes.find((one) => one.code === text)!;
  // The start belongs to the window and the end does not: a code valid until noon fails at noon
  // exactly. A date that cannot be parsed makes the comparison false.
  const isInTime = Date.parse(batch.validFrom) <= world.now() && world.now() < Date.parse(batch.validUntil);
  if (code.status !== 'active' || !isInTime) throw unusable('兑换码当前不可用');
  const community = communityToJoin(world, batch.communityId, account.id);
  const joins = !membershipOf(community, account.id);
  // A community code gives nothing but membership, so it is refused to members. Course and ticket
  // codes stay open to them.
  if (batch.kind === 'community' && !joins) throw unusable('已是社群成员');
  const grant = batch.kind === 'community' ? null : grantOf(world, account, batch);
  // Only someone about to join has an agreement to accept.
  const joinAgreement = (joins && community.joinAgreement) || null;
  // 10_000 basis points are the full price. A batch at 9_000 leaves a tenth to pay, so its codes
  // can be previewed but not redeemed here.
  return { batch, code, community, grant, joinAgreement, requiresPayment: batch.discountBps < 10_000 };
}

/**
 * The newest comes first, by comparing the times as text.
 */
const ownRedemptions = (world: World, account: Account) =>
  world.redemptions.batches
    .flatMap((batch) => redemptionsOf(world, batch))
    .filter(({ userId }) => userId === account.id)
    .sort((a, b) => String(b.redeemedAt).localeCompare(String(a.redeemedAt)));

/** A member's side of the codes. Whoever redeems one also joins its community. */
export const redeemingRoutes = routes({
  'GET /redemptions/mine': ({ account }, world) => ownRedemptions(world, account),

  'GET /redemptions/mine/page': (request, world) => pageOf(request, ownRedemptions(world, request.account)),

  'GET /redemptions/preview'({ account, query }, world) {
    const { batch, code, community, joinAgreement, requiresPayment } = usableCode(world, account, query.code);
    // The codes are taken out because they would show the caller every other code of the batch.
    const { id: _, codes: _codes, quantity: _quantity, ...terms } = batch;
    return { ...terms, codeId: code.id, communityName: community.name, joinAgreement, requiresPayment };
  },

  'POST /redemptions/redeem'({ account, body }, world) {
    const { code, community, grant, joinAgreement, requiresPayment } = usableCode(world, account, body.code);
    if (requiresPayment) throw refuse(409, 'PAYMENT_REQUIRED', '该兑换码仍需付款');
    if (joinAgreement && body.agreementAccepted !== true)
      throw refuse(400, 'VALIDATION_ERROR', '请同意加入协议');
    // The code is marked last, so an error thrown while admitting or granting leaves it active.
    admit(world, community, account.id);
    grant?.();
    Object.assign(code, { status: 'redeemed', redeemedByUserId: account.id, redeemedAt: world.timestamp() });
    // The record is looked up after the marking, because the list is filtered by the user who
    // redeemed.
    return { record: ownRedemptions(world, account).find(({ codeId }) => codeId === code.id) };
  },
});
