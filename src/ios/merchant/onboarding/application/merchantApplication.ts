import { API_URL } from '../../../../core/api';
import { areDistinct } from '../../../../core/areDistinct';
import { exclusive } from '../../../../core/journal/exclusive';
import { isOneOf, recordOf } from '../../../../core/json';
import { shutFlag } from '../../../../core/release/shutFlag';
import { is } from '../../../../core/shape';
import { type MerchantContext, merchantRequest, ownerCheck, profileRoot } from '../merchantAccess';
import { businessScope, draftRevision, type MerchantBaseFields } from '../merchantForm';

export const merchantApplicationWriteEnabled = shutFlag('merchantApplicationWriteEnabled');

export const EDITABLE_STATUSES = ['draft', 'rejected', 'supplement_required'];
const SETTLED_STATUSES = ['submitted', 'reviewing', 'authorization_required', 'approved', 'closed'];

export interface MerchantApplicationRecord extends MerchantBaseFields {
  draftRevision: string;
  applicationNo: string | null;
  revision: number | null;
  status: string;
  secureReady: boolean;
}

type FailureKind = 'access' | 'pending' | 'invalid' | 'conflict';

export class MerchantApplicationError extends Error {
  readonly kind: FailureKind;
  /** After a conflict, what the platform holds now. */
  readonly latest?: MerchantApplicationRecord;

  constructor(message: string, kind: FailureKind, latest?: MerchantApplicationRecord) {
    super(message);
    this.kind = kind;
    this.latest = latest;
  }
}

export const applicationPath = (context: MerchantContext): string =>
  `${profileRoot(context)}/wechat-partner/application`;

const applicationShape = is.record({
  applicationNo: is.filled(128),
  revision: is.integer(1),
  status: is.oneOf([...EDITABLE_STATUSES, ...SETTLED_STATUSES]),
  merchantShortName: is.text(0, 64),
  businessScope: is.optional(businessScope),
  contactType: is.equal('legal_representative'),
  materialChecklist: is
    .list(is.record({ code: is.string, ready: is.boolean }))
    .where((items) => areDistinct(items.map(({ code }) => code))),
});

export function parseMerchantApplication(reply: unknown, communityId: string): MerchantApplicationRecord {
  const yes = is.equal(true);
  const head = is
    .record({
      communityId: is.equal(communityId),
      draftRevision,
      policy: is.record({
        sensitiveMaterialNeverReturned: yes,
        productionFailClosed: yes,
        providerApprovalIsAuthoritative: yes,
        platformCannotApproveProviderReview: yes,
        superAdministratorMustBeLegal: yes,
      }),
    })
    .require(
      reply,
      () => new MerchantApplicationError('开户草稿版本或权限资料不完整，请重新读取', 'invalid'),
    );
  const application = is
    .nullable(applicationShape)
    .require(
      recordOf(reply).application,
      () => new MerchantApplicationError('开户草稿资料不完整，不能继续保存', 'invalid'),
    );
  return {
    draftRevision: head.draftRevision,
    applicationNo: application?.applicationNo ?? null,
    revision: application?.revision ?? null,
    status: application?.status ?? 'not_started',
    merchantShortName: application?.merchantShortName ?? '',
    businessScope: application?.businessScope ?? '',
    secureReady: !!application?.materialChecklist.some(
      ({ code, ready }) => code === 'secure_application' && ready,
    ),
  };
}

export async function readMerchantApplication(context: MerchantContext, signal: AbortSignal) {
  const requireOwner = ownerCheck(
    () => new MerchantApplicationError('当前商家办理权限尚未确认，请重新读取', 'access'),
  );
  await requireOwner(context, signal);
  const reply = await merchantRequest(context, applicationPath(context), signal);
  const record = parseMerchantApplication(reply, context.communityId);
  await requireOwner(context, signal);
  return record;
}

/** The phone creates no application and makes up no materials. */
export const canSaveMerchantApplication = (record: MerchantApplicationRecord | null): boolean =>
  !!record?.applicationNo && record.secureReady && isOneOf(EDITABLE_STATUSES, record.status);

type SaveBaseDraft = (
  context: MerchantContext,
  record: MerchantApplicationRecord,
  fields: MerchantBaseFields,
  openingIntentConfirmed: boolean,
  signal: AbortSignal,
  isCurrent: () => boolean,
) => Promise<MerchantApplicationRecord>;

/** The server has no request for the base draft alone, so this refuses even where the flag is on. */
export const saveMerchantApplication: SaveBaseDraft = ({ accountId, communityId }) =>
  exclusive(
    { space: 'merchant base draft', key: JSON.stringify([API_URL, accountId, communityId]) },
    () => new MerchantApplicationError('当前已有保存正在处理，请勿重复操作', 'pending'),
    () => Promise.reject(new Error('平台开户草稿保存暂未开放')),
  );
