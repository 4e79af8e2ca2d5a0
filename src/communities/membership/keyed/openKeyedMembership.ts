import { API_URL, apiRequest } from '../../../core/api';
import { recordOf } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { fieldsOf } from '../../../core/request/apiError';
import { scopedNonpaymentRequest } from '../../../core/request/scopedRequest';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { createCommunityJoinJournal } from '../communityJoinJournal';
import type { MembershipScope } from '../openCommunityMembership';
import { createKeyedCommunityJoinClient, type KeyedJoinResult } from './createKeyedCommunityJoinClient';
import { readCurrentApplication, readCurrentStatus } from './currentStanding';

/** The conditions that the member saw, and their answer to them. */
export interface KeyedJoinRequest {
  joinMode: string;
  joinAgreement: string;
  agreed: boolean;
  note: string;
  /** Whether the box and the note still are as they were at the press. */
  isUnchanged: () => boolean;
}

/** Nothing is sent for someone who is a member already, or whose application waits. */
export type KeyedJoinOutcome = KeyedJoinResult | { status: 'member' } | { status: 'applied' };

export type KeyedMembership = ReturnType<typeof openKeyedMembership>;

/** The keyed way into one community, on this phone. */
export function openKeyedMembership(scope: MembershipScope) {
  const { communityId, isCurrent } = scope;
  const options = {
    ...scope,
    apiUrl: API_URL,
    storage: securePaymentStorage,
    newId: createAndroidSecureUuid,
    request: apiRequest,
  };
  const legacyJournal = createCommunityJoinJournal(options);
  const client = createKeyedCommunityJoinClient({ ...options, legacyJournal });
  const send = scopedNonpaymentRequest(options);
  const get = (path: string) => send(path, { method: 'GET', cache: 'no-store' });
  const isMember = () => readCurrentStatus(get, scope);
  const hasApplied = async () => (await readCurrentApplication(get, communityId))?.status === 'pending';

  async function requireConditions({ joinMode, joinAgreement, agreed }: KeyedJoinRequest): Promise<void> {
    const now = recordOf(await get(`/communities/${communityId}`));
    if (now.id !== communityId || now.joinFeeMinor !== 0) {
      throw new NonpaymentInputError('社群费用已变化，请刷新；不会创建支付订单');
    }
    const isKnownMode = joinMode === 'direct' || joinMode === 'approval';
    if (!isKnownMode || now.joinMode !== joinMode || now.joinAgreement !== joinAgreement) {
      throw new NonpaymentInputError('加入条件或协议已更新，请刷新后重新确认');
    }
    if (joinAgreement.trim() && !agreed) throw new NonpaymentInputError('请先阅读并同意社群加入协议');
  }

  async function join(request: KeyedJoinRequest): Promise<KeyedJoinOutcome> {
    const { joinMode, joinAgreement, agreed: agreementAccepted, note } = request;
    function requireUnchanged(): void {
      if (isCurrent() && request.isUnchanged()) return;
      throw new NonpaymentInputError('输入或账号已变化，请重新确认后提交');
    }
    await requireConditions(request);
    if (await isMember()) return { status: 'member' };
    const action = joinMode === 'direct' ? 'join' : 'application';
    if (action === 'application' && (await hasApplied())) return { status: 'applied' };

    const earlier = await client.read();
    requireUnchanged();
    const { command } =
      earlier ??
      (await client.prepare(
        action === 'join' ? { action, agreementAccepted } : { action, agreementAccepted, message: note },
      ));
    requireUnchanged();
    if (command.action !== action || (joinAgreement.trim() && !command.agreementAccepted)) {
      throw new NonpaymentInputError('原请求与当前加入条件不一致，记录已保留；请核对后再处理');
    }
    return client.submit();
  }

  return {
    isMember,
    hasApplied,
    lookup: client.lookup,
    async records() {
      const [old, keyed] = await Promise.all([legacyJournal.read(), client.read()]);
      return { isOldUnknown: old?.phase === 'unknown', keyed };
    },
    join: (request: KeyedJoinRequest) =>
      join(request).catch((error: unknown) => {
        if (fieldsOf(error).status !== 404) throw error;
        throw new NonpaymentInputError('新入群接口暂不可用，原记录已保留；不会退回旧接口提交');
      }),
  };
}
