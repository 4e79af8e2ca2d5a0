import { useCallback, useEffect, useMemo, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { isConfirmed } from '../../core/isConfirmed';
import type { JsonRecord } from '../../core/json';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { useLatest } from '../../navigation/useLatest';
import { accessibility } from '../../platform/accessibility';
import type { JoinResult } from './createCommunityMembershipClient';
import {
  type CommunityMembership,
  type JoinRecords,
  openCommunityMembership,
} from './openCommunityMembership';

/** What the section reads of the community's record. */
export interface MembershipCommunity {
  id: string;
  /** "approval" when the managers decide who comes in. */
  joinMode: string;
  joinAgreement: string;
  /** The fee is counted in fen. */
  joinFeeMinor: number;
  currentUserRole: string | null;
}

export interface MembershipProps {
  accountId: string;
  token: string;
  community: MembershipCommunity;
  /** Whether this is the member's current community. */
  member: boolean;
  /** True after a joining, false whenever else the membership may have changed. */
  onChanged: (joined: boolean) => Promise<void>;
}

const OUTCOMES: Record<JoinResult['kind'], string> = {
  application: '入群申请已提交，请等待审核',
  current_application: '当前已有待审核申请，未重复提交',
  joined: '已加入社群',
  current_member: '当前已是社群成员，未重复提交',
};

const isLeavingConfirmed = () =>
  isConfirmed('退出社群', '退出后可能失去社群附赠内容，确认退出？', {
    text: '确认退出',
    style: 'destructive',
  });

interface ReadRecords {
  reader: CommunityMembership | null;
  records: JoinRecords | null;
  error: string;
}

/** Joining, applying and leaving, for as long as the app stays in front: each return to it begins anew. */
export function useCommunityMembership({ accountId, token, community, member, onChanged }: MembershipProps) {
  const { id: communityId, joinAgreement } = community;
  const scope = [accountId, token, communityId, member];
  const { run, askAndRun, busy, message, isCurrent } = useOperation(scope, { sentenceFor: nonpaymentError });
  const membership = useMemo(
    () => openCommunityMembership({ accountId, token, communityId, isCurrent }),
    [accountId, token, communityId, isCurrent],
  );
  const changed = useLatest(onChanged);

  // What was read last keeps showing until the next reading, but only the latest reader may join.
  const [read, setRead] = useState<ReadRecords>({ reader: null, records: null, error: '' });
  const readRecords = useCallback(async () => {
    const result = await membership.records().then(
      (records) => ({ records, error: '' }),
      (error: unknown) => ({ records: null, error: nonpaymentError(error) }),
    );
    if (isCurrent()) setRead({ reader: membership, ...result });
  }, [membership, isCurrent]);
  useEffect(() => void readRecords(), [readRecords]);

  const [application, setApplication] = useState<JsonRecord | null>(null);
  const readApplication = useCallback(async () => {
    const latest = await membership.application();
    if (isCurrent()) setApplication(latest);
  }, [membership, isCurrent]);
  const mayHaveApplied = !member && community.joinMode === 'approval';
  useEffect(() => {
    if (mayHaveApplied) void run(readApplication);
  }, [mayHaveApplied, run, readApplication]);

  const [agreed, setAgreed] = useState(false);
  useEffect(() => setAgreed(false), [accountId, token, communityId, joinAgreement]);
  const [note, setNote] = useState('');

  /** The page becomes a member's or a visitor's with it, and shows no sentence of the one before. */
  async function change(joined: boolean, sentence: string): Promise<string> {
    await changed.current(joined);
    accessibility.announce(sentence);
    return sentence;
  }

  async function join(): Promise<string | undefined> {
    if (await membership.hasKeyed()) return '新协议原请求已保留，不能使用旧接口重复提交';
    if (!isCurrent()) return undefined;
    const { kind, result } = await membership.join(agreed, note, joinAgreement);
    if (!isCurrent()) return undefined;
    if (kind === 'joined' || kind === 'current_member') return change(true, OUTCOMES[kind]);
    setApplication(result);
    return OUTCOMES[kind];
  }

  async function leave(): Promise<string> {
    await membership.leave('');
    return change(false, '已退出社群');
  }

  const { reader, records, error } = read;
  const isOpen =
    records?.latest?.phase !== 'unknown' && !records?.hasKeyed && application?.status !== 'pending';
  return {
    message,
    records,
    error: reader === membership ? error : '',
    application,
    /** No earlier request stands in the way of a new one. */
    isOpen,
    canJoin: !busy && reader === membership && records !== null && isOpen,
    agreed,
    setAgreed,
    note,
    setNote,
    join: () => run(() => join().finally(readRecords)),
    refresh: () =>
      run(async () => {
        await readRecords();
        if (isCurrent()) await changed.current(false);
      }),
    refreshApplication: () =>
      run(async () => {
        await readApplication();
        await changed.current(false);
      }),
    confirmLeave: () => askAndRun(isLeavingConfirmed, leave),
  };
}
