import { isRecord, type JsonRecord, recordOf } from '../../../core/json';
import type { ApiRequestOptions } from '../../../core/request/apiClient';
import type { MerchantAllowedAction } from '../journey/merchantJourney';
import type { MerchantApplicationSnapshot } from './applicationSnapshot';
import { demand } from './fieldRules';
import type { MerchantApplicationDraft } from './merchantApplicationDraft';
import { merchantApplicationBody, merchantProfileBody } from './merchantBodies';
import type { MerchantWriteAction, PendingWrite } from './pendingRecord';

/** What the server must allow before each write. */
export const requiredActions: Record<MerchantWriteAction, MerchantAllowedAction> = {
  profile: 'save_merchant_profile',
  save: 'save_provider_application',
  submit: 'submit_provider_application',
  supplement: 'submit_provider_application',
  sync: 'sync_provider_application',
};

export function authorize(snapshot: MerchantApplicationSnapshot, action: MerchantAllowedAction): void {
  demand(
    snapshot.owner && snapshot.kycApproved && snapshot.actions.includes(action),
    '当前身份或申请状态不允许此操作，请先核对实名认证与办理进度',
  );
}

export function requireSubmittable(
  action: MerchantWriteAction,
  { journey }: MerchantApplicationSnapshot,
): void {
  const status = journey.application?.status;
  if (action === 'supplement') demand(status === 'supplement_required', '当前申请不需要补件');
  else if (action === 'submit') demand(status === 'draft' || status === 'rejected', '当前状态不能提交新申请');
  else return;
  demand(
    journey.application?.materials.every(({ ready }) => ready),
    '材料尚未齐全，请先保存资料并核对检查清单',
  );
}

/** Only the two saves carry anything of the draft. */
export function bodyOf(action: MerchantWriteAction, draft: MerchantApplicationDraft): JsonRecord | null {
  if (action === 'profile') return merchantProfileBody(draft);
  if (action !== 'save') return null;
  const hasSecureText = Object.values(draft.secure).some((text) => text.trim());
  // The body would leave these texts out, and the owner would take them for saved.
  demand(draft.replaceSecure || !hasSecureText, '补充这些材料需要完整填写安全资料');
  return merchantApplicationBody(draft);
}

/** The path stands under that of the merchant's profile. */
export function requestOf(
  { action, key }: PendingWrite,
  body: JsonRecord | null,
): ApiRequestOptions & { path: string } {
  const path = '/wechat-partner/application';
  if (action === 'profile') return { path: '', method: 'PUT', body: JSON.stringify(body) };
  if (action === 'save') return { path, method: 'PUT', body: JSON.stringify(body), idempotencyKey: key };
  return { path: `${path}/${action}`, method: 'POST', body: JSON.stringify({ idempotencyKey: key }) };
}

export function isReceiptOf(
  { action, applicationNo }: PendingWrite,
  communityId: string,
  reply: unknown,
): boolean {
  const { communityId: about, application } = recordOf(reply);
  if (about !== communityId) return false;
  if (action === 'profile') return true;
  if (!isRecord(application)) return false;
  // A save may begin a new application.
  return action === 'save' || applicationNo === null || application.applicationNo === applicationNo;
}
