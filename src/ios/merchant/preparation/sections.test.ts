/*
 * Tests the rules of the four preparation sections (contact and bank, identity, beneficial owners,
 * supporting materials) and of their storage. The helpers build input that passes, and a row of a
 * table then overrides the few fields that should break one rule, so the expected sentence shows
 * which rule answered. The storage tests write through the real sectionStore functions and check
 * that reserved or unreadable records survive both a write and a clearing.
 */
import { expect, test, vi } from 'vitest';

import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { addFile } from '../../../platform/files.node';
import { identityFields } from '../../testing/preparedApplication';
import { contactBankDraftStorage, contactBankSection, emptyContactBankDraft } from './contact/contactBank';
import { validateIdentityNumber } from './identity/identityDocuments';
import {
  emptyIdentitySceneDraft,
  identitySceneSection,
  identitySceneStorage,
} from './identity/identityScene';
import type { SectionStore, Subject } from './section/sectionStore';
import {
  checkedSupportingDraft,
  emptySupportingDraft,
  supportingDraftStorage,
} from './supporting/supportingMaterials';
import { emptyUboDraft, type UboDraft, uboDraftStorage } from './ubo/uboDraft';
import { captureUboUploadReservation, localUboMaterial } from './ubo/uboMaterial';
import { uboPreparation } from './ubo/uboPreparation';

/**
 * Handed to the identity rules as the current day, so that those rows don't depend on the clock.
 */
const TODAY = '2026-05-01';
const context = { token: 'secret', accountId: 'a', communityId: 'c' };
const subject: Subject = [context, 'p', 'enterprise'];
/**
 * A function, so that a test can have two separate files. The size of 3 matches the content 'jpg'.
 */
const image = () => ({
  uri: addFile('证件.JPG', 'jpg'),
  fileName: '证件.JPG',
  mimeType: 'image/jpeg',
  byteSize: 3,
});

/**
 * Both arguments are spread last, so a row overrides just the fields it names in an otherwise
 * acceptable contact.
 */
const contact = (fields: object, profile: object = {}) =>
  contactBankSection(
    { contactEmail: 'xu@example.com', accountBank: '杭州银行', bankBranchId: '', bankName: '', ...fields },
    {
      id: 'p',
      communityId: 'c',
      merchantScope: 'community_sub_merchant',
      legalName: '读书会',
      legalRepresentativeName: '许明川',
      subjectType: 'enterprise',
      settlementAccountType: 'corporate',
      ...profile,
    },
  );

// ' 行 ' has three characters but is refused as shorter than two: the length counts after trimming.
test.each([
  [{ contactEmail: 'xu@example.' }, {}, '请填写有效的超级管理员邮箱'],
  [{ accountBank: ' 行 ' }, {}, '开户银行名称为2至128字'],
  [{ bankName: '行' }, {}, '开户支行名称为2至128字'],
  [{}, { settlementAccountType: 'operator' }, '原主体或结算账户需先核对'],
  [{ bankBranchId: ' ' }, {}, '联行号格式不正确'],
])('the contact %j of a subject %j is refused', (fields, profile, sentence) => {
  expect(() => contact(fields, profile)).toThrow(sentence);
});

// The pairs sit close to the limits. HONGKONG_PASSPORT takes H with ten digits but not nine,
// TAIWAN_PASSPORT eight digits but not nine, and FOREIGN_RESIDENT three letters with twelve digits
// but not eleven. MACAO_PASSPORT differs in the letter alone.
test.each([
  ['IDCARD', '33010619800101123x', '33010619800101123Y'],
  ['OVERSEA_PASSPORT', 'e-12', 'E12'],
  ['HONGKONG_PASSPORT', 'H1234567890', 'H123456789'],
  ['MACAO_PASSPORT', 'M12345678', 'H12345678'],
  ['TAIWAN_PASSPORT', '12345678', '123456789'],
  ['FOREIGN_RESIDENT', 'USA123456789012', 'USA12345678901'],
])('a document %s takes %s and not %s', (type, good, bad) => {
  const code = `IDENTIFICATION_TYPE_${type}`;
  // The padding and the small letters check that the number is trimmed and put into capitals, as
  // with 'e-12', which becomes 'E-12'.
  expect(validateIdentityNumber(code, ` ${good} `).idNumber).toBe(good.toUpperCase());
  expect(() => validateIdentityNumber(code, bad)).toThrow('负责人证件号码格式不正确');
});

const identity = (subjectType: string, fields: object, scope = 'digital_content') =>
  identitySceneSection({ ...identityFields, ...fields }, subjectType, scope, true, TODAY);
const passport = {
  legalRepresentativeIdDocType: 'IDENTIFICATION_TYPE_OVERSEA_PASSPORT',
  legalRepresentativeIdNumber: 'E1234',
};

