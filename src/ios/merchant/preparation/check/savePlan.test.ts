/*
 * Checks the save plan end to end, from sections kept in the test storage to the payload.
 * `company` prepares a merchant for whom nothing stands in the way, so whatever a test changes is
 * the only cause of the issues it sees. The tests cover the whole payload, one obstacle at a time,
 * and the case without a draft context.
 */
import { expect, test } from 'vitest';

import { beforeApplying, merchantOwner } from '../../../testing/merchantOwner';
import { baseFields, keepSections } from '../../../testing/preparedApplication';
import type { MerchantBaseFields } from '../../onboarding/merchantForm';
import { readMerchantDraftContextV1 } from '../save/draftContext';
import { buildMerchantSecureSavePlan } from './buildMerchantSecureSavePlan';
import { readMerchantPreparationDrafts } from './preparationDrafts';

/** A company whose check passes. A test changes one thing, and then asks for the plan. */
async function company() {
  const { context, onboarding } = beforeApplying(await merchantOwner());
  // The profile is changed before the sections are kept, since drafts are stored and read back for
  // a certain subject type.
  onboarding.profile = {
    ...onboarding.profile!,
    subjectType: 'enterprise',
    settlementAccountType: 'corporate',
  };
  const { journey } = await keepSections(context);
  const drafts = await readMerchantPreparationDrafts(context, journey);
  const draftContext = await readMerchantDraftContextV1(context, journey, new AbortController().signal);
  // A copy, because tests write to these fields and `baseFields` is shared by all of them.
  const fields: MerchantBaseFields = { ...baseFields };
  // The plan is built on each call from the objects returned below, so a test can change those
  // first and then see the effect.
  const plan = (withContext = true) =>
    buildMerchantSecureSavePlan(
      context,
      journey,
      fields,
      drafts,
      undefined,
      withContext ? draftContext : undefined,
    );
  return { journey, drafts, draftContext, fields, plan };
}
type Company = Awaited<ReturnType<typeof company>>;

const file = { uri: 'file:///a.png', fileName: 'a.png', mimeType: 'image/png', byteSize: 1 };

test('four good sections give a draft to save, and never a submission', async () => {
  // Each call of `company` builds its own records, so changes made in one test don't reach the
  // next.
  const { plan, draftContext } = await company();
  const { validationPayload, maySend, preparation } = plan();
  expect(maySend).toBe(true);
  // toEqual covers the whole payload, so a value that slips in from a draft would fail here.
  // `uboList` is empty because the legal representative is the sole owner.
  expect(validationPayload).toEqual({
    expectedDraftRevision: draftContext.draftRevision,
    merchantShortName: '读书会',
    businessScope: 'community_services',
    contactType: 'legal_representative',
    openingIntentConfirmed: true,
    secureApplication: {
      sales: {},
      contact: { name: '许明川', email: 'xu@example.com' },
      settlement: { accountType: 'corporate', accountBank: '杭州银行' },
      legalRepresentativeIdDocType: 'IDENTIFICATION_TYPE_IDCARD',
      legalRepresentativeIdNumber: '33010619800101123X',
      legalRepresentativeIdCardPeriodBegin: '2020-02-29',
      legalRepresentativeIdCardPeriodEnd: '长期',
      legalRepresentativeIdCardAddress: '杭州市西湖区',
      legalRepresentativeIsSoleUbo: true,
      uboList: [],
    },
  });
  // The plan drops the closing issue from its own list but leaves the preparation as it was, where
  // it is still the last one.
  expect(preparation.issues.at(-1)?.field).toBe('verifiedMaterialReferences');
});

