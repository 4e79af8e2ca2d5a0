/*
 * Builds, from one community's onboarding record, the objects that describe how far its merchant
 * application has come. The journey view is the outermost: it nests the profile view and the
 * provider application view, and takes the permitted actions from the same record. Status tables
 * supply the stage, the feedback and the actions, so a status means the same in each view. Nothing
 * is stored or changed here; derived values such as the draft revision and the merchant number are
 * worked out again on each call.
 */
import { textDigest } from '../../src/core/journal/fingerprints';
import { isKeyOf } from '../../src/core/json';
import { WECHAT_PAY_AUTHORIZATION_HOST } from '../../src/core/settings';
import { journeySteps, materialLabels } from '../../src/merchant/onboarding/journey/journeyLabels';
import { idOf } from '../ids';
import type { World } from '../world';
import {
  type ApplicationStatus,
  type Onboarding,
  ownerIdOf,
  type PartnerApplication,
} from './merchantApplications';
import { merchantProfileIdOf } from './merchants';
import { DAY_MS, timeText } from './time';

export const SIGNING_ORIGIN = `https://${WECHAT_PAY_AUTHORIZATION_HOST}`;

/**
 * The two saves go together: they are spread into the statuses in which the application can still
 * be edited, and offered alone while there is a profile but no application.
 */
const SAVING = ['save_merchant_profile', 'save_provider_application'];
const ACTIONS: Record<ApplicationStatus, string[]> = {
  draft: [...SAVING, 'submit_provider_application'],
  submitted: ['sync_provider_application'],
  reviewing: ['sync_provider_application'],
  supplement_required: [...SAVING, 'submit_provider_application', 'sync_provider_application'],
  authorization_required: ['sync_provider_application', 'open_provider_authorization'],
  approved: ['sync_provider_application', 'request_settlement_account_change'],
  rejected: [...SAVING, 'submit_provider_application'],
  closed: [],
};

/**
 * Several statuses share a stage: a rejected application goes back to the supplement stage, and a
 * closed one counts as completed although it allows no action.
 */
const STAGES: Record<ApplicationStatus, string> = {
  draft: 'materials',
  submitted: 'provider_submission',
  reviewing: 'provider_review',
  supplement_required: 'supplement',
  authorization_required: 'authorization',
  approved: 'completed',
  rejected: 'supplement',
  closed: 'completed',
};
const FEEDBACK: Partial<Record<ApplicationStatus, string>> = {
  supplement_required: '经营场所照片不够清晰，请补充门头和店内照片，并重新填写负责人证件资料。',
  rejected: '商户简称与实际经营内容不符，请修改后重新提交。',
};

/** One revision for the subject and its application: a save of either renews it. */
export const draftRevisionOf = ({ community, profile, application }: Onboarding): string =>
  textDigest(JSON.stringify([community.id, profile?.draftRevision, application?.revision]));

/** WeChat's number for the merchant, once the application is through. */
const merchantNoOf = ({ community, application }: Onboarding) =>
  application?.status === 'approved' ? `16${String(community.numericId).padStart(8, '0')}` : null;

/**
 * The checks run in the order of the journey, and the first unmet one decides: verification, then
 * a profile, then the application's own status. The result can be one of the shared tables above,
 * so a caller must not change it in place.
 */
export function allowedActionsOf({ verification, profile, application }: Onboarding): string[] {
  if (verification !== 'approved') return ['complete_merchant_verification'];
  if (!profile) return ['save_merchant_profile'];
  return application ? ACTIONS[application.status] : SAVING;
}

/**
 * Without a profile the result is that empty value itself, not an object of defaults. The order of
 * the fields matters: the profile's own facts override the defaults before them, and the combined
 * draft revision comes last so that it replaces the profile's own.
 */
export function profileView({ merchants }: World, onboarding: Onboarding) {
  const { community, profile } = onboarding;
  // A community may have no account yet. The legal name then falls back to the same pattern that
  // opening an account uses, and the status to draft.
  const merchant = merchants.of(community.id);
  return (
    profile && {
      id: merchantProfileIdOf(community.id),
      communityId: community.id,
      merchantScope: 'community_sub_merchant',
      legalName: merchant?.legalName ?? `${community.name}工作室`,
      status: merchant?.status ?? 'draft',
      riskStatus: 'clear',
      authenticationStatus: 'approved',
      settlementAccountMasked: '6222****4821',
      externalMerchantNo: merchantNoOf(onboarding),
      ...profile,
      draftRevision: draftRevisionOf(onboarding),
    }
  );
}

