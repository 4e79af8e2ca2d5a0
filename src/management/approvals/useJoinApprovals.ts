/*
 * Loads the join applications of one community and sends the reviewer's decisions. `review` checks
 * the reason, `send` reads the access afresh and posts, and the result goes into `outcome` and the
 * list. Requests for a decision share an abort signal that ends with the current session, account,
 * community and access, so a late reply can't report into another scope.
 */
import { useEffect, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useScoped } from '../../core/currentness/useScoped';
import { userFacingError } from '../../core/messages/userFacing';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import type { AccessContext } from '../../navigation/access';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { canRenderManagementScreen } from '../managementAccess';
import type { ReviewerProps } from '../reviewerProps';
import {
  hasEnoughReason,
  joinApplicationsPath,
  type JoinDecision,
  type ListedApplication,
  readApplicationList,
} from './joinApplication';

const DONE = { approved: '申请已通过，请查看最新成员列表', rejected: '申请已拒绝' };

export function useJoinApprovals(props: ReviewerProps, status: 'pending' | 'all', search: string) {
  const { token, accountId, communityId, access, onRefreshAccess } = props;
  const mayReview = (context: AccessContext | null) =>
    canRenderManagementScreen(context, accountId, { screen: 'joinApprovals', entityId: communityId });
  const allowed = mayReview(access);
  const scope = [token, accountId, communityId, access?.contextVersion, allowed];
  const stay = useScoped(scope, () => new AbortController());
  // When the scope yields a new controller, or the screen goes away, the cleanup aborts the
  // previous one.
  useEffect(() => () => stay.abort(), [stay]);
  const [outcome, setOutcome] = useState({ message: '', failed: false });
  const [reasons, setReasons] = useState<ReadonlyMap<string, string>>(new Map());
  // The map is copied because React compares state by identity and would ignore a change made in
  // place.
  const typeReason = (id: string, reason: string) => setReasons((typed) => new Map(typed).set(id, reason));
  const hasReason = [...reasons.values()].some(isFilledText);
  useAndroidPendingChanges('joinApprovals', hasReason, () => setReasons(new Map()));
  const base = joinApplicationsPath(communityId);

  // The filter and the search text are part of the key along with the scope, so a page loaded for
  // one search isn't taken for another's.
  const list = usePagedList<ListedApplication>({
    scopeKey: JSON.stringify([...scope, status, search]),
    identify: ({ id }) => id,
    paused: !allowed,
    replaceOnRefresh: 'atReply',
    async loadPage(page, pageSize, signal) {
      const path = withPageParams(
        `${base}/page?status=${status}&q=${encodeURIComponent(search)}`,
        page,
        pageSize,
      );
      return readApplicationList(await apiRequest(path, { signal }, token), communityId);
    },
  });

  // The access on screen may be outdated, so it's read again just before the POST. Retries are off
  // because a lost reply doesn't tell whether the decision was applied. The reply must name the
  // same application, community and decision, or the result counts as unconfirmed.
  async function send(id: string, decision: JoinDecision, reason: string): Promise<void> {
    const { signal } = stay;
    const fresh = await onRefreshAccess(communityId);
    if (signal.aborted) return;
    if (!mayReview(fresh)) throw new Error('入群审批权限已撤销，未执行操作');
    const options = { method: 'POST', body: JSON.stringify({ decision, reason }), retryCount: 0, signal };
    const reply = await apiRequest(`${base}/${encodeURIComponent(id)}/review`, options, token);
    is.record({ id: is.equal(id), communityId: is.equal(communityId), status: is.equal(decision) }).require(
      reply,
      () => new Error('审批结果未确认，请刷新申请列表'),
    );
  }

  // A reason that is too short returns before any request and leaves the list alone. Later
  // failures become a warning, followed by a refresh, since the server may have applied the
  // decision anyway.
  async function review(id: string, decision: JoinDecision, typedReason: string): Promise<void> {
    const warn = (message: string) => setOutcome({ message, failed: true });
    if (!hasEnoughReason(decision, typedReason)) return warn('拒绝申请时请填写至少 2 个字的原因');
    const reviewReason = typedReason.trim();
    try {
      await send(id, decision, reviewReason);
      typeReason(id, '');
      if (stay.signal.aborted) return;
      setOutcome({ message: DONE[decision], failed: false });
      // The decided application is changed in place first, so its card shows the result before the
      // refresh has answered, even under the pending filter.
      list.updateItems((all) =>
        all.map((one) => (one.id === id ? { ...one, status: decision, reviewReason } : one)),
      );
    } catch (failure) {
      if (stay.signal.aborted) return;
      warn(userFacingError(failure, '审批结果未知，请刷新后再操作', { operation: 'write' }));
    }
    list.refresh();
  }

  return { allowed, list, outcome, reasons, typeReason, review };
}
