/*
 * Takes a reviewer's decision on a join application from the first checks to the request, and
 * keeps a local journal of it. A review first settles an earlier unconfirmed one, then checks the
 * right, reads the application, stages the intent in the journal and sends it. A clear reply moves
 * the intent to the history; an unclear one leaves it staged for `recover`, which looks the
 * application up without posting again. `review` and `recover` share one lock, since both write to
 * the journal.
 */
import { nativeEntityId } from '../../core/ids';
import { oneAtATime } from '../../core/journal/exclusive';
import { UserInputError } from '../../core/messages/inputErrors';
import { isAccessRefusal } from '../../core/request/apiError';
import { type ClientContext, ONCE_AND_FRESH, scopedRequest } from '../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../core/session/requireRight';
import type { TextStorage } from '../../core/session/sessionStorage';
import {
  type JoinApplication,
  joinApplicationSnapshot,
  readJoinApplication,
} from '../membership/joinApplication';
import { type ApplicationFilter, createApplicationReads } from './createApplicationReads';
import { JoinReviewAccessError, refusedAs } from './joinReviewAccessError';
import { createJoinReviewJournal, joinReviewLegacyKey } from './joinReviewJournal';
import { isReasonFor, type JoinDecision, joinDecision, type JoinReviewIntent } from './joinReviewRecords';

export interface JoinReviewClientOptions extends ClientContext {
  accountId: string;
  communityId: string;
  apiUrl: string;
  /** Whether the server can be asked for one application. Without that, its list is scanned. */
  exactReadEnabled: boolean;
  storage: TextStorage;
}

export interface JoinReviewOutcome {
  /** Only "confirmed" proves that this phone's request decided. A lookup gives "observed" or "changed". */
  state: 'confirmed' | 'observed' | 'changed' | 'pending';
  id: string;
  /**
   * Missing from a "pending" outcome unless `outcomeSeenIn` built it.
   */
  current?: JoinApplication;
}

export type JoinReviewClient = ReturnType<typeof createJoinReviewClient>;

export const joinReviewStorageKey = joinReviewLegacyKey;

export const NOT_A_REVIEWER = '未获得授权，请联系管理员或社群主';

/**
 * If "approved" was wanted, an approved application gives "observed" and a rejected one "changed".
 * Neither says who decided.
 */
function outcomeSeenIn(current: JoinApplication, decision: JoinDecision): JoinReviewOutcome {
  const { id, status } = current;
  if (status === 'pending') return { state: 'pending', id, current };
  return { state: status === decision ? 'observed' : 'changed', id, current };
}

