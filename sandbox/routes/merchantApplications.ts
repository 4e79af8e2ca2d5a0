/*
 * Takes a community's merchant application through its states, all held in the sandbox world and
 * changed in place. Handlers fetch the onboarding through `onboardingOf` or, for changes,
 * `allowedTo`, and answer with a view of it. Saving clears codes from `missing`; submitting needs
 * that set empty, sets `reviewing` and queues a verdict. The verdict waits in `atWechat` until a
 * sync moves it into `status`. Signing then turns `authorization_required` into `approved` and
 * opens the merchant.
 */
import { randomUUID } from 'node:crypto';

import { isRecord, isSafeInteger, type JsonRecord, recordOf } from '../../src/core/json';
import { found, oncePerKey, textOf } from '../answers';
import { htmlPage, openRoutes, refuse, routes, type SandboxRequest, under } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import {
  newApplication,
  type Onboarding,
  ownerIdOf,
  type PartnerApplication,
} from '../world/merchantApplications';
import {
  allowedActionsOf,
  draftRevisionOf,
  journeyView,
  profileView,
  providerApplicationView,
  SIGNING_ORIGIN,
} from '../world/merchantJourney';
import { managedCommunity } from './communities';

type Request = SandboxRequest<'id', Account>;

/**
 * Only these names are copied from a saved body into `sceneFields`; a scene's field missing here
 * would be dropped without an error.
 */
const SCENE_FIELDS = ['websiteUrl', 'appAppId', 'officialAccountAppId', 'miniProgramAppId'];
/** A website speaks for itself; the other scenes need screenshots. */
const SCREENSHOTS: Record<string, string> = {
  app: 'appPageReferences',
  official_account: 'officialAccountPageReferences',
  mini_program: 'miniProgramPageReferences',
};

/**
 * Returns the refusal instead of throwing it, so that callers write `throw` themselves and
 * TypeScript narrows the checked values afterwards.
 */
const invalid = (message: string) => refuse(400, 'VALIDATION_ERROR', message);

/**
 * Enough for reading. Changes go through `allowedTo`, which adds the checks on ownership and
 * state.
 */
export const onboardingOf = ({ params, account }: Request, world: World) =>
  world.merchantApplications.of(managedCommunity(world, params.id, account, 'merchant.open'));

/**
 * Checks in a fixed order: the permission, then ownership (403), then whether the present state
 * offers the action (409). A manager who isn't the owner therefore gets the 403 whatever the
 * state. Callers change the returned onboarding directly.
 */
export function allowedTo(action: string, request: Request, world: World): Onboarding {
  const onboarding = onboardingOf(request, world);
  if (ownerIdOf(onboarding.community) !== request.account.id)
    throw refuse(403, 'OWNER_REQUIRED', '仅社群主可办理');
  if (!allowedActionsOf(onboarding).includes(action)) throw refuse(409, 'STATE_CONFLICT', '当前状态不能办理');
  return onboarding;
}

/**
 * Text that `textOf` gives back as empty is refused just like a field that isn't there.
 */
function required(body: JsonRecord, name: string): string {
  const text = textOf(body[name]);
  if (!text) throw invalid(`${name} 无效`);
  return text;
}

/** Answers how many materials the body refers to. Each must have arrived in the storage, for this community. */
function countMaterials({ body, params }: Request, { merchantApplications, storage }: World): number {
  // Searching the serialised body finds references at any depth, so new fields that carry them
  // need no change here. A body without any yields 0, and a reference used twice counts twice;
  // `save` only asks whether the count is above zero.
  const references = JSON.stringify(body).match(/mdoc1\.[\w.-]+/g) ?? [];
  for (const reference of references) {
    const objectKey = merchantApplications.materials.get(reference);
    // An unknown reference has no object key, so the optional call gives undefined and the request
    // is refused. The id can be looked for in the key because the route that grants the upload
    // builds it in.
    if (!objectKey?.includes(params.id) || !storage.arrived(objectKey)) {
      throw refuse(422, 'MATERIAL_MISSING', '材料尚未上传');
    }
  }
  return references.length;
}

/**
 * Every refusal comes before the application is created or changed, so a refused save leaves no
 * half-written draft. Keep new checks above the `??=` line.
 */
