import type { KycMaterialFile } from './inspectKycMaterial';
import {
  type ByMaterial,
  emptyKycFields,
  type KycFields,
  type KycMaterialKind,
  type KycMaterialUpload,
} from './kycFields';
import type { KycMetadataRecord } from './kycMetadataStore';
import { hasPayoutAccount, kycMode, type KycProfile } from './kycProfile';
import type { KycSubmissionOutcome } from './kycSubmission';
import type { KycSubmissionReceipt } from './kycReplies';

export interface KycState {
  loaded: boolean;
  storageReady: boolean;
  profile: KycProfile | null;
  /** Of the profile that is shown; null while the protocol is off. */
  profileToken: string | null;
  changeRequested: boolean;
  fields: KycFields;
  selected: ByMaterial<KycMaterialFile>;
  uploads: ByMaterial<KycMaterialUpload>;
  submissionUnknown: boolean;
  uncertain: KycMaterialKind[];
  /** The id of the request whose outcome is open. */
  pendingRequest: string | null;
  receipt: KycSubmissionReceipt | null;
  /** The profile's token, once the form has passed its check under it. Every edit takes it away. */
  readyToken: string | null;
  /** The running operation is a submission whose id is in the journal. */
  submitting: boolean;
}

/** A form with nothing of the member's in it. */
export const freshForm = (profile: KycProfile | null, changeRequested = false) => ({
  changeRequested,
  fields: emptyKycFields(profile, changeRequested),
  selected: {},
  uploads: {},
  readyToken: null,
});

export const unreadKyc = (): KycState => ({
  ...freshForm(null),
  loaded: false,
  storageReady: false,
  profile: null,
  profileToken: null,
  submissionUnknown: false,
  uncertain: [],
  pendingRequest: null,
  receipt: null,
  submitting: false,
});

export function restoredFields(profile: KycProfile | null, kept: KycMetadataRecord | null): KycFields {
  const fields = emptyKycFields(profile);
  if (!kept || kycMode(profile, false) === 'readonly') return fields;
  return { ...fields, type: kept.type, identityOnly: kept.identityOnly && !hasPayoutAccount(profile) };
}

export const unticked = (fields: KycFields): KycFields => ({
  ...fields,
  agreementAccepted: false,
  changeConfirmed: false,
});

/** Everything is read, and nothing about an earlier submission is open or still on show. */
const isClear = (state: KycState) =>
  state.loaded && state.storageReady && !state.submissionUnknown && !state.pendingRequest && !state.receipt;

export const isEditable = (state: KycState): boolean =>
  isClear(state) && kycMode(state.profile, state.changeRequested) !== 'readonly';

export const mayRequestChange = (state: KycState): boolean =>
  isClear(state) && kycMode(state.profile, true) === 'change';

const OUTCOMES = {
  submitted: '认证申请已受理，等待平台人工审核；这不表示认证已通过，也不表示可提现或资金到账。',
  cancelled:
    '原请求已确认终止，迟到的该请求不能再提交；这不会撤回已存在的申请或审核。重新准备须填写新资料并再次确认协议。',
  'context-changed': '实名状态或资料版本已变化，本次未提交；输入暂保留在本页，请重新核对。',
  conflict: '平台返回资料冲突，已仅读取当前状态，输入暂保留在本页；请核对原请求，不会自动再次提交。',
  unresolved: '原请求结果尚未确认，已保留原编号；请核对原申请，不会重复提交敏感资料。',
};

export const outcomeSentence = (outcome: KycSubmissionOutcome): string =>
  OUTCOMES[outcome.kind === 'receipt' ? outcome.receipt.state : outcome.kind];

export function stateAfter(outcome: KycSubmissionOutcome, { fields }: KycState): Partial<KycState> {
  if (outcome.kind === 'receipt') {
    return { ...freshForm(null), pendingRequest: null, receipt: outcome.receipt, loaded: false };
  }
  if (outcome.kind === 'context-changed') return { ...outcome.context, fields: unticked(fields) };
  return { ...(outcome.kind === 'conflict' && outcome.context), pendingRequest: outcome.requestId };
}
