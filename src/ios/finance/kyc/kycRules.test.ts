/*
 * Tests the rules that apply on the device: which forms are refused, what a body contains, which
 * files count as material and how the stored record keeps its doubts. The refusals start from a
 * form, upload or file that is varied for the case. Each expects a piece of its own error
 * sentence, so a case can't pass because some other check refused it first.
 */
import { expect, test } from 'vitest';

import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { addFile } from '../../../platform/files.node';
import { inspectKycMaterial } from './inspectKycMaterial';
import {
  emptyKycFields,
  type KycFields,
  type KycMaterialKind,
  prepareKycBody,
  requiredKycMaterials,
  validateKycFields,
} from './kycFields';
import { kycMetadataStore, preparedRecord } from './kycMetadataStore';
import type { KycProfile } from './kycProfile';

const NOW = Date.parse('2026-01-01T00:00:00Z');
/**
 * Valid as a first application without a payout account. The spaces around the name are there to
 * be trimmed.
 */
const filled: KycFields = {
  ...emptyKycFields(null),
  legalName: ' 周舟 ',
  identityReference: '123456',
  agreementAccepted: true,
};
/**
 * Both texts sit exactly on their lower limits: 6 characters for the account and 10 for the
 * reason.
 */
const change = {
  identityOnly: false,
  payoutAccount: '622202',
  changeConfirmed: true,
  changeReason: '一二三四五六七八九十',
};
const approved: KycProfile = { type: 'personal', status: 'approved' };
const upload = (kind: KycMaterialKind) => ({
  accountId: 'a',
  kind,
  reference: `kdoc1.${kind}`,
  expiresAt: '2026-01-01T00:00:01Z',
});
const uploads = {
  identity_front: upload('identity_front'),
  identity_back: upload('identity_back'),
  business_license: upload('business_license'),
  payout_proof: upload('payout_proof'),
};

// The reason with spaces has 11 characters as typed but 9 once trimmed, which shows that the limit
// of 10 applies after trimming. The rejected profile with a previous name shows that a change
// still needs its confirmation when the mode is 'application'.
test.each<[Partial<KycFields>, KycProfile | null, string]>([
  [change, { ...approved, changePending: true }, '只可查看'],
  [{ agreementAccepted: false }, null, '请主动阅读'],
  [{}, { ...approved, status: 'rejected', payoutAccountMasked: '**1' }, '不能通过仅实名认证覆盖'],
  [{ ...change, changeReason: ' 一二三四五六七八九 ' }, approved, '变更原因'],
  [
    { ...change, changeConfirmed: false },
    { ...approved, status: 'rejected', previousLegalNameMasked: '周*' },
    '变更原因',
  ],
  [{ legalName: '周*' }, null, '脱敏内容'],
  [{ legalName: '周'.repeat(201) }, null, '脱敏内容'],
  [{ identityReference: '12345 ' }, null, '脱敏内容'],
  [{ identityOnly: false, payoutAccount: '••••6688' }, null, '脱敏内容'],
])('the form %j is refused for %j', (typed, profile, sentence) => {
  // A change is requested in every case. That makes no difference to a null or rejected profile,
  // whose mode is 'application' either way.
  expect(() => validateKycFields({ ...filled, ...typed }, profile, true)).toThrow(sentence);
});

test('a body carries what its kind of application needs, and no more', () => {
  const sides = {
    identityFrontReference: 'kdoc1.identity_front',
    identityBackReference: 'kdoc1.identity_back',
  };
  const person = { type: 'personal', legalName: '周舟', identityReference: '123456', ...sides };
  // All four uploads are handed over in both calls, so a license or proof that doesn't belong
  // would show up as an extra key.
  expect(prepareKycBody(filled, uploads, null, false, 'a', NOW)).toEqual({ ...person, identityOnly: true });
  expect(prepareKycBody({ ...filled, ...change }, uploads, approved, true, 'a', NOW)).toEqual({
    ...person,
    identityOnly: false,
    payoutAccount: '622202',
    changeReason: change.changeReason,
    changeConfirmation: 'CONFIRM_KYC_PROFILE_CHANGE',
    payoutProofReference: 'kdoc1.payout_proof',
  });
  // The sole proprietor's three are both sides and the license; the payout proof is required of a
  // company only.
  expect(requiredKycMaterials({ type: 'sole_proprietor', identityOnly: false })).toHaveLength(3);
  expect(requiredKycMaterials({ type: 'company', identityOnly: false })).toHaveLength(4);
});

// After the missing one come an upload of the wrong kind, one of another account, one that expires
// exactly at `NOW`, and a reference of 4097 characters, one more than the pattern takes.
test.each([
  undefined,
  uploads.identity_front,
  { ...uploads.identity_back, accountId: 'b' },
  { ...uploads.identity_back, expiresAt: new Date(NOW).toISOString() },
  { ...uploads.identity_back, reference: 'kdoc1.'.padEnd(4097, 'a') },
])('a missing, foreign or expired material is refused (%#)', (identity_back) => {
  expect(() => prepareKycBody(filled, { ...uploads, identity_back }, null, false, 'a', NOW)).toThrow(
    '所需私有材料',
  );
});

// The reported size of 6 meets a file of 5 bytes. `a.JPG` passes the checks on its name and fails
// only when its bytes are compared with the JPEG signature.
test.each([
  ['a.heic', '%PDF-', {}, '文件类型须一致'],
  ['a.pdf', '%PDF-', { mimeType: 'image/png' }, '文件类型须一致'],
  ['a.pdf', '%PDF-', { uri: 'https://a.example/a.pdf' }, '文件类型须一致'],
  ['a.pdf', '', {}, '不超过20MiB'],
  ['a.pdf', '%PDF-', { size: 6 }, '不超过20MiB'],
  ['a.JPG', '%PDF-', {}, '材料内容与声明的类型'],
])('%s holding "%s" with %j is no material', async (name, content, reported, sentence) => {
  await expect(inspectKycMaterial({ uri: addFile(name, content), name, ...reported })).rejects.toThrow(
    sentence,
  );
});

test('only a finished upload takes a doubt away, and a damaged record is never replaced', async () => {
  const store = kycMetadataStore({ accountId: 'a', token: '' });
  // Started together on purpose: if both worked from the same old record, the later write would
  // lose the other's doubt.
  await Promise.all([
    store.beginMaterial('identity_front', filled),
    store.beginMaterial('identity_back', filled),
  ]);
  await store.completeMaterial('identity_front');
  await expect(store.beginMaterial('identity_back', filled)).rejects.toThrow('不能重复传送');
  await store.write({ ...preparedRecord(filled), submissionUnknown: true });
  // This record claims that nothing is in doubt, yet both earlier doubts have to survive it.
  await store.write(preparedRecord(filled));
  expect(await store.read()).toMatchObject({ submissionUnknown: true, materialUncertain: ['identity_back'] });

  // Written past the store, because its own check would refuse this version.
  await securePaymentStorage.write(store.key, '{"version":2}');
  await expect(store.write(preparedRecord(filled))).rejects.toThrow('实名准备状态暂时无法恢复');
  expect(await securePaymentStorage.read(store.key)).toBe('{"version":2}');
  await securePaymentStorage.write(store.key, '');
  await expect(store.beginMaterial('identity_back', filled)).rejects.toThrow(SyntaxError);
});
