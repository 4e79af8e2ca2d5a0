/*
 * Prepares tests of a merchant's application. The constants spell calls as a method and a path
 * pattern, built on one common path. connectApplicant turns the application of the reading
 * community into a draft and opens a session for it, while fullDraft supplies form contents to
 * save. Neither needs the other: fullDraft takes nothing from the sandbox.
 */
import { connectSandbox } from '../../core/testing/sandbox';
import {
  emptyMerchantApplicationDraft,
  type MerchantApplicationDraft,
} from '../onboarding/application/merchantApplicationDraft';

/**
 * The braces are plain text here, not a template's gap. The id stays a placeholder in the
 * constants built on this one.
 */
export const PROFILE = '/merchant-payment-profiles/communities/{id}';
export const JOURNEY = `GET ${PROFILE}/onboarding-journey`;
export const SAVE = `PUT ${PROFILE}/wechat-partner/application`;
export const SUBMIT = `POST ${PROFILE}/wechat-partner/application/submit`;
export const GRANT = `POST ${PROFILE}/documents/init`;

/** A sandbox whose signed-in member owns a community with a complete draft of an application. */
export async function connectApplicant() {
  const sandbox = connectSandbox();
  const { communities, accounts, merchantApplications } = sandbox.world;
  const onboarding = merchantApplications.of(communities.reading);
  // Object.assign changes the application in place and returns that same object, so a test that
  // edits `application` edits the object it got from `onboarding`.
  const application = Object.assign(onboarding.application!, { status: 'draft' });
  // The session names lin, but signIn gets no account. The token and the id belong together only
  // while the sandbox signs lin in by default.
  const session = {
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
    token: await sandbox.signIn(),
  };
  return { ...sandbox, onboarding, application, session };
}

/** A draft that passes both saves, the full one too. */
export const fullDraft = ({
  secure,
  ...changes
}: Partial<MerchantApplicationDraft> = {}): MerchantApplicationDraft => ({
  ...emptyMerchantApplicationDraft(),
  profile: {
    legalRepresentativeName: ' 林小满 ',
    businessCategory: '图书',
    businessAddress: '杭',
    servicePhoneMasked: '8866200',
    contactPhoneMasked: '13800002046',
  },
  application: { merchantShortName: '读书会', websiteUrl: 'https://du.example:8443/?from=wx' },
  secure: {
    businessLicensePeriodBegin: '2020-02-29',
    businessLicensePeriodEnd: '长期',
    legalRepresentativeIdNumber: '330106199001010011',
    legalRepresentativeIdCardPeriodBegin: '2015-01-01',
    legalRepresentativeIdCardPeriodEnd: '2035-01-01',
    'contact.name': ' 林小满 ',
    'contact.mobilePhone': '13800002046',
    'contact.email': 'lin@du.example',
    servicePhone: '0571-8866200',
    'settlement.settlementId': '719',
    'settlement.qualificationType': '图书',
    'settlement.accountBank': '杭州银行',
    ...secure,
  },
  scenes: ['web'],
  subjectType: 'enterprise',
  agreementAccepted: true,
  openingIntentConfirmed: true,
  replaceSecure: true,
  ...changes,
});