function save(request: Request, world: World): Onboarding {
  const onboarding = allowedTo('save_provider_application', request, world);
  const { body } = request;
  const { salesScenes, secureApplication } = body;
  if (body.openingIntentConfirmed !== true || !Array.isArray(salesScenes)) throw invalid('申请资料无效');
  const merchantShortName = required(body, 'merchantShortName');
  const materials = countMaterials(request, world);

  // Only the first save creates the application. Later ones reuse the same object, and with it its
  // number and what has been cleared from `missing`.
  const application = (onboarding.application ??= newApplication(onboarding.community));
  application.revision += 1;
  application.merchantShortName = merchantShortName;
  // A body without a scope keeps the earlier one, unlike the scene fields below, which are
  // replaced as a whole.
  application.businessScope = textOf(body.businessScope) ?? application.businessScope;
  application.salesScenes = salesScenes.map(String);
  // Rebuilt from this body alone: if the last save sent `websiteUrl` and this one sends just
  // `appAppId`, only `appAppId` remains.
  application.sceneFields = Object.fromEntries(
    SCENE_FIELDS.filter((name) => name in body).map((name) => [name, String(body[name])]),
  );
  // Saving is the way back from a rejection; an application in another status keeps it.
  if (application.status === 'rejected') application.status = 'draft';

  // This is the application's own set, so each deletion counts at once for `submit`, which refuses
  // while anything is left in it.
  const { missing } = application;
  if (materials > 0) missing.delete('supplementary_materials');
  if (body.qualificationReferences) missing.delete('industry_qualification');
  // Without a secure part the codes below stay as earlier saves left them. With one, its mere
  // presence clears the three codes; only `sales` is looked into.
  if (isRecord(secureApplication)) {
    for (const code of [
      'legal_representative_identity',
      'settlement_account',
      'secure_application',
    ] as const) {
      missing.delete(code);
    }
    const sales = recordOf(secureApplication.sales);
    if (sales.qualificationReferences) missing.delete('industry_qualification');
    // For scenes `['web', 'app']`, `web` has no entry in `SCREENSHOTS` and passes, while `app`
    // passes only if `sales.appPageReferences` is filled.
    const isShown = application.salesScenes.every(
      (scene) => !SCREENSHOTS[scene] || sales[SCREENSHOTS[scene]],
    );
    // Works in both directions: adding a scene without its screenshots puts the code back,
    // although an earlier save had cleared it.
    missing[isShown ? 'delete' : 'add']('sales_scene');
  }
  return onboarding;
}

const typedProfile = (body: JsonRecord) => ({
  legalRepresentativeName: required(body, 'legalRepresentativeName'),
  businessCategory: required(body, 'businessCategory'),
  servicePhoneMasked: required(body, 'servicePhoneMasked'),
  contactPhoneMasked: required(body, 'contactPhoneMasked'),
});

/** A save that names the revision on which it rests sends only what may change. */
function keptOfProfile(onboarding: Onboarding, body: JsonRecord) {
  // Without a profile, `&&` yields that empty value itself, and the body must name the same one,
  // not 0. With a profile, it must name the current revision; otherwise somebody saved in between
  // and the request is refused with 409.
  const { profile } = onboarding;
  if (body.expectedDraftRevision !== (profile && draftRevisionOf(onboarding))) {
    throw refuse(409, 'DRAFT_REVISION_CONFLICT', '主体资料已变化');
  }
  // The whole stored profile is handed back; the PUT route spreads it first and overwrites what
  // may change. A first save has nothing to keep, so the legal representative must be named.
  return profile ?? { legalRepresentativeName: required(body, 'legalRepresentativeName') };
}

/** A keyed step of the application, answered with its receipt. */
const step =
  (action: string, take: (application: PartnerApplication, world: World) => void) =>
  (request: Request, world: World) =>
    providerApplicationView(
      oncePerKey(request, world, () => {
        // The check stands inside the keyed callback. Outside it, a repeated request would be
        // judged by the state that the first one left behind.
        const onboarding = allowedTo(action, request, world);
        const application = found(onboarding.application, 'APPLICATION_NOT_FOUND', '尚未发起申请');
        // `take` may throw, so it runs before the revision and the sync time move; a refused step
        // changes neither.
        take(application, world);
        application.revision += 1;
        application.lastSyncedAt = world.timestamp();
        return onboarding;
      }),
    );

/**
 * Serves both submitting and supplementing. The verdict arrives later and goes to `atWechat`, not
 * `status`, so the application stays `reviewing` until the client syncs. A short name containing
 * 测试 is rejected even on an `approved` verdict, which gives testers a way to reach the rejected
 * state.
 */
const submit = step('submit_provider_application', (application, { later }) => {
  if (application.missing.size > 0) throw refuse(422, 'MATERIALS_INCOMPLETE', '材料尚未齐全');
  application.status = 'reviewing';
  later.add('merchant application', (verdict) => {
    const passes = verdict === 'approved' && !application.merchantShortName.includes('测试');
    application.atWechat = passes ? 'authorization_required' : 'rejected';
  });
});

