/*
 * Collects the documents and particulars of a member's payee and sends them to review. A client
 * registers each document for a reference, uploads it, reads the submission context for its
 * profile token, then submits all of it under a request id. Each request id ends in one receipt,
 * submitted or cancelled, which later calls return unchanged. Resolving an id that has no receipt
 * cancels it, so a submission that arrives late under that id does nothing.
 */
import { randomUUID } from 'node:crypto';

import { isUuidText } from '../../src/core/ids';
import { type Checked, is } from '../../src/core/shape';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { kycContext, type KycParticulars, type KycReceipt, reviewKyc } from '../world/kyc';
import { type Payee, payeeOf } from '../world/payees';

/**
 * The keys are also the file types that an upload may have, so a new type needs only a line here.
 */
const EXTENSIONS = { 'image/jpeg': 'jpg', 'image/png': 'png', 'application/pdf': 'pdf' };

/**
 * A file may have from 1 byte to 20 MiB, which is 20,971,520 bytes.
 */
const material = is.record({
  kind: is.oneOf(['identity_front', 'identity_back', 'business_license', 'payout_proof']),
  mimeType: is.keyOf(EXTENSIONS),
  byteSize: is.integer(1, 20 * 1024 * 1024),
});

/**
 * Two rules span several fields. An identity-only submission must leave out the payout account and
 * any other must have it, and every type but personal needs a business licence.
 */
const submission = is
  .record({
    requestId: isUuidText,
    profileToken: is.string,
    agreementAccepted: is.equal(true),
    type: is.oneOf(['personal', 'sole_proprietor', 'company']),
    identityOnly: is.boolean,
    legalName: is.text(2, 200),
    identityReference: is.text(6, 200),
    payoutAccount: is.optional(is.text(6, 200)),
    changeReason: is.optional(is.text(10, 1000)),
    changeConfirmation: is.optional(is.equal('CONFIRM_KYC_PROFILE_CHANGE')),
    identityFrontReference: is.string,
    identityBackReference: is.string,
    businessLicenseReference: is.optional(is.string),
    payoutProofReference: is.optional(is.string),
  })
  .where(({ identityOnly, payoutAccount }) => identityOnly === (payoutAccount === undefined))
  .where(
    ({ type, businessLicenseReference }) => type === 'personal' || businessLicenseReference !== undefined,
  );

const invalid = () => refuse(400, 'VALIDATION_ERROR', '实名资料不完整');

/**
 * Matched by member as well as by request id, so one member can't see another's receipt.
 */
const receiptOf = ({ kyc }: World, userId: string, requestId: string) =>
  kyc.receipts.find((receipt) => receipt.userId === userId && receipt.requestId === requestId) ?? null;

/** Ends a request for good: with the profile that it made, or cancelled. */
function settle(world: World, userId: string, requestId: string, payee?: Payee): KycReceipt {
  const receipt: KycReceipt = {
    userId,
    requestId,
    state: payee ? 'submitted' : 'cancelled',
    profileId: payee?.id ?? null,
    submittedAt: payee?.submittedAt ?? null,
    resolvedAt: world.timestamp(),
  };
  world.kyc.receipts.push(receipt);
  return receipt;
}

function particularsOf(world: World, userId: string, sent: Checked<typeof submission>): KycParticulars {
  // False means that no document was named. One that was named must be on file, or the whole
  // submission is refused.
  function isOnFile(reference: string | undefined, kind: string): boolean {
    if (reference === undefined) return false;
    const objectKey = world.kyc.materials.get(reference);
    // The object key carries the member and the kind, so a reference to someone else's file, or to
    // the back of a card sent as its front, fails here.
    if (objectKey?.startsWith(`kyc/${userId}/${kind}/`) && world.storage.arrived(objectKey)) return true;
    throw refuse(400, 'KYC_DOCUMENT_INVALID', '材料尚未上传');
  }
  // Of the payout account only the last four characters are kept: one that ends in 1234 is stored
  // as ****1234 behind its label.
  return {
    type: sent.type,
    legalName: sent.legalName,
    taxIdentity: sent.identityReference,
    payoutAccountMasked: sent.payoutAccount ? `收款账户 ****${sent.payoutAccount.slice(-4)}` : '',
    documents: {
      identityFront: isOnFile(sent.identityFrontReference, 'identity_front'),
      identityBack: isOnFile(sent.identityBackReference, 'identity_back'),
      businessLicense: isOnFile(sent.businessLicenseReference, 'business_license'),
      payoutProof: isOnFile(sent.payoutProofReference, 'payout_proof'),
    },
  };
}

/** The real-name verification of whoever is paid a member's earnings. */
export const kycRoutes = routes({
  'GET /me/kyc/submission-context': ({ account }, world) => kycContext(world, account.id),

  'POST /me/kyc/documents/init': ({ account, body }, world) => {
    const { kind, mimeType, byteSize } = material.require(body, invalid);
    // particularsOf checks the start of this path, so the two have to change together.
    const objectKey = `kyc/${account.id}/${kind}/${randomUUID()}.${EXTENSIONS[mimeType]}`;
    const reference = `kdoc1.${randomUUID()}`;
    world.kyc.materials.set(reference, objectKey);
    return { reference, upload: world.storage.grant({ objectKey, mimeType, byteSize }) };
  },

  'POST /me/kyc/submissions': ({ account: { id: userId }, body }, world) => {
    const sent = submission.require(body, invalid);
    // Comes before the checks on the profile, because a first submission puts the profile in
    // review and its own repeat could then be refused.
    const settled = receiptOf(world, userId, sent.requestId);
    if (settled) return settled;
    const earlier = payeeOf(world, userId);
    const isInReview = earlier?.status === 'pending_review' || earlier?.changePending;
    // One review runs at a time, and the token must still be the current one, so a form filled in
    // against an older profile is turned away.
    if (isInReview || sent.profileToken !== kycContext(world, userId).profileToken) {
      throw refuse(409, 'KYC_PROFILE_CHANGED', '实名资料已变化');
    }
    const isChange = earlier?.status === 'approved';
    if (isChange && !(sent.changeReason && sent.changeConfirmation)) throw invalid();

    // May refuse, so it runs before anything is written.
    const particulars = particularsOf(world, userId, sent);
    // An approved profile keeps its particulars and status while a change waits, and only
    // changePending marks it. A first submission, or one after a rejection, takes the new
    // particulars at once. The fields after the spread must stay there, or the earlier values
    // would win.
    const payee: Payee = {
      id: earlier?.id ?? randomUUID(),
      userId,
      isRestricted: earlier?.isRestricted ?? false,
      ...(isChange ? earlier : { ...particulars, status: 'pending_review', reviewedAt: null }),
      changePending: isChange,
      changeReason: sent.changeReason ?? null,
      rejectionReason: null,
      submittedAt: world.timestamp(),
    };
    if (!earlier) world.payees.push(payee);
    // An earlier payee is updated in place, so the review works on the very object in world.payees
    // and not on a copy.
    reviewKyc(world, earlier ? Object.assign(earlier, payee) : payee, particulars);
    return settle(world, userId, sent.requestId, payee);
  },

  'GET /me/kyc/submissions/{requestId}': ({ account, params }, world) =>
    receiptOf(world, account.id, params.requestId),

  'POST /me/kyc/submissions/{requestId}/resolve': ({ account, params }, world) =>
    receiptOf(world, account.id, params.requestId) ?? settle(world, account.id, params.requestId),
});