/**
 * Flattens the scene fields into the application and turns the set of missing materials into a
 * checklist. `atWechat` is taken out by name just to keep it from the rest that is spread into the
 * view.
 */
function applicationView(
  { sceneFields, missing, atWechat: _unknownHere, ...application }: PartnerApplication,
  merchantNo: string | null,
) {
  const { status, applicationNo } = application;
  // The signing flag has three values: true while authorization is required, false once a merchant
  // number exists, and null otherwise. The number exists only after approval: numeric id 123 gives
  // 1600000123, which is masked as ******0123.
  return {
    ...application,
    ...sceneFields,
    stage: STAGES[status],
    supplementRevision: 0,
    contactType: 'legal_representative',
    wxpaySignRequired: status === 'authorization_required' || (merchantNo === null ? null : false),
    rejectionReasonMasked: FEEDBACK[status] ?? null,
    externalMerchantAccountReference: merchantNo,
    externalMerchantAccountMasked: merchantNo && `******${merchantNo.slice(-4)}`,
    materialChecklist: Object.keys(materialLabels)
      .filter((code) => isKeyOf(materialLabels, code))
      .map((code) => ({ code, ready: !missing.has(code) })),
    authorizationUrl: status === 'authorization_required' ? `${SIGNING_ORIGIN}/sign/${applicationNo}` : null,
  };
}

/** Also the receipt of every write to the application. */
export const providerApplicationView = (onboarding: Onboarding) => {
  // The application may still be absent. The view then has a draft revision all the same, with a
  // null business scope and a rollout that is not configured.
  const { community, application } = onboarding;
  return {
    communityId: community.id,
    draftRevision: draftRevisionOf(onboarding),
    policy: {
      providerApprovalIsAuthoritative: true,
      platformCannotApproveProviderReview: true,
      productionFailClosed: true,
      sensitiveMaterialNeverReturned: true,
      superAdministratorMustBeLegal: true,
    },
    collectionConfiguration: {
      source: 'a_platform_configuration',
      authorizesPayment: false,
      businessScope: application?.businessScope ?? null,
      nativeRollout: application?.status === 'approved' ? 'native_live' : 'not_configured',
    },
    route: {
      mode: 'wechat_partner',
      environment: 'production',
      status: 'ready',
      productionSubmissionAllowed: true,
    },
    blockedReasons: [],
    application: application && applicationView(application, merchantNoOf(onboarding)),
  };
};

/**
 * Only verification moves the current step, from 2 to 3; approval of the application leaves that
 * number alone and marks the steps as completed instead.
 */
export function journeyView(world: World, onboarding: Onboarding) {
  const { community, verification, application, accountChanges } = onboarding;
  const isApproved = application?.status === 'approved';
  const currentStep = verification === 'approved' ? 3 : 2;
  // Steps count from 1. With verification outstanding, step 1 is completed, step 2 is current and
  // later ones are pending; an approved application overrides all of this.
  const statusOf = (step: number) =>
    step < currentStep || isApproved ? 'completed' : step === currentStep ? 'current' : 'pending';
  return {
    communityId: community.id,
    selectedChannel: 'wechat',
    currentStep,
    allowedActions: allowedActionsOf(onboarding),
    steps: journeySteps.map((step, index) => ({ step: index + 1, ...step, status: statusOf(index + 1) })),
    configuration: { key: 'payment.merchant_onboarding.channels.v1', schemaVersion: 1, configured: true },
    availableChannels: [
      {
        channel: 'wechat',
        effective: true,
        newApplicationsEnabled: true,
        applicantVisible: true,
        applicantSubmittable: true,
      },
    ],
    merchantVerification: {
      id: idOf(`verification for ${community.id}`),
      userId: ownerIdOf(community),
      status: verification,
      type: onboarding.profile?.subjectType === 'sole_proprietor' ? 'sole_proprietor' : 'company',
      reviewedAt: verification === 'approved' ? timeText(world.startedAt - 30 * DAY_MS) : null,
      changePending: false,
      documents: { businessLicense: true, identityFront: true, identityBack: true },
      legalNameMasked: `${community.name.slice(0, 2)}***工作室`,
      payoutAccountMasked: '6222****4821',
    },
    merchantProfile: profileView(world, onboarding),
    providerApplication: providerApplicationView(onboarding),
    settlementCapability: isApproved
      ? { status: 'ready', eligibilityConfirmed: true, capabilityVersion: 'v1' }
      : { status: 'not_configured', eligibilityConfirmed: false },
    settlementAccountChanges: accountChanges.map((change) => ({
      ...change,
      merchantProfileId: merchantProfileIdOf(community.id),
    })),
  };
}
