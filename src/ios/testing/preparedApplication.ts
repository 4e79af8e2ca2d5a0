/*
 * Fills the phone's draft storages for a merchant application, so that a test can begin with its
 * sections already written. The journey is read first, because its profile gives the id and
 * subject type under which the drafts are kept.
 */
import { readMerchantJourney } from '../merchant/onboarding/merchantJourney';
import type { MerchantContext } from '../merchant/onboarding/merchantAccess';
import { contactBankDraftStorage, emptyContactBankDraft } from '../merchant/preparation/contact/contactBank';
import {
  emptyIdentitySceneDraft,
  emptyIdentitySceneFields,
  identitySceneStorage,
} from '../merchant/preparation/identity/identityScene';
import type { Subject } from '../merchant/preparation/section/sectionStore';
import {
  emptySupportingDraft,
  supportingDraftStorage,
} from '../merchant/preparation/supporting/supportingMaterials';
import { emptyUboDraft, uboDraftStorage } from '../merchant/preparation/ubo/uboDraft';

export const baseFields = { merchantShortName: ' 读书会 ', businessScope: 'community_services' } as const;

/**
 * The begin date is a real leap day, the end is the word for "long-term" instead of a date, and
 * the number ends in a small x.
 */
export const identityFields = {
  ...emptyIdentitySceneFields(),
  legalRepresentativeIdDocType: 'IDENTIFICATION_TYPE_IDCARD',
  legalRepresentativeIdNumber: '33010619800101123x',
  legalRepresentativeIdCardAddress: '杭州市西湖区',
  legalRepresentativeIdCardPeriodBegin: '2020-02-29',
  legalRepresentativeIdCardPeriodEnd: '长期',
};

/** Keeps four sections on the phone with which the check passes. */
export async function keepSections(context: MerchantContext) {
  // The signal is never aborted. The journey must hold a merchant profile, or the next line
  // throws.
  const journey = await readMerchantJourney(context, new AbortController().signal);
  const { id, subjectType } = journey.merchantProfile!;
  const subject: Subject = [context, id, subjectType];
  await contactBankDraftStorage(context, id).write({
    ...emptyContactBankDraft(context, id),
    fields: { contactEmail: ' xu@example.com ', accountBank: '杭州银行', bankBranchId: '', bankName: '' },
  });
  await identitySceneStorage(...subject).write({
    ...emptyIdentitySceneDraft(subject, baseFields.businessScope),
    openingIntentConfirmed: true,
    fields: identityFields,
  });
  // Another subject type gets no such draft, and the other three are written all the same.
  if (subjectType === 'enterprise')
    await uboDraftStorage(...subject).write({ ...emptyUboDraft(...subject), sole: true });
  await supportingDraftStorage(...subject).write(emptySupportingDraft(...subject));
  return { journey, subject };
}