/** A community's application for a merchant account at WeChat Pay. */
export const merchantApplicationRoutes = routes({
  'GET /merchant-payment-profiles/communities/{id}/onboarding-journey': (request, world) =>
    journeyView(world, onboardingOf(request, world)),

  'GET /merchant-payment-profiles/communities/{id}': ({ params, account }, world) => {
    const community = managedCommunity(world, params.id, account, 'merchant.open', 'merchant.manage');
    return profileView(world, world.merchantApplications.of(community));
  },

  'GET /merchant-payment-profiles/communities/{id}/wechat-partner/application': (request, world) => {
    const { application, ...view } = providerApplicationView(onboardingOf(request, world));
    // A null scope becomes undefined, which JSON leaves out, so the client sees no such field
    // instead of a null.
    return {
      ...view,
      application: application && { ...application, businessScope: application.businessScope ?? undefined },
    };
  },

  'GET /merchant-payment-capabilities/communities/{id}': ({ params, account }, world) => {
    const community = managedCommunity(world, params.id, account, 'merchant.open', 'merchant.manage');
    const route = {
      channel: 'wechat',
      mode: 'wechat_partner',
      status: 'approved',
      capabilityVersion: 'v1',
      approvalSource: 'provider_api',
      enabledProducts: ['app', 'native'],
      appAuthorizedTerminals: ['android', 'ios'],
      splitAuthorized: true,
    };
    // The list is empty until a merchant exists for the community, which the signing below brings
    // about.
    return {
      communityId: community.id,
      policy: { productionFailClosed: true, providerApprovalIsAuthoritative: true },
      routes: world.merchants.of(community.id) ? [route] : [],
    };
  },

  'PUT /merchant-payment-profiles/communities/{id}': (request, world) => {
    const onboarding = allowedTo('save_merchant_profile', request, world);
    const { body } = request;
    if (body.agreementAccepted !== true) throw invalid('请先同意商户入网及结算协议');
    // The order of the spread matters: fields after it overwrite the kept profile. The old profile
    // is still in place while the new one is built, so its revision can be read: none gives 1, and
    // 3 gives 4.
    onboarding.profile = {
      ...('expectedDraftRevision' in body ? keptOfProfile(onboarding, body) : typedProfile(body)),
      businessAddress: required(body, 'businessAddress'),
      agreementVersion: textOf(body.agreementVersion) ?? undefined,
      subjectType: required(body, 'subjectType'),
      settlementAccountType: required(body, 'settlementAccountType'),
      updatedAt: world.timestamp(),
      draftRevision: (onboarding.profile?.draftRevision ?? 0) + 1,
    };
    return profileView(world, onboarding);
  },

  'PUT /merchant-payment-profiles/communities/{id}/wechat-partner/application': (request, world) =>
    providerApplicationView(oncePerKey(request, world, () => save(request, world))),

  'POST /merchant-payment-profiles/communities/{id}/wechat-partner/application/submit': submit,
  'POST /merchant-payment-profiles/communities/{id}/wechat-partner/application/supplement': submit,
  'POST /merchant-payment-profiles/communities/{id}/wechat-partner/application/sync': step(
    'sync_provider_application',
    (application) => {
      // Takes the waiting verdict once and clears it. A sync with no verdict waiting keeps the
      // status, yet `step` still raises the revision.
      application.status = application.atWechat ?? application.status;
      application.atWechat = null;
    },
  ),

  'POST /merchant-payment-profiles/communities/{id}/documents/init': (request, world) => {
    const { community } = allowedTo('save_provider_application', request, world);
    const { body, account } = request;
    const { byteSize } = body;
    // From 1 byte up to 20 × 1024 × 1024 = 20,971,520 bytes, both included.
    if (!isSafeInteger(byteSize, 1, 20 * 1024 * 1024)) throw invalid('材料不能超过 20MB');
    const id = randomUUID();
    // The community's id in the path is what `countMaterials` later looks for, so the layout can't
    // change on its own.
    const objectKey = `merchant-onboarding/${community.id}/${account.id}/${id}/${required(body, 'fileName')}`;
    const upload = world.storage.grant({ objectKey, mimeType: required(body, 'mimeType'), byteSize });
    const reference = `mdoc1.${id}`;
    // Recorded before a byte is uploaded. That is why a known reference isn't enough for a save,
    // which also asks the storage whether the file has arrived.
    world.merchantApplications.materials.set(reference, objectKey);
    return { reference, upload };
  },
});

const signingPage = (content: string) =>
  htmlPage(`<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>商户签约（沙盒）</title>
  <body style="max-width: 420px; margin: 48px auto; padding: 0 20px; font: 16px/1.8 system-ui, sans-serif">
  <h1>商户签约（沙盒）</h1>
  ${content}
</html>`);

/**
 * Guards both showing and signing. Once signed, the application is `approved`, so a second
 * signature gets a 409 and the merchant isn't opened twice.
 */
function awaitingSignature({ merchantApplications }: World, applicationNo: string) {
  const { community, application } = found(
    merchantApplications.numbered(applicationNo),
    'NOT_FOUND',
    '申请不存在',
  );
  if (application?.status !== 'authorization_required')
    throw refuse(409, 'STATE_CONFLICT', '这份申请不需要签约');
  return { community, application };
}

/** Stands for the page on which the owner signs. WeChat tells the platform of it at once. */
export const signingRoutes = under(
  SIGNING_ORIGIN,
  openRoutes({
    'GET /sign/{no}': ({ params }, world) => {
      const { applicationNo } = awaitingSignature(world, params.no).application;
      return signingPage(
        `<p>申请单 ${applicationNo} 已通过审核。</p><form method="post"><button>确认签约</button></form>`,
      );
    },

    'POST /sign/{no}': ({ params }, world) => {
      const { community, application } = awaitingSignature(world, params.no);
      // Signing sets the status itself and needs no sync, unlike the review's verdict.
      application.status = 'approved';
      application.revision += 1;
      application.lastSyncedAt = world.timestamp();
      world.merchants.open(community);
      return signingPage('<p>签约完成，请返回 APP。</p>');
    },
  }),
);
