/*
 * Describes the exact form of a binding's state and turns server answers and submission inputs
 * into typed values. The readers throw the `invalid` error instead of returning part of a value. A
 * state is tied to the community it was asked for, because its snapshots must carry that same id.
 * On the way out the invitation is replaced by null unless it can be used now, so callers needn't
 * judge its age or the approval behind it.
 */
import { isDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { hasExactKeys, isRecord, type JsonRecord } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { parseUrl } from '../../../core/url';
import { visibleText } from '../managed/workspaceFields';
import { invalidBinding } from './bindingError';
import { NEXT_STEPS, PROVIDER_LABELS, REVIEW_LABELS, SETUP_LABELS } from './bindingLabels';

const text = (max = 512) => visibleText(max);
/**
 * Remains a string after the check, which is why the invitation's time is parsed again where it is
 * compared.
 */
const date = text(64).where(isDateTime);
const version = is.integer(0);

/**
 * An address that can't be parsed gives false. One with a user name or password is refused, since
 * that part stands before the host and can be mistaken for it.
 */
function isInviteUrl(address: string): boolean {
  const url = parseUrl(address);
  return url?.protocol === 'https:' && url.username === '' && url.password === '';
}

const snapshotOf = (communityId: string) =>
  is.exact({
    merchantProfileId: text(),
    communityId: is.equal(communityId),
    legalName: text(),
    taxpayerIdMasked: text(),
    collectingMerchantId: text(),
    serviceProviderMerchantId: text(),
    invocationMode: is.equal('SERVICE_PROVIDER_AUTHORIZED'),
    fingerprint: text(),
  });
/** The operating entity. Its fingerprint changes with its particulars, and every write is bound to it. */
export type SellerBindingSnapshot = Checked<typeof snapshotOf>;

/**
 * This review status has three values, while the one on the state has six, so the two can differ.
 * Code that needs an approval has to look at both.
 */
const applicationOf = (communityId: string) =>
  is.exact({
    id: text(),
    version,
    reviewStatus: is.oneOf(['PENDING_REVIEW', 'APPROVED', 'REJECTED']),
    snapshot: snapshotOf(communityId),
    submittedBy: text(),
    submittedAt: date,
    reviewedBy: is.nullable(text()),
    reviewedAt: is.nullable(date),
    reviewReason: is.nullable(text(2000)),
  });
export type SellerBindingApplication = Checked<typeof applicationOf>;

const invitation = is.exact({
  id: text(),
  inviteUrl: text(4096).where(isInviteUrl),
  refreshAfter: date,
  expiryPolicy: is.equal('LOCAL_REFRESH_ONLY'),
});
export type SellerBindingInvitation = Checked<typeof invitation>;

const blockingReason = is.exact({ code: text(128), message: text(2000) });
export type BindingBlockingReason = Checked<typeof blockingReason>;

const stateOf = (communityId: string) =>
  is.exact({
    contractVersion: is.equal('invoice-seller-binding-v1'),
    application: is.nullable(applicationOf(communityId)),
    snapshot: is.nullable(snapshotOf(communityId)),
    reviewStatus: is.keyOf(REVIEW_LABELS),
    providerStatus: is.keyOf(PROVIDER_LABELS),
    setupStatus: is.keyOf(SETUP_LABELS),
    nextAction: is.keyOf(NEXT_STEPS),
    canSubmit: is.boolean,
    canAuthorize: is.boolean,
    canIssue: is.boolean,
    blockingReasons: is.list(blockingReason, 0, 100),
    invitation: is.nullable(invitation),
    managementPath: is.equal('/management/invoices'),
  });
export type InvoiceSellerBindingState = Checked<typeof stateOf>;

export function readInvoiceSellerBindingState(
  raw: unknown,
  communityId: string,
  now = serverNow(),
): InvoiceSellerBindingState {
  const state = stateOf(communityId).require(raw, invalidBinding);
  return { ...state, invitation: invoiceBindingInvitation(state, now) };
}

/** Whether the platform has approved the very entity that operates now. */
export function isApprovedEntity({ application, snapshot }: InvoiceSellerBindingState): boolean {
  // Missing parts count as not approved: without an application the first test fails, and without
  // a snapshot a fingerprint is compared with undefined.
  return (
    application?.reviewStatus === 'APPROVED' &&
    application.snapshot.fingerprint === snapshot?.fingerprint &&
    application.snapshot.merchantProfileId === snapshot.merchantProfileId
  );
}

/** The invitation to authorise in WeChat, for as long as it can be used. */
export function invoiceBindingInvitation(
  state: InvoiceSellerBindingState,
  now = serverNow(),
): SellerBindingInvitation | null {
  const isDue = state.nextAction === 'SCAN_AUTHORIZATION' && state.canAuthorize;
  if (!isDue || state.reviewStatus !== 'APPROVED' || !isApprovedEntity(state)) return null;
  const { invitation } = state;
  // The end is exclusive: with `refreshAfter` at 10:00:00, a `now` of 09:59:59 keeps the
  // invitation and 10:00:00 gives null. A clock value that isn't finite gives null as well.
  return invitation && Number.isFinite(now) && Date.parse(invitation.refreshAfter) > now ? invitation : null;
}

/**
 * Zero stands for no application yet, so a first submission expects version 0 and its receipt must
 * show a higher one.
 */
export const applicationVersion = (state: InvoiceSellerBindingState) => state.application?.version ?? 0;

/**
 * `confirmed` accepts nothing but true, so a submission without the member's consent can be
 * neither built nor read back from the journal.
 */
const submitInput = is.exact({ expectedVersion: version, requestKey: isUuidText, confirmed: is.equal(true) });
export type InvoiceBindingSubmitInput = Checked<typeof submitInput>;

export function readInvoiceBindingSubmitInput(raw: unknown): InvoiceBindingSubmitInput {
  const { expectedVersion, requestKey, confirmed } = submitInput.require(raw, invalidBinding);
  return { expectedVersion, requestKey, confirmed };
}

export function bindingRecord(value: unknown, keys: readonly string[]): JsonRecord {
  if (!isRecord(value) || !hasExactKeys(value, keys)) throw invalidBinding();
  return value;
}

export const bindingText = (value: unknown, max?: number): string => text(max).require(value, invalidBinding);
export const bindingVersion = (value: unknown): number => version.require(value, invalidBinding);