// The two dates in February differ on purpose: 2023 has no 29th, so that row fails as a date,
// while 2020-02-29 exists and fails for not being later than the start.
test.each([
  ['enterprise', { legalRepresentativeIdCardPeriodBegin: TODAY }, '负责人证件起始日须早于今天且不早于1900年'],
  ['enterprise', { legalRepresentativeIdCardPeriodBegin: '长期' }, '负责人证件起始日请填写YYYY-MM-DD日期'],
  ['enterprise', { legalRepresentativeIdCardPeriodEnd: '2023-02-29' }, '负责人证件截止日不是有效日期'],
  ['enterprise', { legalRepresentativeIdCardPeriodEnd: '2020-02-29' }, '负责人证件截止日必须晚于起始日'],
  ['enterprise', { legalRepresentativeIdCardAddress: ' ' }, '请填写负责人证件住址，最多512字'],
  ['sole_proprietor', { businessLicensePeriodEnd: '长期' }, '营业执照有效期起止日期必须同时填写'],
  ['government', passport, '机关负责人须使用中国大陆居民身份证'],
  ['institution', { certificateType: 'CERTIFICATE_TYPE_2394' }, '请选择与主体匹配的登记证书类型'],
  ['government', { certificateType: 'CERTIFICATE_TYPE_2389' }, '登记证书起始日请填写YYYY-MM-DD日期'],
])('the identity of a subject %s with %j is refused', (subjectType, fields, sentence) => {
  expect(() => identity(subjectType, fields)).toThrow(sentence);
});

test('what doesn’t apply to the subject or the scope is left out', () => {
  const certificate = {
    certificateType: 'CERTIFICATE_TYPE_2388',
    certificatePeriodBegin: '1900-01-01',
    certificatePeriodEnd: '2001-01-01',
  };
  // An end without a start is refused for a sole proprietor's licence. Here it has to pass,
  // because an institution's licence dates are left out before they could matter.
  const typed = { ...certificate, businessLicensePeriodEnd: '长期', businessAdditionDescription: ' 网课 ' };
  const { additional, ...fields } = identity('institution', typed).secureFields;
  expect(additional).toEqual({ businessAdditionDescription: '网课' });
  // After the first four fields, just the three of the certificate may follow, so no licence field
  // has slipped in.
  expect(Object.keys(fields).slice(4)).toEqual(Object.keys(certificate));
  // With the other scope the typed description is dropped, and what remains equals the fields
  // without `additional`.
  expect(identity('institution', typed, 'community_services').secureFields).toEqual(fields);
});

/**
 * Fills one owner's slot in the given draft and returns that same draft, so calls can be nested to
 * fill several. Without a draft, each call starts from a new empty one.
 */
function withOwner(
  slot: number,
  fields: object = {},
  draft: UboDraft = { ...emptyUboDraft(...subject), sole: false },
) {
  Object.assign(draft.people[slot]!.fields, {
    idDocType: 'IDENTIFICATION_TYPE_OVERSEA_PASSPORT',
    name: '沈苇',
    idNumber: 'e1234',
    idCardAddress: '杭州',
    idCardPeriodBegin: '2020-01-01',
    idCardPeriodEnd: '长期',
    ...fields,
  });
  return draft;
}

test('owners are named by their slot, and their images by their place in the list', () => {
  // The inner call runs first, so slots 1 and 3 are filled in one draft.
  const draft = withOwner(
    3,
    { idDocType: 'IDENTIFICATION_TYPE_TAIWAN_PASSPORT', idNumber: '12345678' },
    withOwner(1),
  );
  // A document type alone doesn't make slot 0 an owner. Slot 1 therefore becomes uboList[0] and
  // slot 3 becomes uboList[1], which has two images because of its document type.
  draft.people[0]!.fields.idDocType = 'IDENTIFICATION_TYPE_IDCARD';
  expect(uboPreparation(draft, ...subject).materials.map(({ destination }) => destination)).toEqual([
    'uboList[0].idFrontReference',
    'uboList[1].idFrontReference',
    'uboList[1].idBackReference',
  ]);
  // The sentence counts slots from one, whatever the place in the list: slot 3 is 受益人4, even as
  // the sole owner filled in.
  expect(() => uboPreparation(withOwner(3, { name: '沈' }), ...subject)).toThrow(
    '受益人4请填写完整姓名和证件住址',
  );
});

// The three rows are an unanswered declaration, a "no" without owners, and a "yes" with an owner.
test.each([
  [emptyUboDraft(...subject), '请明确负责人是否为唯一最终受益人'],
  [{ ...emptyUboDraft(...subject), sole: false }, '请至少完整填写一名最终受益人'],
  [{ ...withOwner(0), sole: true }, '唯一受益人声明不能与其他受益人资料同时填写'],
])('a declaration that doesn’t fit the slots is refused (%#)', (draft, sentence) => {
  expect(() => uboPreparation(draft, ...subject)).toThrow(sentence);
});

