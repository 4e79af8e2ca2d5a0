/*
 * Saves the whole application in one request, tied to the profile, draft revision and application
 * number that the client last saw. The client reads these from the draft context, sends them back
 * as `binding`, and can later ask by request id whether the save took place. The onboarding is the
 * one that the routes in `merchantApplications` work on, while the receipts are kept in
 * `world.merchantDraftSaves`.
 */
import { isRecord, recordOf } from '../../src/core/json';
import { PRODUCTION_WEB_ORIGIN } from '../../src/core/settings';
import { materialLabels } from '../../src/merchant/onboarding/journey/journeyLabels';
import { found, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { newApplication, type Onboarding } from '../world/merchantApplications';
import { draftRevisionOf } from '../world/merchantJourney';
import { merchantProfileIdOf } from '../world/merchants';
import { allowedTo, onboardingOf } from './merchantApplications';

/** The platform chooses where a merchant sells: on its community's page of the website. */
const websiteOf = ({ community }: Onboarding) => `${PRODUCTION_WEB_ORIGIN}/c/${community.numericId}`;

const numberOf = ({ application }: Onboarding) => application?.applicationNo ?? null;

/**
 * Answers both the save and the later lookup. An id used by another community is reported as
 * `unknown`, just like one never used, so nothing of that save shows. `matchesCurrentSave` turns
 * false once the draft revision has moved on, though the receipt remains.
 */
function resultView({ merchantDraftSaves }: World, onboarding: Onboarding, requestId: string) {
  const communityId = onboarding.community.id;
  const known = merchantDraftSaves.get(requestId);
  const save = known?.communityId === communityId ? known : undefined;
  return {
    version: 1,
    communityId,
    merchantProfileId: merchantProfileIdOf(communityId),
    requestId,
    outcome: save ? 'saved' : 'unknown',
    receipt: save?.receipt ?? null,
    currentDraftRevision: draftRevisionOf(onboarding),
    currentApplicationNo: numberOf(onboarding),
    matchesCurrentSave: save?.revision === draftRevisionOf(onboarding),
    automaticRetryAllowed: false,
  };
}

/** The whole application, saved as a draft under a request id by which it's found again. */
export const merchantDraftRoutes = routes({
  'GET /merchant-payment-profiles/communities/{id}/wechat-partner/application/draft-context-v1': (
    request,
    world,
  ) => {
    const onboarding = onboardingOf(request, world);
    const { community, profile, application, verification } = onboarding;
    // Called only for its refusal: without a saved profile there is nothing to bind a draft to.
    found(profile, 'MERCHANT_PROFILE_NOT_FOUND', '尚未保存商家主体');
    // Reading must not start an application, so the new one serves only for its initial `missing`
    // set and is then dropped. The wider `Set<string>` type lets the label codes below be looked
    // up in it.
    const missing: Set<string> = (application ?? newApplication(community)).missing;
    const isVerified = verification === 'approved';
    return {
      version: 1,
      communityId: community.id,
      merchantProfileId: merchantProfileIdOf(community.id),
      draftRevision: draftRevisionOf(onboarding),
      applicationNo: numberOf(onboarding),
      platformSalesScene: { scene: 'web', websiteUrl: websiteOf(onboarding) },
      reuse: {
        subjectRegistration: isVerified,
        identityFront: isVerified,
        identityBack: isVerified,
        secureApplication: !missing.has('secure_application'),
      },
      materialChecklist: Object.entries(materialLabels).map(([code, label]) => ({
        code,
        label,
        ready: !missing.has(code),
      })),
    };
  },

  'PUT /merchant-payment-profiles/communities/{id}/wechat-partner/application/draft-v1': (request, world) => {
    const onboarding = allowedTo('save_provider_application', request, world);
    const { community } = onboarding;
    const binding = recordOf(request.body.binding);
    const draft = recordOf(request.body.draft);
    const requestId = textOf(binding.requestId);
    const merchantShortName = textOf(draft.merchantShortName);
    if (
      !requestId ||
      !merchantShortName ||
      draft.openingIntentConfirmed !== true ||
      !isRecord(draft.secureApplication)
    ) {
      throw refuse(400, 'VALIDATION_ERROR', '申请资料无效');
    }
    // Must come before the freshness check. A first save sends `expectedApplicationNo: null` and
    // creates a numbered application, so repeating it would no longer match and would get a 409
    // instead of its receipt. A repeat changes nothing, even if its draft differs.
    if (world.merchantDraftSaves.has(requestId)) return resultView(world, onboarding, requestId);

    const { expectedMerchantProfileId, expectedDraftRevision, expectedApplicationNo } = binding;
    // All three must match. The application number also catches an application started elsewhere
    // since the client read its context, which the draft revision alone needn't show.
    const isFresh =
      expectedMerchantProfileId === merchantProfileIdOf(community.id) &&
      expectedDraftRevision === draftRevisionOf(onboarding) &&
      expectedApplicationNo === numberOf(onboarding);
    if (!isFresh) throw refuse(409, 'DRAFT_REVISION_CONFLICT', '主体资料已变化');

    const application = (onboarding.application ??= newApplication(community));
    application.revision += 1;
    application.merchantShortName = merchantShortName;
    // The draft is complete in itself, so a scope left out is cleared; the other save route keeps
    // the old one.
    application.businessScope = textOf(draft.businessScope) ?? null;
    application.salesScenes = ['web'];
    application.sceneFields = { websiteUrl: websiteOf(onboarding) };
    if (application.status === 'rejected') application.status = 'draft';
    // Codes not listed here, such as `industry_qualification`, stay in `missing` if they were
    // there, and still hold back submission.
    for (const code of [
      'legal_representative_identity',
      'settlement_account',
      'sales_scene',
      'secure_application',
    ] as const) {
      application.missing.delete(code);
    }
    // Stored last, when the application has its number and new revision. For a first save the
    // receipt thus pairs a null `expectedApplicationNo` with the number just given.
    world.merchantDraftSaves.set(requestId, {
      communityId: community.id,
      revision: draftRevisionOf(onboarding),
      receipt: {
        expectedDraftRevision,
        expectedApplicationNo,
        savedApplicationNo: application.applicationNo,
        savedApplicationRevision: application.revision,
        savedAt: world.timestamp(),
      },
    });
    return resultView(world, onboarding, requestId);
  },

  'GET /merchant-payment-profiles/communities/{id}/wechat-partner/application/draft-v1/{profile}/save-results/{requestId}':
    (request, world) => resultView(world, onboardingOf(request, world), request.params.requestId),
});
