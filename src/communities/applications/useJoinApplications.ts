import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { usePagedList } from '../../core/paging/usePagedList';
import { isFilledText } from '../../core/text';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../navigation/useLatest';
import { type JoinApplication, joinApplicationSnapshot } from '../membership/joinApplication';
import { confirmReview } from './confirmReview';
import type { ApplicationFilter } from './createApplicationReads';
import type { JoinReviewOutcome } from './createJoinReviewClient';
import { JoinReviewAccessError } from './joinReviewAccessError';
import {
  isReasonFor,
  type JoinDecision,
  type JoinReviewHistoryEntry,
  type UnconfirmedReview,
} from './joinReviewRecords';
import { openJoinReviewClient } from './openJoinReviewClient';

export interface Reviewer {
  accountId: string;
  token: string;
  communityId: string;
  access: AccessContext | null;
}

interface Records {
  unconfirmed: UnconfirmedReview[];
  history: JoinReviewHistoryEntry[];
}

/** The list shows this one too. */
export const REVIEW_CONFIRMED = '审核结果已确认';
export const REASON_MISSING = '拒绝申请请填写至少两个字的原因';

const OUTCOMES: Record<JoinReviewOutcome['state'], string> = {
  confirmed: REVIEW_CONFIRMED,
  observed: '已查到原申请当前处理结果；无法确认是否由本次请求完成',
  changed: '原申请当前处理结果与拟定决定不同；本次请求是否执行无法确认',
  pending: '审核结果尚未确认，说明已保留；请核对原申请，不要重复审核',
};

export type JoinApplications = ReturnType<typeof useJoinApplications>;

