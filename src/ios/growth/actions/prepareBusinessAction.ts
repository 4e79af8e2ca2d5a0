import { ensure } from '../../../core/ensure';
import { isOneOf, isSafeInteger, type JsonRecord, recordOf, recordsIn } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { holds, requireRight } from '../../../core/session/requireRight';
import { isFilledText, textOf } from '../../../core/text';
import { parseUrl } from '../../../core/url';
import {
  type BusinessActionFields,
  type BusinessActionKind,
  type BusinessActionOwner,
  type BusinessActionPlan,
  contributionPath,
  readPathOf,
} from './businessActionDraft';

export const REDEMPTION_TARGETS = ['community', 'course', 'activity'] as const;
export const PREVIEW_PATH = '/redemptions/preview?';

interface Preparation extends BusinessActionOwner {
  send: Send;
  now: () => number;
}
type Prepare = (
  preparation: Preparation & { user: JsonRecord; code: string },
  fields: BusinessActionFields,
) => Promise<Omit<BusinessActionPlan, 'readPath'>>;

const isCode = (code: string, minLength: number) =>
  code.length >= minLength && /^[A-Z0-9_-]{1,40}$/.test(code);
const timeOf = (value: unknown) => Date.parse(textOf(value));

const PREPARE: Record<BusinessActionKind, Prepare> = {
  async promotion({ code, accountId }) {
    ensure(isCode(code, 8), '请输入有效推广码');
    return { path: '/growth/attributions/bind', body: { inviteCode: code }, expected: { userId: accountId } };
  },

  async activation({ code, user }, fields) {
    const name = textOf(fields.name).trim();
    ensure(user.phoneVerified === true, '请先验证手机号后使用创建码');
    ensure(isCode(code, 16) && isSafeInteger(name.length, 2, 100), '请核对创建码与社群名称');
    return {
      path: '/creation-codes/activate',
      body: { code, communityName: name },
      expected: { name, currentUserRole: 'owner', joinFeeMinor: 0 },
    };
  },

  async redemption({ code, accountId, send, now }, { agreed }) {
    ensure(isCode(code, 8), '请输入有效兑换码');
    const preview = recordOf(await send(`${PREVIEW_PATH}code=${encodeURIComponent(code)}`));
    const { codeId, kind, targetId, targetTitle, joinAgreement = null } = preview;
    ensure(
      textOf(codeId) !== '' &&
        isOneOf(REDEMPTION_TARGETS, kind) &&
        typeof targetId === 'string' &&
        preview.requiresPayment === false &&
        preview.discountBps === 10000,
      '此兑换仍需付款，本版不继续提交，请先查看目标详情',
    );
    ensure(timeOf(preview.validUntil) > now(), '兑换码已过期或有效期尚未确认');
    ensure(isFilledText(targetTitle), '兑换目标尚未正确读取');
    ensure(joinAgreement === null || typeof joinAgreement === 'string', '目标社群协议尚未正确读取');
    return {
      path: '/redemptions/redeem',
      body: { code, agreementAccepted: agreed === 'yes' },
      expected: { codeId, targetId, targetType: kind, userId: accountId, outcome: 'entitlement_granted' },
      summary: `兑换目标：${targetTitle}，无需另行付款。`,
      ...(joinAgreement ? { notice: joinAgreement } : {}),
    };
  },

  async contribution({ accountId, communityId, send, now }, fields) {
    ensure(communityId !== undefined && communityId !== '', '请先选择当前社群');
    const denied = () => new Error('当前账号未获得此社群提交权限');
    await requireRight(send, { accountId, communityId }, holds('community.view'), denied);
    const { periodId } = fields;
    const periods = recordsIn(await send(contributionPath(communityId, 'periods')));
    const period = periods.find(({ id }) => periodId !== undefined && id === periodId);
    const time = now();
    ensure(
      period?.communityId === communityId &&
        period.status === 'open' &&
        timeOf(period.startsAt) <= time &&
        time <= timeOf(period.endsAt),
      '贡献周期尚未开放或已经结束',
    );

    const description = textOf(fields.description).trim();
    const evidenceUrl = textOf(fields.evidenceUrl).trim();
    const proposedPoints = Number(textOf(fields.points));
    const url = parseUrl(evidenceUrl);
    ensure(url !== null, '请填写可核对的证据网址');
    ensure(
      /^https?:$/.test(url.protocol) &&
        url.username + url.password === '' &&
        isSafeInteger(description.length, 5, 2000) &&
        isSafeInteger(proposedPoints, 1, 1_000_000),
      '请核对贡献说明、证据网址与申报积分',
    );
    const body = { periodId, type: 'content', description, evidenceUrl, proposedPoints };
    return {
      path: '/growth/contribution/events',
      body,
      expected: { communityId, contributorUserId: accountId, ...body },
    };
  },
};

export async function requireSignedInUser(send: Send, accountId: string): Promise<JsonRecord> {
  const user = recordOf(await send('/auth/me'));
  ensure(user.id === accountId, '登录身份未确认，请重新登录');
  return user;
}

/** Checks the inputs against what the server says now, and builds the one request of the action. */
export async function prepareBusinessAction(
  preparation: Preparation,
  fields: BusinessActionFields,
): Promise<BusinessActionPlan> {
  const user = await requireSignedInUser(preparation.send, preparation.accountId);
  const code = textOf(fields.code).trim().toUpperCase();
  const { path, ...rest } = await PREPARE[preparation.kind]({ ...preparation, user, code }, fields);
  return { path, readPath: readPathOf(preparation), ...rest };
}