/** Reads a community's applications, and sends each decision at most once. */
export function createJoinReviewClient(options: JoinReviewClientOptions) {
  const { accountId, token, apiUrl, storage, isCurrent } = options;
  const communityId = nativeEntityId(options.communityId);

  // Shared by the requests, the journal and the lock, so work begun for one account stops once
  // `isCurrent` turns false.
  function check(signal?: AbortSignal): void {
    if (!accountId || !token || !isCurrent()) throw new UserInputError('账号或社群已变化，请重新进入');
    if (signal?.aborted) throw new UserInputError('读取已取消');
  }
  const send = scopedRequest({ ...options, check }, ONCE_AND_FRESH);
  const parse = (value: unknown) => readJoinApplication(value, communityId);
  const journal = createJoinReviewJournal({ accountId, communityId, apiUrl, storage, current: check, parse });
  const { readPage, lookUp } = createApplicationReads(send, communityId, options.exactReadEnabled);

  async function requireReviewer(): Promise<void> {
    const refusal = () => new JoinReviewAccessError(NOT_A_REVIEWER);
    await requireRight(send, { accountId, communityId }, holdsActively('members.manage'), refusal).catch(
      refusedAs('查看权限已变化，请重新进入社群；原记录已保留'),
    );
  }

  const busy = () => new UserInputError('正在核对审核结果，请勿重复点击');
  // The lock goes by the journal's key, so two clients for the same account, community and server
  // exclude each other. A second call is refused, not queued.
  const alone = oneAtATime({ space: 'join review', key: journal.key }, check, busy);

  /** What became of this phone's unconfirmed review of the application; null when it has none. */
  async function settleEarlier(id: string): Promise<JoinReviewOutcome | null> {
    const earlier = (await journal.pending()).find((review) => review.id === id);
    if (!earlier) return null;
    // An older record has no time to compare, so the server isn't asked and the application stays
    // held back.
    if ('legacy' in earlier) return { state: 'pending', id };
    await requireReviewer();
    const current = await lookUp(id, earlier.createdAt);
    // Not found and still pending both prove nothing, so the intent stays staged. A later call can
    // look again.
    if (!current || current.status === 'pending') return { state: 'pending', id };
    await journal.finish(earlier, current, 'lookup');
    return outcomeSeenIn(current, earlier.decision);
  }

  async function submit(intent: JoinReviewIntent): Promise<JoinReviewOutcome> {
    const { id, decision, reason } = intent;
    const path = `/communities/${communityId}/join-applications/${id}/review`;
    try {
      const current = parse(await send(path, { method: 'POST', body: JSON.stringify({ decision, reason }) }));
      // A valid reply with another status doesn't prove this decision, so the journal is left for
      // a lookup to settle.
      if (current.status !== decision) return { state: 'pending', id };
      // The journal refuses a reply about another application.
      await journal.finish(intent, current, 'response');
      return { state: 'confirmed', id, current };
    } catch (failure) {
      // A caller who is gone gets an error here, not a "pending" outcome. Otherwise a lost reply,
      // an unreadable one and a failed `finish` all end as "pending", because the server may have
      // decided already.
      check();
      if (!isAccessRefusal(failure)) return { state: 'pending', id };
      throw new JoinReviewAccessError('审核权限已变化，请重新进入社群；原记录已保留');
    }
  }

  // The order matters: input checks, the earlier review, the right, the fresh application, the
  // journal, and the request last.
  async function review(id: string, decision: JoinDecision, reason: string, shown?: JoinApplication) {
    nativeEntityId(id);
    if (!joinDecision.read(decision) || !isReasonFor(decision, reason)) {
      throw new UserInputError('拒绝申请请填写至少两个字的原因，说明最多500字');
    }
    // Taken before the first wait, so the later comparison uses what the reviewer was shown when
    // the call began.
    const snapshot = shown && joinApplicationSnapshot(shown);
    // An earlier unconfirmed review answers this call, even if the new decision differs. Going on
    // could send a second decision for the same application.
    const earlier = await settleEarlier(id);
    if (earlier) return earlier;

    await requireReviewer();
    const original = await lookUp(id, shown?.createdAt);
    if (!original) throw new UserInputError('暂未找到这条原申请，请刷新后核对');
    // The history counts even when the server shows the application as pending again; the outcome
    // is then "pending" and nothing is sent.
    const wasReviewedHere = (await journal.read()).history.some(({ current }) => current.id === id);
    if (wasReviewedHere || original.status !== 'pending') return outcomeSeenIn(original, decision);
    if (snapshot && snapshot !== joinApplicationSnapshot(original)) {
      throw new UserInputError('申请内容已变化，请重新打开并确认');
    }

    const { createdAt, applicantNickname } = original;
    const intent = { id, createdAt, applicantNickname, decision, reason: reason.trim(), original };
    // Staging must come before the request. If the reply is lost or the app closes, the record
    // still shows that a decision may have gone out.
    await journal.stage(intent);
    // The right is asked for again just before sending. A refusal here leaves the staged intent in
    // the journal.
    await requireReviewer();
    return submit(intent);
  }

  return {
    async list(filter: ApplicationFilter, page: number, pageSize: number, signal?: AbortSignal) {
      await requireReviewer();
      return readPage(filter, page, pageSize, signal);
    },
    async pending() {
      await requireReviewer();
      return journal.pending();
    },
    async history() {
      await requireReviewer();
      return (await journal.read()).history;
    },
    // Without `createdAt` the id alone decides; with it, an application of another time counts as
    // not found.
    async detail(id: string, createdAt?: string): Promise<JoinApplication> {
      await requireReviewer();
      const application = await lookUp(id, createdAt);
      if (!application) throw new UserInputError('未查到对应的原申请，请刷新列表；原审核记录已保留');
      return application;
    },
    review: (...input: Parameters<typeof review>) => alone(() => review(...input)),
    recover: (id: string) =>
      alone(async () => {
        // Null means nothing is staged for this id, for example because an earlier `recover` has
        // already moved it to the history.
        const outcome = await settleEarlier(nativeEntityId(id));
        if (!outcome) throw new UserInputError('这条审核没有待确认记录，请查看原申请历史');
        return outcome;
      }),
  };
}