test('owners with a reserved image can be neither changed nor cleared', async () => {
  // Bound to slot 0 and its front side, which the last check of this test relies on.
  const local = await localUboMaterial(image(), context, 'p', 0, 'front');
  const upload = { method: 'PUT', objectKey: 'merchant-onboarding/c/a/1', expiresAt: '2026-05-01T00:00:00Z' };
  const reserve = (now: number) =>
    captureUboUploadReservation(local, { reference: 'mdoc1.a.b', upload }, context, 'p', now);
  // A reservation is over at the very moment of its expiry, not just after it.
  expect(() => reserve(Date.parse(upload.expiresAt))).toThrow('原上传准备结果不匹配');
  const draft = withOwner(0);
  draft.people[0]!.front = reserve(0);
  const store = uboDraftStorage(...subject);
  await store.write(draft);
  // Writing the same reservation again is allowed. What's refused next is a draft that lacks it.
  await store.write(draft);
  await expect(store.write(withOwner(0))).rejects.toThrow('不能覆盖原受益人记录');
  await expect(store.clear()).rejects.toThrow('不能清除原受益人记录');

  // The image was made for slot 0, so standing in slot 1 it doesn't match.
  draft.people[1]!.front = local;
  expect(() => uboPreparation(draft, ...subject)).toThrow('受益人材料关联不匹配');
});

const letter = image();
// The same `letter` twice is a duplicate, while `letter` with a new image is two files and breaks
// the limit on their number. 5,242,881 bytes is one more than 5 × 1024 × 1024.
test.each([
  [{ certificateLetter: [letter] }, '此主体不适用法人登记证书函'],
  [{ industryQualification: [letter, letter] }, '同类材料存在重复关联'],
  [{ legalCommitment: [letter, image()] }, '补充材料数量不符合要求'],
  [{ legalCommitment: [{ ...letter, byteSize: 5_242_881 }] }, '每张不超过5MB'],
  [{ legalCommitment: [{ ...letter, mimeType: 'image/png' }] }, '请选择完整JPG、PNG或BMP图片'],
])('supporting files are refused (%#)', (files, sentence) => {
  const draft = emptySupportingDraft(...subject);
  expect(() => checkedSupportingDraft({ ...draft, files: { ...draft.files, ...files } }, ...subject)).toThrow(
    sentence,
  );
});

/**
 * Registers one test for a store. The key isn't known beforehand, so it's taken from the first
 * write and then used to damage the record directly.
 */
function testStore<Draft>(keyPattern: RegExp, open: () => SectionStore<Draft>, draft: Draft): void {
  test(`a record ${keyPattern} that can’t be read is neither overwritten nor cleared`, async () => {
    // The spy passes calls through, so the draft is really stored while the key is recorded.
    const write = vi.spyOn(securePaymentStorage, 'write');
    const store = open();
    await store.write(draft);
    const [key] = write.mock.calls[0]!;
    write.mockRestore();
    expect(key).toMatch(keyPattern);
    expect(await store.read()).toEqual(draft);
    // One text isn't JSON at all. The other parses, but belongs to account b in a record of
    // account a.
    for (const damaged of ['{', JSON.stringify({ ...draft, accountId: 'b' })]) {
      await securePaymentStorage.write(key, damaged);
      await expect(store.write(draft)).rejects.toThrow(/JSON|原记录已保留/);
      await expect(store.clear()).rejects.toThrow(/JSON|原记录已保留/);
      // A rejection alone wouldn't prove that the record survived, so the stored text is compared
      // too.
      expect(await securePaymentStorage.read(key)).toBe(damaged);
    }
  });
}

testStore(
  /^ios_merchant_contact_bank_.+_3Ac_3Ap_a$/,
  () => contactBankDraftStorage(context, 'p'),
  emptyContactBankDraft(context, 'p'),
);
testStore(
  /^ios_merchant_identity_.+_3Ap_3Aenterprise_a$/,
  () => identitySceneStorage(...subject),
  emptyIdentitySceneDraft(subject, ''),
);
// The slug encodes a JSON array, hence _5B for its opening bracket, _22 for a quote and _5D for
// the closing bracket.
testStore(/^ios_merchant_ubo__5B.+_22enterprise_22_5D_a$/, () => uboDraftStorage(...subject), withOwner(2));
testStore(
  /^ios_merchant_supporting__5B.+_5D_a$/,
  () => supportingDraftStorage(...subject),
  emptySupportingDraft(...subject),
);
