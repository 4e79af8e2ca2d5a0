/*
 * Reads how far a community's merchant onboarding has come and turns the reply into a checked
 * journey. Access is verified first, then the journey is requested and matched against the
 * expected shape. Fields that tie the reply to the community are strict and fail the whole of it,
 * while carried ones merely become undefined. Such a failure has the reason "journey", which
 * isAccessGone doesn't take as a loss of rights.
 */
import { recordOf } from '../../../core/json';
import { type Checked, is, type Shape } from '../../../core/shape';
import { textOf } from '../../../core/text';
import {
  type MerchantContext,
  MerchantReadScopeError,
  merchantRequest,
  profileRoot,
  verifyMerchantAccess,
} from './merchantAccess';

/** A field that the journey only carries. One that doesn't fit counts as absent, and its user decides. */
const carried = <T>(shape: Shape<T>) =>
  is.either(
    shape,
    is.readBy(() => undefined),
  );
/**
 * A number where text is expected reads as undefined, so users of these fields must allow for
 * absence.
 */
const text = carried(is.string);
const textOrNull = carried(is.nullable(is.string));
const count = carried(is.integer());
/**
 * Never fails: an absent value reads as false.
 */
const flag = is.readBy(Boolean);
/**
 * The entries are converted one by one, but the value must be a list. Where this shape isn't
 * wrapped in carried, as with allowedActions, a missing list fails the journey.
 */
const texts = is.list(is.readBy(textOf));

/**
 * The profile isn't carried as a whole, so one from another community or of another scope fails
 * the journey instead of passing for no profile.
 */
const profileIn = (communityId: string) =>
  is.record({
    id: is.readBy(textOf),
    communityId: is.equal(communityId),
    merchantScope: is.equal('community_sub_merchant'),
    legalName: is.string,
    subjectType: is.readBy(textOf),
    status: text,
    externalMerchantNo: text,
    updatedAt: text,
    draftRevision: text,
    legalRepresentativeName: text,
    businessAddress: text,
    settlementAccountType: text,
    settlementAccountMasked: text,
    riskStatus: text,
  });

const verification = is.record({
  id: text,
  userId: text,
  status: text,
  type: text,
  reviewedAt: text,
  changePending: flag,
  documents: is.readBy((documents) => {
    // Only whether each document is there is kept; whatever the server sends about it goes no
    // further.
    const { businessLicense, identityFront, identityBack } = recordOf(documents);
    return {
      businessLicense: !!businessLicense,
      identityFront: !!identityFront,
      identityBack: !!identityBack,
    };
  }),
  legalNameMasked: text,
  payoutAccountMasked: text,
});

/**
 * The checklist is carried as one piece, so a single malformed entry makes all of it undefined,
 * not just that entry.
 */
const application = is.record({
  applicationNo: text,
  status: text,
  stage: text,
  revision: count,
  supplementRevision: count,
  businessScope: text,
  salesScenes: carried(texts),
  materialChecklist: carried(is.list(is.record({ code: is.string, ready: is.boolean }))),
  externalMerchantAccountReference: text,
  externalMerchantAccountMasked: textOrNull,
  rejectionReasonMasked: textOrNull,
  lastSyncedAt: textOrNull,
  wxpaySignRequired: carried(is.nullable(is.boolean)),
});

const journeyIn = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    selectedChannel: is.equal('wechat'),
    availableChannels: texts,
    allowedActions: texts,
    steps: is.list(
      is.record({
        key: is.string,
        label: is.string,
        step: carried(is.either(is.integer(), is.string)),
        status: text,
      }),
    ),
    merchantProfile: is.optional(is.nullable(profileIn(communityId))),
    merchantVerification: carried(verification),
    providerApplication: is.record({
      communityId: is.equal(communityId),
      blockedReasons: texts,
      policy: is.record({ sensitiveMaterialNeverReturned: is.equal(true) }),
      application: carried(is.nullable(application)),
      route: carried(is.record({ environment: text, status: text })),
    }),
  });

export type MerchantJourney = Checked<typeof journeyIn>;
export type JourneyProfile = Checked<typeof profileIn>;
export type JourneyVerification = Checked<typeof verification>;
export type JourneyApplication = Checked<typeof application>;

/**
 * Makes a new error for each failure, so that its stack belongs to the read that failed.
 */
const foreign = () => new MerchantReadScopeError('journey');

export const checkedJourney = (reply: unknown, communityId: string): MerchantJourney =>
  journeyIn(communityId).require(reply, foreign);

export async function readMerchantJourney(
  context: MerchantContext,
  signal: AbortSignal,
): Promise<MerchantJourney> {
  // Asks for the right to open merchant matters, not for ownership. A caller that needs the owner
  // has to check that itself, as the material upload does.
  await verifyMerchantAccess(context, signal);
  const reply = await merchantRequest(context, `${profileRoot(context)}/onboarding-journey`, signal);
  // A cancelled read ends with the same error as a reply that doesn't fit, so the error alone
  // doesn't show that the server answered wrongly.
  if (signal.aborted) throw foreign();
  return checkedJourney(reply, context.communityId);
}
