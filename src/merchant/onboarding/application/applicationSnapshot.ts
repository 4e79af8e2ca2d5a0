import { isRecord, type JsonRecord, recordOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import type { MemberAccess } from '../../../core/session/memberAccess';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import {
  type AndroidMerchantJourney,
  checkJourneyReply,
  journeyOf,
  type MerchantAllowedAction,
} from '../journey/merchantJourney';
import { emptyMerchantApplicationDraft, type MerchantApplicationDraft } from './merchantApplicationDraft';
import { merchantApplicationFields, type MerchantFieldSpec, merchantProfileFields } from './merchantFields';

export interface MerchantApplicationSnapshot {
  journey: AndroidMerchantJourney;
  /** What the server has saved, but for the secure part, which it never gives back. */
  draft: MerchantApplicationDraft;
  /** Equal for two snapshots of the same state of the server. */
  baseline: string;
  applicationNo: string | null;
  revision: number | null;
  actions: MerchantAllowedAction[];
  owner: boolean;
  kycApproved: boolean;
}

export function merchantRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('商户资料格式无法确认，请重新读取');
  return value;
}

const numbered = is.nullable(
  is.record({ applicationNo: is.matching(/^[\w-]{1,128}$/), revision: is.integer(0) }),
);

function savedTexts(saved: JsonRecord, fields: readonly MerchantFieldSpec[]): Record<string, string> {
  return Object.fromEntries(
    fields.flatMap(({ key }) => {
      const text = is.text(0, 512).read(saved[key]);
      return text === null ? [] : [[key, text]];
    }),
  );
}

/** The application as the server sent it, if there is one. */
export const sentApplication = (reply: unknown): unknown =>
  recordOf(recordOf(reply).providerApplication).application;

export function readApplicationSnapshot(
  reply: unknown,
  communityId: string,
  { userId, role }: Pick<MemberAccess, 'userId' | 'role'>,
): MerchantApplicationSnapshot {
  const { merchantProfile, merchantVerification } = merchantRecord(reply);
  const checked = checkJourneyReply(reply, communityId);
  const journey = journeyOf(checked);
  const application = sentApplication(reply);
  const { applicationNo = null, revision = null } =
    numbered.require(application, refusal('申请编号或版本无法确认，请重新读取')) ?? {};
  const profile = recordOf(merchantProfile);

  return {
    journey,
    draft: {
      ...emptyMerchantApplicationDraft(),
      profile: savedTexts(profile, merchantProfileFields),
      subjectType: textOf(profile.subjectType),
      accountType: profile.settlementAccountType === 'operator' ? 'operator' : 'corporate',
      application: savedTexts(recordOf(application), merchantApplicationFields),
      scenes: checked.providerApplication.application?.salesScenes ?? [],
      businessScope: journey.collectionScope ?? '',
    },
    // JSON writes null for whatever is absent in a list.
    baseline: JSON.stringify([
      profile.id,
      profile.updatedAt,
      applicationNo,
      revision,
      journey.application?.status,
    ]),
    applicationNo,
    revision,
    actions: checked.allowedActions,
    owner: role === 'owner',
    kycApproved: journey.verification === 'approved' && recordOf(merchantVerification).userId === userId,
  };
}
