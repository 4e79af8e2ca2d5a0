/*
 * Fetches what the server says a draft save would apply to, and accepts it only if it fits the
 * journey that the page holds. The reply is checked in stages: its exact set of keys, then its
 * identity against the context and the journey, then the remaining fields. A mismatch of identity
 * is reported as changed and a malformed remainder as invalid. `failingAs` lets both through and
 * rewords other failures of the request.
 */
import { areDistinct } from '../../../../core/areDistinct';
import { isVersionedUuid } from '../../../../core/ids';
import { type Checked, is } from '../../../../core/shape';
import { isBareHttps } from '../../../../core/url';
import { applicationPath } from '../../onboarding/application/merchantApplication';
import { type MerchantContext, merchantRequest } from '../../onboarding/merchantAccess';
import { draftRevision } from '../../onboarding/merchantForm';
import type { MerchantJourney } from '../../onboarding/merchantJourney';
import { hasExactKeys, recordOf } from '../../../../core/json';
import { failingAs, insist, invalid } from './merchantDraftV1Error';

export const applicationNo = is.filled(128);

/**
 * This shape and `body` each read the same whole reply and tolerate the other's fields. Unknown
 * keys are caught by `KEYS` instead.
 */
const head = is.record({
  version: is.equal(1),
  communityId: is.string,
  merchantProfileId: isVersionedUuid,
  draftRevision,
  applicationNo: is.nullable(applicationNo),
});

const body = is.record({
  platformSalesScene: is.either(
    is.exact({ scene: is.equal('web'), websiteUrl: is.text(1, 500).where(isBareHttps) }),
    is.exact({ scene: is.equal('mini_program'), miniProgramAppId: is.matching(/^wx[a-zA-Z\d]{16}$/) }),
  ),
  reuse: is.exact({
    subjectRegistration: is.boolean,
    identityFront: is.boolean,
    identityBack: is.boolean,
    secureApplication: is.boolean,
  }),
  materialChecklist: is
    .list(is.exact({ code: is.text(1, 64), label: is.text(0, 200), ready: is.boolean }))
    .where((items) => areDistinct(items.map(({ code }) => code))),
});

export type MerchantDraftContextV1 = Checked<typeof head> & Checked<typeof body>;

/**
 * Has to name the fields of `head` and `body` together. A field added to a shape but not here
 * would make each reply that carries it invalid.
 */
const KEYS = [
  'version',
  'communityId',
  'merchantProfileId',
  'draftRevision',
  'applicationNo',
  'platformSalesScene',
  'reuse',
  'materialChecklist',
];

export function checkedMerchantDraftContextV1(
  raw: unknown,
  { communityId }: MerchantContext,
  journey: MerchantJourney,
): MerchantDraftContextV1 {
  if (!hasExactKeys(recordOf(raw), KEYS)) throw invalid();
  const { merchantProfile: profile, providerApplication } = journey;
  const named = head.read(raw);
  // A head that doesn't fit its shape fails here too, and so counts as changed. A missing
  // application number is compared as null: a reply naming WX1 is refused when the journey has no
  // application.
  insist(
    named &&
      profile &&
      [named, journey, profile].every((record) => record.communityId === communityId) &&
      named.merchantProfileId === profile.id &&
      named.draftRevision === profile.draftRevision &&
      named.applicationNo === (providerApplication.application?.applicationNo ?? null),
    'changed',
    '原主体、版本或申请已变化，请刷新商家状态；本机草稿仍保留。',
  );
  return { ...named, ...body.require(raw, invalid) };
}

export const readMerchantDraftContextV1 = (
  context: MerchantContext,
  journey: MerchantJourney,
  signal: AbortSignal,
): Promise<MerchantDraftContextV1> =>
  merchantRequest(context, `${applicationPath(context)}/draft-context-v1`, signal)
    .then((reply) => checkedMerchantDraftContextV1(reply, context, journey))
    .catch(
      failingAs(
        '完整资料保存服务暂不可用，请保留本机草稿，稍后重试。',
        '暂未核实完整资料服务与本人权限，请保留草稿后重试。',
      ),
    );
