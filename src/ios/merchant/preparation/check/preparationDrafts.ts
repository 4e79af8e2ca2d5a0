/*
 * Reads the records kept on the phone for one merchant and sums up what earlier requests left
 * open. The six reads run side by side, and each failure becomes a value, so one broken record
 * shows up as an issue in its own section. The text from merchantPreparationSource serves to
 * compare two journeys; a journey field that a check newly relies on has to be added there, or its
 * change goes unnoticed.
 */
import { ensure } from '../../../../core/ensure';
import { merchantApplicationJournal } from '../../onboarding/application/applicationJournal';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { merchantDraftStorage } from '../../onboarding/merchantDraft';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import { contactBankDraftStorage } from '../contact/contactBank';
import { identitySceneStorage } from '../identity/identityScene';
import { supportsIdentitySceneSubject } from '../section/sectionRules';
import type { Subject } from '../section/sectionStore';
import { supportingDraftStorage } from '../supporting/supportingMaterials';
import { uboDraftStorage } from '../ubo/uboDraft';

/**
 * A missing record still gives one null for each key, so later values keep their places in the
 * text and can't be taken for one another.
 */
const valuesOf = <T extends object>(record: T | null | undefined, ...keys: (keyof T)[]) =>
  keys.map((key) => record?.[key] ?? null);

/** All that a check rests on. While this text stays the same, its result holds. */
export const merchantPreparationSource = (journey: MerchantJourney): string =>
  JSON.stringify([
    journey.communityId,
    ...valuesOf(
      journey.merchantProfile,
      'id',
      'subjectType',
      'updatedAt',
      'draftRevision',
      'legalRepresentativeName',
      'settlementAccountType',
    ),
    ...valuesOf(
      journey.merchantVerification,
      'id',
      'userId',
      'status',
      'type',
      'reviewedAt',
      'changePending',
      'documents',
    ),
    ...valuesOf(
      journey.providerApplication.application,
      'applicationNo',
      'status',
      'revision',
      'supplementRevision',
      'businessScope',
      'salesScenes',
      'materialChecklist',
    ),
    journey.allowedActions,
  ]);

/**
 * A `read` with null means that nothing was kept, which is different from a record that couldn't
 * be opened or read.
 */
export type RecordRead<T> = { state: 'read'; value: T | null } | { state: 'unavailable'; value?: undefined };

/**
 * The storage is opened inside the `try`, by a callback, so an error thrown on opening is caught
 * like a failed read. The promise doesn't reject for either, which is what lets Promise.all below
 * wait for all six.
 */
async function attempt<T>(open: () => { read: () => Promise<T | null> }): Promise<RecordRead<T>> {
  try {
    return { state: 'read', value: await open().read() };
  } catch {
    return { state: 'unavailable' };
  }
}

type Original = 'clear' | 'pending' | 'unavailable';

/**
 * An unreadable record wins over the flag, because its value can't say whether something is
 * pending.
 */
const originalOf = ({ state }: RecordRead<unknown>, isPending?: boolean): Original =>
  state === 'unavailable' ? state : isPending ? 'pending' : 'clear';

/** A record that can't be read doesn't stop the others. */
export async function readMerchantPreparationDrafts(context: MerchantContext, journey: MerchantJourney) {
  const profile = journey.merchantProfile;
  // The storages below are opened with this profile's id and subject type, so both have to be
  // settled before the first read.
  ensure(profile && supportsIdentitySceneSubject(profile.subjectType), '请先核对原商户主体');
  const subject: Subject = [context, profile.id, profile.subjectType];
  const [contact, identity, ubo, supporting, journal, base] = await Promise.all([
    attempt(() => contactBankDraftStorage(context, profile.id)),
    attempt(() => identitySceneStorage(...subject)),
    attempt(() => uboDraftStorage(...subject)),
    attempt(() => supportingDraftStorage(...subject)),
    attempt(() => merchantApplicationJournal(context)),
    attempt(() => merchantDraftStorage(context)),
  ]);
  // A record that names no profile counts as this one's. If an upload is pending for profile 'a'
  // while 'b' is being checked, the result is 'foreign'; if it names 'b' or none, it is 'pending'.
  const { pending, merchantProfileId = profile.id } = base.value?.material ?? {};
  return {
    contact,
    identity,
    ubo,
    supporting,
    originalApplication: originalOf(journal, journal.value?.stage === 'pending'),
    originalMaterial:
      pending && merchantProfileId !== profile.id ? ('foreign' as const) : originalOf(base, pending),
  };
}
export type MerchantPreparationDrafts = Awaited<ReturnType<typeof readMerchantPreparationDrafts>>;
