/*
 * Tracks how each community gets to a merchant account: the owner's verification, the subject's
 * profile, the application and changes of the settlement account. `of` makes a community's record
 * when first asked and returns the same object later, so edits to it persist. A community that
 * already has a merchant begins with an approved application, and one without begins with neither
 * profile nor application. A few communities are then set to other stages, which relies on `of`
 * having stored their records.
 */
import type {
  materialLabels,
  merchantApplicationLabels,
} from '../../src/merchant/onboarding/journey/journeyLabels';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Community } from './communities';
import { DAY_MS, timeText } from './time';

/**
 * Taken from the keys of the label table, so a status can't be used here without a label there.
 */
export type ApplicationStatus = keyof typeof merchantApplicationLabels;
export type MaterialCode = keyof typeof materialLabels;

export interface SubjectProfile {
  legalRepresentativeName: string;
  businessCategory?: string;
  businessAddress: string;
  servicePhoneMasked?: string;
  contactPhoneMasked?: string;
  subjectType: string;
  settlementAccountType: string;
  agreementVersion?: string;
  updatedAt: string;
  draftRevision: number;
}

/** Of the secure application and of the materials, only the fact that they came is kept. */
export interface PartnerApplication {
  applicationNo: string;
  revision: number;
  status: ApplicationStatus;
  /** What WeChat has decided and the platform hasn't asked for yet. */
  atWechat: ApplicationStatus | null;
  merchantShortName: string;
  businessScope: string | null;
  salesScenes: string[];
  /** The website and the AppIDs of its scenes. */
  sceneFields: Record<string, string>;
  /**
   * The materials still to be supplied; a code is taken out or put back as the application moves
   * on.
   */
  missing: Set<MaterialCode>;
  lastSyncedAt: string | null;
}

/** A community's way to a merchant account. */
export interface Onboarding {
  community: Community;
  /** The owner's proof of identity, which is given outside the app. */
  verification: 'pending_review' | 'approved';
  profile: SubjectProfile | null;
  application: PartnerApplication | null;
  accountChanges: { id: string; status: string; accountType: string; createdAt: string }[];
}

/**
 * Gives an empty string when no member is the owner.
 */
export const ownerIdOf = ({ members }: Community) =>
  members.find(({ role }) => role === 'owner')?.accountId ?? '';

/**
 * The number depends only on the community: 1234 gives WX202600001234. A new set is made on each
 * call, so that supplying a material for one application doesn't change another.
 */
export const newApplication = ({ numericId }: Community): PartnerApplication => ({
  applicationNo: `WX2026${String(numericId).padStart(8, '0')}`,
  revision: 0,
  status: 'draft',
  atWechat: null,
  merchantShortName: '',
  businessScope: null,
  salesScenes: [],
  sceneFields: {},
  missing: new Set([
    'legal_representative_identity',
    'industry_qualification',
    'settlement_account',
    'sales_scene',
    'secure_application',
  ]),
  lastSyncedAt: null,
});

function submittedEarlier(community: Community, status: ApplicationStatus, at: string) {
  const profile: SubjectProfile = {
    legalRepresentativeName: '许明川',
    businessCategory: '文化艺术交流',
    businessAddress: '杭州市西湖区文三路 218 号 3 幢 502 室',
    servicePhoneMasked: '0571-****6620',
    contactPhoneMasked: '138****2046',
    subjectType: 'sole_proprietor',
    settlementAccountType: 'operator',
    updatedAt: at,
    draftRevision: 1,
  };
  // Starts from a blank application to keep its number, then overrides what a submitted one has
  // filled in. Nothing is missing any more.
  const application: PartnerApplication = {
    ...newApplication(community),
    revision: 4,
    status,
    merchantShortName: community.name,
    businessScope: 'community_services',
    salesScenes: ['app'],
    sceneFields: { appAppId: 'wx5f3a9c0e7b2d4816' },
    missing: new Set(),
    lastSyncedAt: at,
  };
  return { profile, application };
}

function createMerchantApplications({ communities, merchants, startedAt }: World) {
  const daysAgo = (days: number) => timeText(startedAt - days * DAY_MS);
  const byCommunity = new Map<string, Onboarding>();

  function of(community: Community): Onboarding {
    const merchant = merchants.of(community.id);
    // The defaults are built only for a community without a record. With a merchant, the last
    // spread puts in a profile and application dated to the day the merchant opened; without one
    // it adds nothing.
    const onboarding = byCommunity.get(community.id) ?? {
      community,
      verification: 'approved',
      profile: null,
      application: null,
      accountChanges: [],
      ...(merchant && submittedEarlier(community, 'approved', merchant.openedAt)),
    };
    byCommunity.set(community.id, onboarding);
    return onboarding;
  }

  // Changes the stored record, as `of` returns the object itself.
  of(communities.bookswap).verification = 'pending_review';
  // Its secure application is asked for again, which makes it the one that the iOS check lets pass from the start.
  const sentBack = submittedEarlier(communities.oldtown, 'supplement_required', daysAgo(2));
  // The set is empty at this point, so exactly these two materials are asked for.
  sentBack.application.missing.add('supplementary_materials').add('secure_application');
  // Replaces the profile and the application but leaves the verification as it was.
  Object.assign(of(communities.oldtown), sentBack);
  // Has to follow the replacement above, which would otherwise bring back the sole proprietor's
  // profile. Without a profile, the values go into an object that nobody keeps.
  for (const company of [communities.hiking, communities.oldtown]) {
    Object.assign(of(company).profile ?? {}, {
      subjectType: 'enterprise',
      settlementAccountType: 'corporate',
    });
  }
  // Newest first. The ids are derived from the position in this list, so moving an entry changes
  // its id.
  of(communities.reading).accountChanges = [
    { status: 'provider_reviewing', accountType: 'corporate', createdAt: daysAgo(1) },
    { status: 'rejected', accountType: 'corporate', createdAt: daysAgo(9) },
    { status: 'active', accountType: 'operator', createdAt: daysAgo(26) },
  ].map((change, index) => ({ id: idOf(`account change ${index}`), ...change }));

  return {
    of,
    // Searches only the records that `of` has already made, and gives undefined for an unknown
    // number.
    numbered: (applicationNo: string) =>
      [...byCommunity.values()].find(({ application }) => application?.applicationNo === applicationNo),
    /** The object in the storage that each granted reference stands for. */
    materials: new Map<string, string>(),
  };
}

declare module '../world' {
  interface World {
    merchantApplications: ReturnType<typeof createMerchantApplications>;
  }
}

addToWorld('merchantApplications', createMerchantApplications);
