import { useEffect, useMemo, useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { nonpaymentError } from '../../../core/messages/nonpaymentError';
import { useReading } from '../../../core/useReading';
import { useLatest } from '../../../navigation/useLatest';
import type { MembershipProps } from '../useCommunityMembership';
import { type KeyedJoinOutcome, openKeyedMembership } from './openKeyedMembership';

export type KeyedMembershipProps = Omit<MembershipProps, 'member'>;

/** Joining by key, for as long as the app stays in front: each return to it begins anew. */
export function useKeyedMembership({ accountId, token, community, onChanged }: KeyedMembershipProps) {
  const { id: communityId, joinMode, joinAgreement } = community;
  const { run, busy, message, isCurrent, active } = useOperation([accountId, token, communityId], {
    sentenceFor: nonpaymentError,
  });
  const membership = useMemo(
    () => openKeyedMembership({ accountId, token, communityId, isCurrent }),
    [accountId, token, communityId, isCurrent],
  );
  const records = useReading([membership], {
    read: membership.records,
    failure: nonpaymentError,
    paused: !active,
  });

  const [agreed, setAgreed] = useState(false);
  useEffect(() => setAgreed(false), [isCurrent]);
  const [note, setNote] = useState('');
  const [isPending, setPending] = useState(false);
  const latest = useLatest({ agreed, note, onChanged });

  async function applyResult(outcome: KeyedJoinOutcome): Promise<string | undefined> {
    if (!isCurrent()) return undefined;
    switch (outcome.status) {
      case 'member':
        await latest.current.onChanged(true);
        return '当前已是社群成员，未重复提交';
      case 'applied':
        setPending(true);
        return '当前已有待审核申请，未重复提交';
      case 'not_found':
        return '暂未查到原请求，不代表没有执行；记录已保留，不会换标识或重发。';
      case 'pending':
        return '原请求正在处理，请稍后查询；不会重复提交。';
      case 'completed':
        break;
    }
    const { verified, member, application } = outcome.currentAccess;
    if (!verified) return '原结果已找回，当前成员资格仍未确认；请稍后刷新状态。';
    const waits = application?.status === 'pending';
    setPending(waits);
    await latest.current.onChanged(member);
    if (member) return '当前成员资格已确认';
    return waits
      ? '原申请结果已确认，当前仍在等待审核'
      : '原结果已找回，但当前不是社群成员；不会把历史回执当作当前权益。';
  }

  const settle = (ask: () => Promise<KeyedJoinOutcome>) =>
    void run(() => ask().then(applyResult).finally(records.refresh));
  const isUnchanged = () => latest.current.agreed === agreed && latest.current.note === note;

  return {
    busy,
    message,
    records: records.value,
    error: records.error,
    isPending,
    agreed,
    setAgreed,
    note,
    setNote,
    submit: () => settle(() => membership.join({ joinMode, joinAgreement, agreed, note, isUnchanged })),
    lookUp: () => settle(membership.lookup),
    refresh: () =>
      void run(async () => {
        await records.refresh();
        const member = await membership.isMember();
        if (!member && joinMode === 'approval') setPending(await membership.hasApplied());
        if (isCurrent()) await latest.current.onChanged(member);
      }),
  };
}