/** The state of the screen for one account, session and community; another one needs a new screen. */
export function useJoinApplications({ accountId, token, communityId, access }: Reviewer) {
  const isPermitted = androidBusinessPermission(access, accountId, communityId, ['members.manage']);
  const rights = [access?.contextVersion, isPermitted];
  const operation = useOperation(rights, { sentenceFor: nonpaymentError });
  const { isCurrent, active, run } = operation;
  const client = useMemo(
    () => openJoinReviewClient({ accountId, token, communityId, isCurrent }),
    [accountId, token, communityId, isCurrent],
  );

  const [filter, setFilter] = useState<ApplicationFilter>('pending');
  const [detail, setDetail] = useState<JoinApplication | null>(null);
  const [reasons, setReasons] = useState<Partial<Record<string, string>>>({});
  const [records, setRecords] = useState<Records>({ unconfirmed: [], history: [] });
  const [journalReads, setJournalReads] = useState(0);
  const [journalError, setJournalError] = useState('');
  /** The application that was to be rejected without a reason. */
  const [unexplainedId, setUnexplainedId] = useState('');
  const [isAccessLost, setAccessLost] = useState(false);

  const noteFailure = useCallback(
    (failure: unknown) => {
      if (isCurrent() && failure instanceof JoinReviewAccessError) setAccessLost(true);
    },
    [isCurrent],
  );

  useEffect(() => {
    if (!isPermitted) return setRecords({ unconfirmed: [], history: [] });
    if (!active) return;
    let isWanted = true;
    setJournalError('');
    Promise.all([client.pending(), client.history()]).then(
      ([unconfirmed, history]) => {
        if (!isWanted || !isCurrent()) return;
        setRecords({ unconfirmed, history });
        const staged = Object.fromEntries(unconfirmed.map(({ id, reason }) => [id, reason]));
        setReasons((typed) => ({ ...staged, ...typed }));
      },
      (failure: unknown) => {
        if (!isWanted || !isCurrent()) return;
        noteFailure(failure);
        setJournalError(mobileErrorMessage(failure, '审核记录读取失败'));
      },
    );
    return () => {
      isWanted = false;
    };
  }, [client, isPermitted, active, isCurrent, noteFailure, journalReads]);

  const list = usePagedList<JoinApplication>({
    scopeKey: [accountId, communityId, ...rights, operation.generation, filter].join(':'),
    identify: ({ id }) => id,
    paused: !isPermitted || !active,
    replaceOnRefresh: 'atReply',
    async loadPage(page, pageSize, signal) {
      try {
        const loaded = await client.list(filter, page, pageSize, signal);
        setAccessLost(false);
        return loaded;
      } catch (failure) {
        if (!signal.aborted) noteFailure(failure);
        throw failure;
      }
    },
  });
  const applications = isAccessLost ? [] : list.visibleItems;

  const typeReason = (id: string, reason: string) => setReasons((typed) => ({ ...typed, [id]: reason }));
  /** Somebody else may have decided it: then it shows as decided, or is missing where all that wait are listed. */
  function mayWait(id: string): boolean {
    const application = detail?.id === id ? detail : list.items.find((one) => one.id === id);
    if (application) return application.status === 'pending';
    return filter !== 'pending' || !list.loaded || list.hasMore;
  }
  const isUnsent = (id: string) =>
    isFilledText(reasons[id]) && !records.unconfirmed.some((one) => one.id === id) && mayWait(id);
  useAndroidPendingChanges('joinApplications', Object.keys(reasons).some(isUnsent), () => setReasons({}));

  const shown = useLatest({ reasons, applications: detail ? [detail, ...applications] : applications });
  const question = useRef<object | null>(null);
  const withdrawQuestion = () => void (question.current = null);
  const reloadJournal = () => setJournalReads((count) => count + 1);

  function runReview(id: string, step: () => Promise<JoinReviewOutcome>): Promise<void> {
    const sentenceFor = (failure: unknown) => {
      noteFailure(failure);
      return mobileErrorMessage(failure, '审核失败');
    };
    return run(async (running) => {
      const { state, current } = await step();
      const unconfirmed = await client.pending();
      const history = await client.history();
      if (!running.isCurrent()) return;
      setRecords({ unconfirmed, history });
      if (!unconfirmed.some((one) => one.id === id)) typeReason(id, '');
      if (current) {
        const updated = (shown: JoinApplication) => (shown.id === id ? current : shown);
        setDetail((open) => open && updated(open));
        list.updateItems((applications) => applications.map(updated));
      }
      list.refresh();
      return OUTCOMES[state];
    }, sentenceFor);
  }

  async function review(application: JoinApplication, decision: JoinDecision): Promise<void> {
    const { id } = application;
    const reason = reasons[id] ?? '';
    if (!isReasonFor(decision, reason)) return setUnexplainedId(id);
    setUnexplainedId('');
    const own = (question.current = {});
    function stillStands(): boolean {
      const now = shown.current.applications.find((other) => other.id === id);
      return (
        isCurrent() &&
        question.current === own &&
        (shown.current.reasons[id] ?? '') === reason &&
        now !== undefined &&
        joinApplicationSnapshot(now) === joinApplicationSnapshot(application)
      );
    }
    if (await confirmReview(application, decision, reason, stillStands)) {
      await runReview(id, () => client.review(id, decision, reason, application));
    }
  }

  return {
    ...records,
    isPermitted,
    isAccessLost,
    operation,
    list,
    applications,
    filter,
    detail,
    reasons,
    journalError,
    unexplainedId,
    reloadJournal,
    review,
    checkReview: (id: string) => runReview(id, () => client.recover(id)),
    typeReason,
    selectFilter(next: ApplicationFilter): void {
      withdrawQuestion();
      setFilter(next);
    },
    refresh(): void {
      withdrawQuestion();
      reloadJournal();
      list.refresh();
    },
    openDetail: ({ id, createdAt }: JoinApplication) =>
      run(async (running) => {
        const application = await client.detail(id, createdAt);
        if (!running.isCurrent()) return;
        withdrawQuestion();
        setDetail(application);
      }),
    closeDetail(): void {
      withdrawQuestion();
      setDetail(null);
    },
  };
}