// Each row gives a name, one change to a good company, and the full list of issues in order. Some
// changes have more than one effect. A blank e-mail is reported for its field and again for the
// contact section. A scope other than the confirmed one fails the identity section, so no document
// type is known: front and back are then missing although both are on file, and the qualification
// is asked for too. A passport loses only the front, since no back is expected.
test.each<[string, (company: Company) => unknown, string[]]>([
  [
    'another’s verification',
    ({ journey }) => (journey.merchantVerification!.userId = 'b'),
    ['invalid merchantProfile'],
  ],
  [
    'an open save',
    ({ drafts }) => (drafts.originalApplication = 'pending'),
    ['pending originalApplicationRequest'],
  ],
  [
    'an unreadable upload',
    ({ drafts }) => (drafts.originalMaterial = 'unavailable'),
    ['invalid originalMaterial'],
  ],
  [
    'a tab in the short name',
    ({ fields }) => (fields.merchantShortName = '读\t书'),
    ['missing merchantShortName'],
  ],
  [
    'a blank e-mail',
    ({ drafts }) => (drafts.contact.value!.fields.contactEmail = ''),
    ['missing contactBank.contactEmail', 'invalid contact/settlement'],
  ],
  [
    'a control character in the bank',
    ({ drafts }) => (drafts.contact.value!.fields.accountBank = '银\x7f行'),
    ['invalid contact/settlement'],
  ],
  [
    'a supplement',
    ({ drafts }) => drafts.contact.value!.supplementaryMaterials.push(file),
    ['unverified additional.businessAdditionReferences'],
  ],
  [
    'a scope that the identity wasn’t confirmed for',
    ({ fields }) => (fields.businessScope = 'digital_content'),
    [
      'invalid identity',
      'missing legalRepresentativeIdFrontReference',
      'missing legalRepresentativeIdBackReference',
      'missing sales.qualificationReferences',
    ],
  ],
  [
    'a passport',
    ({ drafts }) =>
      Object.assign(drafts.identity.value!.fields, {
        legalRepresentativeIdDocType: 'IDENTIFICATION_TYPE_OVERSEA_PASSPORT',
        legalRepresentativeIdNumber: 'E1234',
      }),
    ['missing legalRepresentativeIdFrontReference'],
  ],
  [
    'no licence on file',
    ({ draftContext }) => (draftContext.reuse.subjectRegistration = false),
    ['missing merchantVerification.documents.businessLicense'],
  ],
  [
    'undeclared owners',
    ({ drafts }) => (drafts.ubo = { state: 'read', value: null }),
    ['missing legalRepresentativeIsSoleUbo'],
  ],
  [
    'unreadable materials',
    ({ drafts }) => (drafts.supporting = { state: 'unavailable' }),
    ['invalid supporting'],
  ],
  [
    'a letter',
    ({ drafts }) => drafts.supporting.value!.files.legalCommitment.push(file),
    ['unverified additional.legalPersonCommitmentReference'],
  ],
])('%s stands in the way', async (_name, change, expected) => {
  const prepared = await company();
  // The change is made after everything has been read, so it reaches the plan directly and not
  // through the storage.
  change(prepared);
  const { issues, validationPayload, maySend } = prepared.plan();
  // The prefix is cut off only to keep the rows short. toEqual also fails on an extra issue or
  // another order.
  expect(issues.map(({ kind, field }) => `${kind} ${field.replace('secureApplication.', '')}`)).toEqual(
    expected,
  );
  // One issue is enough to take away both the payload and the permission to send.
  expect([validationPayload, maySend]).toEqual([null, false]);
});

test('without a draft context the scenes are the application’s, and nothing may be sent', async () => {
  const { journey, plan } = await company();
  // Without the context the scenes come from the application, so replacing that is enough to
  // choose them. The status 'draft' keeps the application editable.
  const planWith = (salesScenes: string[]) => {
    journey.providerApplication.application = { status: 'draft', salesScenes };
    return plan(false);
  };
  // The page screenshots of a mini program are optional and raise no issue, so the payload is
  // whole. Only the absent context keeps `maySend` false.
  expect(planWith(['mini_program'])).toMatchObject({
    validationPayload: { merchantShortName: '读书会' },
    maySend: false,
  });
  // The first two issues come from the 'app' row of the screenshots, once for the material and
  // once for its input. The third is added by the plan, because it takes a single scene.
  expect(planWith(['web', 'app']).issues.map(({ message }) => message)).toEqual([
    '尚缺APP首页、尾页、应用内与支付页四张截图及对应服务端核验凭证。',
    '当前四个本机表单尚无4张对应场景截图的绑定输入，不能伪造引用。',
    '当前经营场景尚未确认或不受支持，请刷新原申请；不会在本机改选收款场景。',
  ]);
  // A repeated scene makes the list count as empty. The first issue then says that no scene is
  // known, and this second one that the need for the website's letter can't be decided.
  expect(planWith(['web', 'web']).issues[1]?.message).toBe('网站授权函的适用条件尚未由服务端确认。');
});
