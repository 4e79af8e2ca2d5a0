import type { BusinessScope, MerchantScene } from './merchantFields';

export type DraftSection = 'profile' | 'application' | 'secure';

/** Texts and references stand under the keys of their fields; a dot in a key is no path here. */
export interface MerchantApplicationDraft extends Record<DraftSection, Record<string, string>> {
  references: Record<string, string[]>;
  /** In the order in which they were chosen. */
  scenes: MerchantScene[];
  subjectType: string;
  businessScope: BusinessScope | '';
  accountType: 'corporate' | 'operator';
  agreementAccepted: boolean;
  openingIntentConfirmed: boolean;
  /** The secure application is written in full, in place of the one that the server has. */
  replaceSecure: boolean;
}

/** The part of a draft that must not outlast the owner's look at it, emptied. */
export const blankSensitivePart = () => ({
  secure: {},
  references: {},
  agreementAccepted: false,
  openingIntentConfirmed: false,
  replaceSecure: false,
});

export const emptyMerchantApplicationDraft = (): MerchantApplicationDraft => ({
  profile: {},
  application: {},
  scenes: [],
  subjectType: '',
  businessScope: '',
  accountType: 'corporate',
  ...blankSensitivePart(),
});
