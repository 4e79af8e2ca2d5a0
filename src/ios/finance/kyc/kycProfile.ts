/*
 * Reads the member's identity profile and answers what the form has to know about it: whether a
 * review is running, whether a payout account is known and whether there was an earlier
 * verification. `kycMode` draws the conclusion for the form. A null profile is accepted throughout
 * and leads to a first application.
 */
import { type FinancialSession, readFinancial } from '../../../core/finance/financialRequest';
import { record } from '../../../core/finance/financialValues';
import { isKeyOf, type JsonRecord } from '../../../core/json';
import { KYC_STATES, kycRead } from '../withdrawal/earningsReads';

export const kycTypeLabels = {
  personal: '个人',
  sole_proprietor: '个体工商户',
  company: '企业及其他组织',
} as const;
export type KycType = keyof typeof kycTypeLabels;

export type KycProfile = JsonRecord & { type: KycType; status: keyof typeof KYC_STATES };

/**
 * The order is part of the text that `kycProfileIdentity` builds. A field that isn't listed can
 * change unnoticed, and an absent field counts the same as a null one.
 */
const IDENTITY = [
  'id',
  'userId',
  'type',
  'status',
  'changePending',
  'submittedAt',
  'reviewedAt',
  'payoutAccountMasked',
  'rejectionReason',
  'previousPayoutAccountMasked',
];

export function parseKycProfile(value: unknown, accountId: string): KycProfile | null {
  if (!kycRead(value, accountId)) return null;
  const profile = record(value);
  const { type, status } = profile;
  if (!isKeyOf(kycTypeLabels, type) || !isKeyOf(KYC_STATES, status)) {
    throw new Error('实名资料状态尚未确认，请重新读取');
  }
  return { ...profile, type, status };
}

export const readKycProfile = (scope: FinancialSession, signal: AbortSignal, isCurrent?: () => boolean) =>
  readFinancial(
    scope,
    'account',
    '/me/kyc',
    signal,
    (reply) => parseKycProfile(reply, scope.accountId),
    isCurrent,
  );

/** Two reads describe the same state of a profile exactly when these texts are equal. */
export const kycProfileIdentity = (profile: KycProfile | null): string =>
  JSON.stringify(profile && IDENTITY.map((name) => profile[name]));

/**
 * An approved profile can have a change under review, so the status alone doesn't tell.
 */
export const isInReview = (profile: KycProfile | null): boolean =>
  profile?.status === 'pending_review' || profile?.changePending === true;

export const hasPayoutAccount = (profile: KycProfile | null): boolean =>
  Boolean(profile?.payoutAccountMasked || profile?.previousPayoutAccountMasked);

/** Whoever was verified once can only apply for a change, also after one was sent back. */
export const wasVerified = (profile: KycProfile | null): boolean =>
  profile?.status === 'approved' || Boolean(profile?.previousLegalNameMasked);

/**
 * The review is asked about first, so a pending change stays read-only even when another is
 * requested. A rejected profile gets 'application' whatever `changeRequested` says.
 */
export function kycMode(profile: KycProfile | null, changeRequested: boolean) {
  if (isInReview(profile)) return 'readonly';
  if (profile?.status !== 'approved') return 'application';
  return changeRequested ? 'change' : 'readonly';
}
