/*
 * Joins, applies, leaves and reviews for one community. A joining passes `alone`, then the
 * journal's lock if there is a journal, then `joinOrKeepRecord` and `joinOnce`. The last checks
 * the terms and any existing membership, sends through `sendRecorded` and looks the result up once
 * more. `join`, `leave` and `review` share one lock, while `application` and `list` only read and
 * take none.
 */
import { nativeEntityId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { isRecord, type JsonRecord, recordOf } from '../../core/json';
import { FreeEntryIntentError, NonpaymentInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import { textOf } from '../../core/text';
import type { CommunityJoinJournal } from './communityJoinJournal';
import { createApplicationReview } from './createApplicationReview';
import {
  communityIdsIn,
  createMembershipRequests,
  type MembershipClientOptions,
} from './createMembershipRequests';
import { isJoinApplicationStatus } from './joinApplication';
import type { JoinAttempt, JoinJournalRecord, JoinReceipt } from './joinJournalRecord';

export interface JoinResult {
  /** "current…" means that nothing was sent: the member was in already, or had applied. */
  kind: 'joined' | 'current_member' | 'application' | 'current_application';
  /** The community, or the application. */
  result: JsonRecord;
}

/**
 * Joins a free community, applies to one that admits by approval, and leaves. Nothing counts as done before
 * the server shows it. With a journal, nothing is sent while the outcome of an earlier attempt is unknown.
 */
export function createCommunityMembershipClient(
  options: MembershipClientOptions,
  id: string,
  journal?: CommunityJoinJournal,
) {
  const communityId = nativeEntityId(id);
  const requests = createMembershipRequests(options, communityId);
  const { get, post, access } = requests;
  const { list, review } = createApplicationReview(requests, communityId);
  const refused = (sentence: string) => new NonpaymentInputError(sentence);

  // One lock for the whole client, so different operations shut each other out too: a leaving
  // started during a joining is refused, not queued.
  const lock = { storage: {}, space: 'membership', key: communityId };
  const alone = <T>(operation: () => Promise<T>) =>
    exclusive(lock, () => refused('正在处理原操作，请勿重复提交'), operation);

  const isHere = (value: unknown): value is JsonRecord =>
    isRecord(value) && value.communityId === communityId;
  // Turns a missing answer into null, so that callers have one value to test for "no application".
  const ownApplication = async () => (await get('/join-application')) ?? null;

  async function freeCommunity(): Promise<JsonRecord> {
    const community = await get('');
    // The fee must be the number 0. A missing one, or the text "0", does not count as free.
    if (!isRecord(community) || community.id !== communityId || community.joinFeeMinor !== 0) {
      throw refused('社群费用已变化，请刷新；不会创建支付订单');
    }
    return community;
  }

  /** A membership or an open application that makes another request needless. */
  async function standing(community: JsonRecord): Promise<JoinResult | null> {
    const ids = communityIdsIn(await access('here'));
    // Without a list, or with an entry that is no text, the membership stays open and nothing may
    // be sent. An empty list passes and means "not a member".
    if (!ids?.every((one) => typeof one === 'string')) {
      throw refused('当前成员资格尚未确认，请重新查询');
    }
    if (ids.includes(communityId)) return { kind: 'current_member', result: community };
    if (community.joinMode !== 'approval') return null;

    const application = await ownApplication();
    if (application === null) return null;
    if (!isHere(application) || !isJoinApplicationStatus(application.status)) {
      throw refused('当前申请状态尚未确认，请重新查询');
    }
    // An application that is no longer pending gives null, so a rejected member can apply again.
    return application.status === 'pending' ? { kind: 'current_application', result: application } : null;
  }

  /** Sends an attempt between the record that it begins and the receipt that ends it. */
  async function sendRecorded<Receipt extends JoinReceipt>(
    attempt: JoinAttempt,
    earlier: JoinJournalRecord | null,
    send: () => Promise<Receipt>,
  ): Promise<Receipt> {
    // Awaited before `send`, so the attempt is on record even if the answer never comes. `begin`
    // works only on an empty journal; after an ended attempt its id goes to `beginNew`. Without a
    // journal `record` is undefined and the steps below are skipped.
    const record = await (earlier
      ? journal?.beginNew(earlier.operationId, attempt)
      : journal?.begin(attempt));
    let receipt: Receipt;
    try {
      receipt = await send();
    } catch (failure) {
      // A 403 ends the attempt as rejected. A 409, a lost answer or a reply that `send` itself
      // refused leaves it unknown, as `reject` then changes nothing. The failure goes on to the
      // caller in each case.
      if (record) await journal?.reject(record, fieldsOf(failure).status);
      throw failure;
    }
    // Stands outside the `try`, so that trouble in writing the receipt is not taken for a failed
    // request and passed to `reject`.
    if (record) await journal?.acknowledge(record, receipt);
    return receipt;
  }

  async function sendJoin(agreementAccepted: boolean) {
    const reply = await post('/join', { agreementAccepted });
    const { outcome, community } = recordOf(reply);
    // Being in already is as good as joining. Another outcome, such as "checkout_required", throws
    // and leaves the attempt unknown.
    const isIn = outcome === 'joined' || outcome === 'already_member';
    if (!isIn || !isRecord(community) || community.id !== communityId) {
      throw refused('加入结果待确认，请刷新社群；不会创建支付订单');
    }
    // The community rides along for the caller's result; the journal stores only the other two
    // fields.
    return { outcome, applicationId: null, community } as const;
  }

  async function sendApplication(agreementAccepted: boolean, message: string) {
    const reply = await post('/join-applications', { agreementAccepted, message });
    const { outcome, application } = recordOf(reply);
    const isOpen = outcome === 'submitted' || outcome === 'already_pending';
    // The application must belong here and still be pending, even when the server says that it was
    // filed.
    if (!isOpen || !isHere(application) || application.status !== 'pending') {
      throw refused('申请结果待确认，请刷新原记录');
    }
    return { outcome, applicationId: textOf(application.id) } as const;
  }

  async function joinOnce(
    agreementAccepted: boolean,
    note: string,
    expectedAgreement?: string,
  ): Promise<JoinResult> {
    const earlier = (await journal?.read()) ?? null;
    // Stops before any request. As the record is still unknown, `joinOrKeepRecord` puts its own
    // sentence in place of this one.
    if (earlier?.phase === 'unknown') {
      throw new FreeEntryIntentError('本机已有原入群请求，记录已保留，不会重复提交；请查询当前状态');
    }
    const message = note.trim();
    if (message.length > 500) throw refused('申请说明不能超过500字');

    // Read afresh each time, so the fee, the agreement and the mode are those of the server and
    // not of an older page.
    const community = await freeCommunity();
    const agreement = textOf(community.joinAgreement);
    // Left out, the expected text is not compared at all; an empty one is compared like any other.
    if (expectedAgreement !== undefined && agreement !== expectedAgreement) {
      throw refused('社群加入协议已更新，请先刷新并重新阅读同意');
    }
    // A blank agreement needs no consent, so `false` is fine there.
    if (agreement.trim() && !agreementAccepted) throw refused('请先阅读并同意社群加入协议');

    // Looked up only when the journal holds an ended attempt. A first joining goes straight on,
    // and the server's "already_member" or "already_pending" covers whoever is in or has applied.
    const current = earlier && (await standing(community));
    if (current) return current;

    if (community.joinMode === 'approval') {
      const attempt = { kind: 'application', agreementAccepted, agreement, message } as const;
      const send = () => sendApplication(agreementAccepted, message);
      const { applicationId } = await sendRecorded(attempt, earlier, send);
      const application = await ownApplication();
      // The application found must be the very one the receipt named; an older one, or one decided
      // since, does not confirm this request.
      if (!isHere(application) || application.id !== applicationId || application.status !== 'pending') {
        throw refused('申请结果还没确认，请刷新原记录查看');
      }
      return { kind: 'application', result: application };
    }
    // The note is left out even if one was typed, because the journal accepts no joining with a
    // message.
    const attempt = { kind: 'join', agreementAccepted, agreement, message: '' } as const;
    const joined = await sendRecorded(attempt, earlier, () => sendJoin(agreementAccepted));
    // The attempt is already acknowledged here, so this failure does not block a later try, which
    // then looks at the membership first.
    if (!communityIdsIn(await access('here'))?.includes(communityId)) {
      throw refused('成员身份还没确认，请刷新社群查看');
    }
    return { kind: 'joined', result: joined.community };
  }

  async function joinOrKeepRecord(...input: Parameters<typeof joinOnce>): Promise<JoinResult> {
    try {
      return await joinOnce(...input);
    } catch (failure) {
      // The journal is read again because `joinOnce` may have changed it. After a 403 the phase is
      // "rejected" and the member sees that refusal; after a 409 it is "unknown" and the sentence
      // about the kept record takes over. Without a journal the failure passes as it is.
      if ((await journal?.read())?.phase !== 'unknown') throw failure;
      throw new FreeEntryIntentError('原入群请求记录已保留，请查询当前状态；不会重复提交');
    }
  }

  return {
    /** The member's own application, as the server has it. */
    async application(): Promise<JsonRecord | null> {
      const application = await ownApplication();
      if (application !== null && !isHere(application)) throw refused('申请与当前社群不匹配');
      return application;
    },

    /** `expectedAgreement` is what the member has read; the server's must be the same. */
    join(agreementAccepted: boolean, note: string, expectedAgreement?: string): Promise<JoinResult> {
      const join = () => joinOrKeepRecord(agreementAccepted, note, expectedAgreement);
      // The outer lock covers this client, the inner one the record, which another client may be
      // using at the same time.
      return alone(() => (journal ? journal.exclusive(join) : join()));
    },

    leave: (typedReason: string): Promise<void> =>
      alone(async () => {
        const reason = typedReason.trim();
        if (reason.length > 500) throw refused('退出说明不能超过500字');
        const reply = await post('/leave', { reason });
        // Both flags must be exactly right: a missing `automaticRefund` leaves the result as open
        // as a true one.
        if (!isHere(reply) || reply.left !== true || reply.automaticRefund !== false) {
          throw refused('退出结果待确认，请刷新社群');
        }
        const ids = communityIdsIn(await access('anywhere'));
        // A missing list proves nothing, so the leaving counts only when a list is there and lacks
        // this community.
        if (!ids || ids.includes(communityId)) throw refused('退出后成员状态尚未更新，请刷新确认');
      }),

    list,
    // `review` sends a decision and therefore takes the shared lock, unlike `list` above.
    review: (...input: Parameters<typeof review>) => alone(() => review(...input)),
  };
}
