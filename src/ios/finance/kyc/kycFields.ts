/*
 * Turns the typed form of an identity application into the body that is submitted. The form's own
 * rules run first; then each material that the choice offers is matched with its upload, so a body
 * comes out only when both have passed. The type and the payout choice decide which materials
 * count, and the profile decides whether this is a first application or a change.
 */
import { isAhead } from '../../../core/dateTime';
import { isKeyOf } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { is } from '../../../core/shape';
import {
  hasPayoutAccount,
  kycMode,
  type KycProfile,
  type KycType,
  kycTypeLabels,
  wasVerified,
} from './kycProfile';

export const kycMaterialLabels = {
  identity_front: '身份证件正面',
  identity_back: '身份证件反面',
  business_license: '营业执照或主体资格证书',
  payout_proof: '同名收款账户证明',
} as const;
export type KycMaterialKind = keyof typeof kycMaterialLabels;
export type ByMaterial<T> = Partial<Record<KycMaterialKind, T>>;

const REFERENCE_NAMES = {
  identity_front: 'identityFrontReference',
  identity_back: 'identityBackReference',
  business_license: 'businessLicenseReference',
  payout_proof: 'payoutProofReference',
} as const;

export const CHANGE_CONFIRMATION = 'CONFIRM_KYC_PROFILE_CHANGE';

/**
 * The prefix takes 6 characters, so a reference has at most 4096 in all.
 */
export const materialReference = is.matching(/^kdoc1\.[\w.-]{1,4090}$/);

/** What may be kept of a form. All the rest lives in the screen's memory only. */
export interface KycChoice {
  type: KycType;
  /** Verified without binding a payout account. */
  identityOnly: boolean;
}

export interface KycFields extends KycChoice {
  legalName: string;
  identityReference: string;
  payoutAccount: string;
  changeReason: string;
  agreementAccepted: boolean;
  changeConfirmed: boolean;
}

export interface KycMaterialUpload {
  accountId: string;
  kind: KycMaterialKind;
  reference: string;
  expiresAt: string;
}

export interface KycSubmissionBody
  extends KycChoice, Partial<Record<(typeof REFERENCE_NAMES)[KycMaterialKind], string>> {
  legalName: string;
  identityReference: string;
  payoutAccount?: string;
  changeReason?: string;
  changeConfirmation?: string;
}

/**
 * Identity-only is preselected just where `validateKycFields` can accept it: neither for a change
 * nor for a profile with a payout account.
 */
export const emptyKycFields = (profile: KycProfile | null, changeRequested = false): KycFields => ({
  type: profile?.type ?? 'personal',
  identityOnly: !changeRequested && !hasPayoutAccount(profile),
  legalName: '',
  identityReference: '',
  payoutAccount: '',
  changeReason: '',
  agreementAccepted: false,
  changeConfirmed: false,
});

/** Refuses what was copied from a masked display. */
function inFull(typed: string, shortest: number): string {
  const text = typed.trim();
  // The second pattern refuses control characters below the space, such as a tab inside the text.
  // Length counts after trimming: `12345 ` has 5 characters and fails a minimum of 6.
  if (text.length < shortest || text.length > 200 || /[*•…]|[^ -\uffff]/.test(text)) {
    throw new Error('请填写完整真实资料；不能使用脱敏内容或超出字段长度');
  }
  return text;
}

export function validateKycFields(
  fields: KycFields,
  profile: KycProfile | null,
  changeRequested: boolean,
): KycSubmissionBody {
  const { type, identityOnly } = fields;
  // Looks at the past, not at the mode. A rejected profile with a `previousLegalNameMasked` has
  // the mode 'application', yet must still give a reason and a confirmation.
  const isChange = wasVerified(profile);
  const changeReason = fields.changeReason.trim();
  if (kycMode(profile, changeRequested) === 'readonly') throw new Error('当前资料只可查看，请勿重复提交');
  if (!isKeyOf(kycTypeLabels, type) || typeof identityOnly !== 'boolean')
    throw new Error('请选择正确认证类型');
  if (!fields.agreementAccepted)
    throw new Error('请主动阅读并勾选资料真实性与实名、结算、税务及风险管理协议');
  if (identityOnly && (isChange || hasPayoutAccount(profile))) {
    throw new Error('已有收款资料不能通过仅实名认证覆盖，请使用完整资料变更');
  }
  if (isChange && (!fields.changeConfirmed || changeReason.length < 10 || changeReason.length > 1000)) {
    throw new Error('请填写10至1000字变更原因并确认审核期间暂停提现及账户换绑');
  }
  // Spreading `false` adds no key, so fields that don't apply are absent from the body rather than
  // empty.
  return {
    type,
    identityOnly,
    legalName: inFull(fields.legalName, 2),
    identityReference: inFull(fields.identityReference, 6),
    ...(!identityOnly && { payoutAccount: inFull(fields.payoutAccount, 6) }),
    ...(isChange && { changeReason, changeConfirmation: CHANGE_CONFIRMATION }),
  };
}

/** The materials that an application may carry. */
export function offeredKycMaterials({ type, identityOnly }: KycChoice): KycMaterialKind[] {
  const kinds: KycMaterialKind[] = ['identity_front', 'identity_back'];
  if (type !== 'personal') kinds.push('business_license');
  if (!identityOnly) kinds.push('payout_proof');
  return kinds;
}

/**
 * A personal application with a payout account is offered three kinds and needs two; a company
 * with one needs all four.
 */
export const requiredKycMaterials = (fields: KycChoice): KycMaterialKind[] =>
  offeredKycMaterials(fields).filter((kind) => kind !== 'payout_proof' || fields.type === 'company');

export function prepareKycBody(
  fields: KycFields,
  uploads: ByMaterial<KycMaterialUpload>,
  profile: KycProfile | null,
  changeRequested: boolean,
  accountId: string,
  now = serverNow(),
): KycSubmissionBody {
  const body = validateKycFields(fields, profile, changeRequested);
  // Walks the offered kinds and not the uploads, so a license uploaded before the type went back
  // to personal isn't sent.
  for (const kind of offeredKycMaterials(fields)) {
    const upload = uploads[kind];
    // An optional proof may be missing, but one that is there must pass the same checks as a
    // required one.
    if (!upload && !requiredKycMaterials(fields).includes(kind)) continue;
    if (
      upload?.accountId !== accountId ||
      upload.kind !== kind ||
      !materialReference.read(upload.reference) ||
      !isAhead(upload.expiresAt, now)
    ) {
      throw new Error('所需私有材料尚未上传、已过期或不属于本次账号，请重新核对');
    }
    body[REFERENCE_NAMES[kind]] = upload.reference;
  }
  return body;
}
