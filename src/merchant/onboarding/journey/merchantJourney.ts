import { areDistinct, haveDistinctIds } from '../../../core/areDistinct';
import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { isRecord, recordOf } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { businessScopes, merchantScenes } from '../application/merchantFields';
import {
  journeySteps,
  materialLabels,
  merchantApplicationLabels,
  settlementChangeLabels,
} from './journeyLabels';

const ACTIONS = [
  'complete_merchant_verification',
  'save_merchant_profile',
  'save_provider_application',
  'submit_provider_application',
  'sync_provider_application',
  'open_provider_authorization',
  'request_settlement_account_change',
] as const;
export type MerchantAllowedAction = (typeof ACTIONS)[number];

const CHANNEL_SWITCHES = ['effective', 'newApplicationsEnabled', 'applicantVisible', 'applicantSubmittable'];
const SAFEGUARDS = [
  'providerApprovalIsAuthoritative',
  'platformCannotApproveProviderReview',
  'productionFailClosed',
  'sensitiveMaterialNeverReturned',
  'superAdministratorMustBeLegal',
];

const unreadable = refusal('商户办理信息暂时无法确认，请刷新或联系管理员');
const unsafe = refusal('商户安全信息不完整，暂不能继续办理');

const steps = is
  .list(
    is.record({
      step: is.integer(),
      key: is.string,
      status: is.oneOf(['completed', 'current', 'pending', 'blocked']),
    }),
    3,
    3,
  )
  .where((all) =>
    all.every(({ step, key }, index) => step === index + 1 && key === journeySteps[index]?.key),
  );

/** The switches of the WeChat channel; none when the platform doesn't offer it. */
const wechatSwitches = is.readBy((channels) => {
  const [wechat, another] = is
    .list(isRecord)
    .require(channels, unreadable)
    .filter(({ channel }) => channel === 'wechat');
  if (another) throw unreadable();
  return wechat ? CHANNEL_SWITCHES.map((name) => is.boolean.require(wechat[name], unreadable)) : null;
});

const application = is.record({
  status: is.keyOf(merchantApplicationLabels),
  salesScenes: is.list(is.oneOf(merchantScenes)),
  materialChecklist: is
    .list(is.record({ code: is.keyOf(materialLabels), ready: is.boolean }), 0, 10)
    .where((entries) => areDistinct(entries.map(({ code }) => code))),
  merchantShortName: is.text(0, 200),
  lastSyncedAt: is.nullable(isIsoDateTime),
});

const providerApplicationOf = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    policy: is.either(isRecord).where((policy) => SAFEGUARDS.every((name) => policy[name] === true), unsafe),
    collectionConfiguration: is.optional(
      is.record({
        source: is.equal('a_platform_configuration'),
        authorizesPayment: is.equal(false),
        businessScope: is.nullable(is.oneOf(businessScopes)),
        nativeRollout: is.oneOf(['not_configured', 'acceptance', 'native_live']),
      }),
    ),
    route: is.record({
      mode: is.oneOf(['wechat_partner', 'mock_isolated', null]),
      environment: is.oneOf(['mock', 'sandbox', 'production', null]),
      status: is.oneOf(['ready', 'mock_only', 'not_configured', 'disabled']),
      productionSubmissionAllowed: is.boolean,
    }),
    application: is.nullable(application),
  });

const settlementCapability = is.either(
  is.record({
    status: is.equal('ready'),
    eligibilityConfirmed: is.equal(true),
    capabilityVersion: is.text(1, 200),
  }),
  is.record({
    status: is.oneOf(['gray_release_not_eligible', 'not_configured']),
    eligibilityConfirmed: is.boolean,
  }),
);

const accountChangesOf = (profileId: unknown) =>
  is
    .list(
      is.record({
        id: is.readBy((id) => nativeEntityId(is.text(0, 200).require(id, unreadable))),
        merchantProfileId: is.string.where((id) => id === profileId),
        status: is.keyOf(settlementChangeLabels),
        accountType: is.oneOf(['corporate', 'operator']),
        createdAt: isIsoDateTime,
      }),
      0,
      200,
    )
    .where(haveDistinctIds);

const replyOf = (communityId: string, profileId: unknown) =>
  is.record({
    communityId: is.equal(communityId),
    selectedChannel: is.equal('wechat'),
    currentStep: is.oneOf([1, 2, 3]),
    allowedActions: is.list(is.oneOf(ACTIONS)),
    steps,
    configuration: is.record({
      key: is.equal('payment.merchant_onboarding.channels.v1'),
      schemaVersion: is.equal(1),
      configured: is.boolean,
    }),
    availableChannels: wechatSwitches,
    merchantVerification: is.nullable(
      is.record({ status: is.oneOf(['draft', 'pending_review', 'approved', 'rejected']) }),
    ),
    merchantProfile: is.nullable(
      is.record({
        communityId: is.equal(communityId),
        merchantScope: is.equal('community_sub_merchant'),
        legalName: is.text(0, 200),
      }),
    ),
    providerApplication: providerApplicationOf(communityId),
    settlementCapability: is.optional(settlementCapability),
    settlementAccountChanges: accountChangesOf(profileId),
  });

export type JourneyReply = Checked<typeof replyOf>;

export const checkJourneyReply = (reply: unknown, communityId: string): JourneyReply =>
  replyOf(communityId, recordOf(recordOf(reply).merchantProfile).id).require(reply, unreadable);

function applicationOf(saved: Checked<typeof application>) {
  const { status, merchantShortName, salesScenes, lastSyncedAt, materialChecklist } = saved;
  return {
    status,
    label: merchantApplicationLabels[status],
    shortName: merchantShortName,
    appSceneDeclared: salesScenes.includes('app'),
    lastSyncedAt,
    materials: Object.entries(materialLabels).map(([code, label]) => ({
      label,
      ready: materialChecklist.some((entry) => entry.code === code && entry.ready),
    })),
  };
}

export function journeyOf(reply: JourneyReply) {
  const { route, collectionConfiguration: collection, application: saved } = reply.providerApplication;
  return {
    communityId: reply.communityId,
    currentStep: reply.currentStep,
    steps: reply.steps.map(({ step, status }, index) => ({
      number: step,
      label: journeySteps[index]?.label ?? '',
      status,
    })),
    newApplicationsAvailable:
      reply.configuration.configured && (reply.availableChannels?.every(Boolean) ?? false),
    verification: reply.merchantVerification?.status ?? ('not_started' as const),
    legalName: reply.merchantProfile?.legalName ?? null,
    application: saved && applicationOf(saved),
    productionRoute:
      route.mode === 'wechat_partner' &&
      route.environment === 'production' &&
      route.status === 'ready' &&
      route.productionSubmissionAllowed,
    collectionScope: collection?.businessScope ?? null,
    nativeRollout: collection?.nativeRollout ?? 'not_configured',
    settlementStatus: reply.settlementCapability?.status ?? 'not_configured',
    accountChanges: reply.settlementAccountChanges.map(({ id, status, createdAt, accountType }) => ({
      id,
      status,
      label: settlementChangeLabels[status],
      createdAt,
      accountType,
    })),
  };
}

/** How far a community has come on its way to a merchant account of its own. */
export type AndroidMerchantJourney = ReturnType<typeof journeyOf>;

export const readAndroidMerchantJourney = (reply: unknown, communityId: string): AndroidMerchantJourney =>
  journeyOf(checkJourneyReply(reply, communityId));

export const merchantProfilePath = (communityId: string) =>
  `/merchant-payment-profiles/communities/${communityId}`;
