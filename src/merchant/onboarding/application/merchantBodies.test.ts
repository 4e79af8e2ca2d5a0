import { expect, test } from 'vitest';

import { fullDraft } from '../../testing/applicant';
import type { MerchantApplicationDraft } from './merchantApplicationDraft';
import { merchantAuthorizationUrl } from './merchantAuthorizationUrl';
import { merchantApplicationBody, merchantProfileBody } from './merchantBodies';

type Case = [Partial<MerchantApplicationDraft>, string];

const references = (count: number) => Array.from({ length: count }, (_, index) => `kdoc1.material${index}`);
const owner = (index: number) => ({
  [`uboList.${index}.name`]: '陈知远',
  [`uboList.${index}.idNumber`]: '3301',
  [`uboList.${index}.idCardAddress`]: '杭州',
  [`uboList.${index}.idCardPeriodBegin`]: '2015-01-01',
  [`uboList.${index}.idCardPeriodEnd`]: '长期',
});
const website = (websiteUrl: string) => ({ application: { merchantShortName: '读书会', websiteUrl } });
const INCOMPLETE = '请补齐有效资料后再继续';

test('a profile goes out trimmed, with the version of the agreement', () => {
  expect(
    JSON.stringify(
      merchantProfileBody(fullDraft({ subjectType: 'sole_proprietor', accountType: 'operator' })),
    ),
  ).toBe(
    '{"legalRepresentativeName":"林小满","businessCategory":"图书","businessAddress":"杭","servicePhoneMasked":"8866200",' +
      '"contactPhoneMasked":"13800002046","subjectType":"sole_proprietor","settlementAccountType":"operator",' +
      '"agreementVersion":"2026-08-wechat-merchant-v1","agreementAccepted":true}',
  );
});

test.each<Case>([
  [{ agreementAccepted: false }, '请确认主体类型并阅读、同意商户入网及结算协议'],
  [{ accountType: 'operator' }, '非个体工商户只能使用对公结算账户'],
  [{ profile: { ...fullDraft().profile, servicePhoneMasked: '886620' } }, INCOMPLETE],
  [{ profile: { ...fullDraft().profile, businessAddress: '杭\n州' } }, INCOMPLETE],
])('a profile with %j is refused', (changes, sentence) => {
  expect(() => merchantProfileBody(fullDraft(changes))).toThrow(sentence);
});

test('a full save puts each value at the path of its key', () => {
  const body = merchantApplicationBody(
    fullDraft({
      secure: { legalRepresentativeIsSoleUbo: 'false', ...owner(0) },
      references: { 'uboList.0.idFrontReference': references(1), 'sales.appPageReferences': references(5) },
    }),
  );
  expect(body.secureApplication).toMatchObject({
    contact: { name: '林小满', email: 'lin@du.example' },
    legalRepresentativeIsSoleUbo: false,
    uboList: [{ name: '陈知远', idFrontReference: 'kdoc1.material0' }],
    sales: { appPageReferences: references(5) },
  });
});

test('a light save sends two kinds of material, no secure text, and only the fields of its scenes', () => {
  const draft = fullDraft({
    replaceSecure: false,
    scenes: ['app'],
    application: { merchantShortName: '读书会', websiteUrl: 'no address', appAppId: 'wx5f3a9c0e7b2d4816' },
    references: {
      'sales.qualificationReferences': references(2),
      'sales.webAuthorisationReference': references(1),
    },
  });
  expect(merchantApplicationBody(draft)).toStrictEqual({
    merchantShortName: '读书会',
    contactType: 'legal_representative',
    salesScenes: ['app'],
    openingIntentConfirmed: true,
    appAppId: 'wx5f3a9c0e7b2d4816',
    webAuthorisationReference: 'kdoc1.material0',
    qualificationReferences: references(2),
  });
});

test.each<Case>([
  [{ openingIntentConfirmed: false }, '请由负责人本人确认开户意愿'],
  [{ subjectType: '' }, '请先核对认证主体类型'],
  [{ scenes: ['web', 'web'] }, '请选择实际经营场景'],
  [{ scenes: ['app'] }, INCOMPLETE],
  [
    { scenes: ['app'], application: { merchantShortName: '读', appAppId: 'wx123' } },
    '请填写对应经营场景的有效 AppID',
  ],
  [website('http://du.example'), '请填写有效的 HTTPS 经营网站'],
  [website('https://du.example/#shop'), '请填写有效的 HTTPS 经营网站'],
  [{ references: { certificateLetterReference: references(2) } }, '安全材料引用无效，请重新选择材料'],
  [{ references: { 'sales.appPageReferences': references(6) } }, '安全材料引用无效，请重新选择材料'],
  [{ references: { 'contact.name': references(1) } }, '安全材料引用无效，请重新选择材料'],
  [
    { replaceSecure: false, references: { 'sales.appPageReferences': references(1) } },
    '补充这些材料需要完整填写安全资料',
  ],
  [{ secure: { certificateType: 'OTHER' } }, '安全资料格式不正确，请核对后重试'],
  [{ secure: { businessLicensePeriodBegin: '长期' } }, '请使用有效的年-月-日日期'],
  [{ secure: { businessLicensePeriodEnd: '2031-02-29' } }, '请使用有效的年-月-日日期'],
  [{ secure: { 'contact.mobilePhone': '13800002046 ' } }, '请核对联系人邮箱和电话号码'],
  [{ secure: { legalRepresentativeIdNumber: '330' } }, '请核对负责人证件号码'],
  [{ subjectType: 'institution' }, INCOMPLETE],
  [{ secure: { legalRepresentativeIsSoleUbo: 'false' } }, '请补充受益所有人资料'],
  [{ secure: owner(1) }, '请按顺序填写受益所有人资料'],
  [{ secure: owner(0) }, '请补充受益所有人证件材料'],
  [{ references: { 'uboList.0.idFrontReference': references(1) } }, INCOMPLETE],
  [{ secure: { 'financeInstitution.financeType': 'INSURANCE' } }, '请补充金融机构许可证'],
])('an application with %j is refused', (changes, sentence) => {
  expect(() => merchantApplicationBody(fullDraft(changes))).toThrow(sentence);
});

test.each([
  'https://pay.weixin.qq.com.evil.example/sign',
  'https://@pay.weixin.qq.com/sign',
  'https://pay.weixin.qq.com:8443/sign',
  'https://pay.weixin.qq.com\\sign',
  'https://pay.weixin.qq.com/sign#more',
  'https://pay.weixin.qq.com/si\tgn',
  `https://pay.weixin.qq.com/${'a'.repeat(8192)}`,
])('the owner is not sent to the odd address %#', (address) => {
  expect(() => merchantAuthorizationUrl(address)).toThrow('微信授权地址无法确认，请稍后重新读取');
});
