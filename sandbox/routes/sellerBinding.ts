/*
 * Takes a merchant from application through review and invitation to WeChat's authorization. All
 * of it is kept in the community's invoice setup: the routes change that setup and answer with a
 * view worked out from it afresh. The review and the authorization are queued in world.later, and
 * their answers change the same setup afterwards. Clients send the application version they last
 * saw, and a different one is refused as a conflict.
 */
import { randomUUID } from 'node:crypto';

import { oncePerKey, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { type InvoiceSetup, setAuthorization } from '../world/invoiceSetup';
import { REVIEWER_ID, type SellerApplication, sellerApplication, sellerOf } from '../world/sellerBinding';
import { HOUR_MS, timeText } from '../world/time';
import { managedSetup } from './invoiceSetup';

/** What comes next and what blocks invoicing: by the review until it's approved, then by WeChat's state. */
const STAGES = {
  NOT_SUBMITTED: ['SUBMIT_APPLICATION', '尚未提交开票主体申请。'],
  PENDING_REVIEW: ['WAIT_PLATFORM_REVIEW', '开票主体正在审核。'],
  REJECTED: ['RESUBMIT_APPLICATION', '开票主体未通过审核。'],
  REVIEW_REQUIRED: ['RESUBMIT_APPLICATION', '经营主体资料已变化。'],
  NOT_INVITED: ['WAIT_INVITATION', '尚未生成授权邀请。'],
  AUTH_PENDING: ['SCAN_AUTHORIZATION', '请使用微信扫码授权。'],
  BILLING_PERSON_PENDING: ['COMPLETE_TAX_AUTHORIZATION', '请设置开票员并完成授权。'],
  FAILED: ['CONTACT_PLATFORM', '微信授权未完成。'],
  ENABLED: ['READY', null],
} as const;

/**
 * An application counts only for the seller it was made for. Once the merchant's fingerprint
 * differs from the snapshot's, even an approved application reads as REVIEW_REQUIRED and has to be
 * submitted again.
 */
function reviewStatusOf({ application, merchant }: InvoiceSetup) {
  if (!application) return 'NOT_SUBMITTED';
  const isSameSeller = application.snapshot.fingerprint === sellerOf(merchant).fingerprint;
  return isSameSeller ? application.reviewStatus : 'REVIEW_REQUIRED';
}

function bindingView(setup: InvoiceSetup) {
  const { application, invitation, capability, merchant } = setup;
  const reviewStatus = reviewStatusOf(setup);
  const providerStatus = capability?.status ?? 'NOT_INVITED';
  // The provider's state matters only after approval. An approved application without a capability
  // gives NOT_INVITED: the next action is WAIT_INVITATION, canAuthorize is true and setupStatus is
  // 'configured'. If the merchant's details then change, the stage is REVIEW_REQUIRED, even where
  // the capability is ENABLED.
  const stage = reviewStatus === 'APPROVED' ? providerStatus : reviewStatus;
  const [nextAction, obstacle] = STAGES[stage];
  // ENABLED is the one stage without an obstacle, so the table alone decides who can issue.
  const canIssue = obstacle === null;
  return {
    contractVersion: 'invoice-seller-binding-v1',
    application,
    snapshot: sellerOf(merchant),
    reviewStatus,
    providerStatus,
    setupStatus: canIssue ? 'ready' : reviewStatus === 'APPROVED' ? 'configured' : 'not_configured',
    nextAction,
    canSubmit: nextAction === 'SUBMIT_APPLICATION' || nextAction === 'RESUBMIT_APPLICATION',
    canAuthorize: nextAction === 'WAIT_INVITATION' || nextAction === 'SCAN_AUTHORIZATION',
    canIssue,
    blockingReasons: canIssue ? [] : [{ code: stage, message: obstacle }],
    invitation: invitation && {
      id: invitation.id,
      inviteUrl: `https://fapiao.wechat.example/invite/${invitation.id}`,
      refreshAfter: timeText(invitation.createdAt + 2 * HOUR_MS),
      expiryPolicy: 'LOCAL_REFRESH_ONLY',
    },
    managementPath: '/management/invoices',
  };
}

/**
 * Replaces an earlier invitation, so the view shows a new address, and puts the authorization back
 * to AUTH_PENDING.
 */
function invite(world: World, setup: InvoiceSetup): void {
  setup.invitation = { id: randomUUID(), createdAt: world.now() };
  setAuthorization(setup, 'AUTH_PENDING', world.now());
}

function reviewLater(world: World, setup: InvoiceSetup, application: SellerApplication): void {
  // The verdict changes the application in place and raises its version. A first application is
  // made with version 1 and has version 2 once reviewed, so a client must read the view again
  // before it asks for an invitation. Any verdict but 'approved' is a rejection.
  world.later.add('invoice seller review', (verdict) => {
    const isApproved = verdict === 'approved';
    application.version += 1;
    application.reviewStatus = isApproved ? 'APPROVED' : 'REJECTED';
    application.reviewedBy = REVIEWER_ID;
    application.reviewedAt = world.timestamp();
    application.reviewReason = isApproved ? null : '主体名称与营业执照不一致';
    if (!isApproved) return;
    invite(world, setup);
    // The merchant scans the invitation on the web, where the app can't follow.
    world.later.add('invoice authorization', (answer) =>
      setAuthorization(setup, answer === 'approved' ? 'ENABLED' : 'FAILED', world.now()),
    );
  });
}

const conflict = () => refuse(409, 'INVOICE_BINDING_CONFLICT', '申请版本或状态已变化');

/** How a merchant becomes the seller on its own invoices. */
export const sellerBindingRoutes = routes({
  'GET /invoice-management/communities/{id}/seller-binding': ({ params, account }, world) =>
    bindingView(managedSetup(world, params.id, account, 'merchant.open', 'finance.manage')),

  'POST /invoice-management/communities/{id}/seller-binding': (request, world) => {
    const { params, account, body } = request;
    const setup = managedSetup(world, params.id, account, 'merchant.open');
    const key = textOf(body.requestKey);
    if (!key || body.confirmed !== true) throw refuse(400, 'VALIDATION_ERROR', '请确认经营主体');
    // The key arrives in the body, while oncePerKey is handed it as a header. The version check
    // belongs inside the callback: a submission changes the version, so the same request checked
    // again would be a conflict.
    oncePerKey({ ...request, headers: { 'idempotency-key': key } }, world, () => {
      // Without an application the version is 0, which a first submission must send as
      // expectedVersion.
      const version = setup.application?.version ?? 0;
      if (body.expectedVersion !== version || !bindingView(setup).canSubmit) throw conflict();
      setup.application = sellerApplication(setup.merchant, version + 1, account.id, world.now());
      reviewLater(world, setup, setup.application);
    });
    return bindingView(setup);
  },

  'POST /invoice-management/communities/{id}/seller-binding/invitation': (
    { params, account, body },
    world,
  ) => {
    const setup = managedSetup(world, params.id, account, 'merchant.open');
    // canAuthorize holds only for an approved application whose stage is NOT_INVITED or
    // AUTH_PENDING. It also stops a request that names no version where there is no application,
    // since undefined equals undefined in the first comparison.
    if (body.expectedVersion !== setup.application?.version || !bindingView(setup).canAuthorize) {
      throw conflict();
    }
    invite(world, setup);
    return bindingView(setup);
  },
});
