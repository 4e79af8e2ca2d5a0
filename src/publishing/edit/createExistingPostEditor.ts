import { paidPostUuid } from '../../core/ids';
import { announce } from '../../core/journal/announce';
import { oneAtATime } from '../../core/journal/exclusive';
import { isRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { type ClientContext, createScopedPaidPostRequest } from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import { attachmentsOf, type ExistingPost, incompletePost } from './existingPost';
import { type ExistingPostDraft, existingPostDraft, normalisedDraft, revisionOf } from './existingPostDraft';
import { type ExistingPostContext, loadExistingPostContext } from './loadExistingPostContext';
import { planPostSave } from './planPostSave';
import {
  hasTakenEffect,
  openPostEditJournal,
  postEditKey,
  type PostEditOwner,
  type PostEditRecord,
} from './postEditJournal';

export interface ExistingPostEditorOptions extends ClientContext, PostEditOwner {
  storage: TextStorage;
  /** Hears of the private files that a save takes along, before it leaves. */
  onSending?: (addedIds: string[]) => Promise<void>;
  /** Hears of the private files that the post now carries, before the record goes. */
  onConfirmed?: (post: unknown, addedIds: string[]) => Promise<void>;
}

export interface ExistingPostEditState extends ExistingPostContext {
  /** While a write is pending, this is its input and not what the post holds. */
  draft: ExistingPostDraft;
  stage: 'ready' | 'pending' | 'recovered';
  action?: PostEditRecord['action'];
}

export const readyState = (context: ExistingPostContext): ExistingPostEditState => ({
  ...context,
  draft: existingPostDraft(context.post),
  stage: 'ready',
});

const pendingState = (
  context: ExistingPostContext,
  { draft, action }: PostEditRecord,
): ExistingPostEditState => ({
  ...context,
  draft,
  stage: 'pending',
  action,
});

/** Saves and publishes a post that exists. Each write is sent once, and settled only by reading the post again. */
export function createExistingPostEditor(options: ExistingPostEditorOptions) {
  const { token, storage, isCurrent, onSending, onConfirmed } = options;
  const owner = {
    accountId: paidPostUuid(options.accountId),
    communityId: paidPostUuid(options.communityId),
    postId: paidPostUuid(options.postId),
  };
  const { accountId, communityId, postId } = owner;
  const request = createScopedPaidPostRequest(options);
  const journal = openPostEditJournal(storage, owner, check);

  function check(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请回到原账号查看保存结果');
  }

  async function settle(
    context: ExistingPostContext,
    record: PostEditRecord,
  ): Promise<ExistingPostEditState> {
    if (!hasTakenEffect(record, context.post)) return pendingState(context, record);
    if (record.addedIds.length > 0 && !onConfirmed) throw new NonpaymentInputError('请先确认原附件保存结果');
    await onConfirmed?.(context.post.raw, record.addedIds);
    await journal.remove();
    return { ...readyState(context), stage: 'recovered', action: record.action };
  }

  /** Reads post and record afresh. An earlier write is settled in place of anything new. */
  async function unlessRecorded(next: (context: ExistingPostContext) => Promise<ExistingPostEditState>) {
    check();
    const context = await loadExistingPostContext(options);
    if (context.accountId !== accountId || context.post.communityId !== communityId) {
      throw new NonpaymentInputError('账号或社群已变化，请重新打开内容');
    }
    const record = await journal.read();
    return record ? settle(context, record) : next(context);
  }

  const read = () => unlessRecorded(async (context) => readyState(context));

  async function write(
    context: ExistingPostContext,
    record: PostEditRecord,
    path: string,
    how: ApiRequestOptions,
  ) {
    await announce(storage, postEditKey(owner), async () => {
      await journal.write(record);
      await onSending?.(record.addedIds);
      check();
    });
    try {
      const reply = await request(path, { ...how, retryCount: 0 }, token);
      if (!isRecord(reply)) throw incompletePost();
      const isExpected =
        reply.id === postId && reply.communityId === communityId && reply.status === record.expectedStatus;
      return isExpected ? await read() : pendingState(context, record);
    } catch {
      return read().catch(() => {
        check();
        return pendingState(context, record);
      });
    }
  }

  const alone = oneAtATime(
    { storage, space: 'post edit', key: postEditKey(owner) },
    check,
    refusal('正在处理原保存记录，请勿重复操作'),
  );

  async function save(
    context: ExistingPostContext,
    shown: ExistingPost,
    input: ExistingPostDraft,
    added: readonly string[],
  ) {
    const { post } = context;
    if (revisionOf(shown) !== revisionOf(post))
      throw new NonpaymentInputError('内容已被更新，请重新加载后再保存；当前输入仍保留');
    const { draft, addedIds, changes } = planPostSave(context, input, added);
    const paid = post.paid !== null;
    return write(
      context,
      { version: 1, ...owner, action: 'save', paid, draft, addedIds, expectedStatus: post.status },
      `/posts/${postId}`,
      { method: 'PATCH', body: JSON.stringify(changes) },
    );
  }

  async function publish(context: ExistingPostContext, shown: ExistingPost) {
    const { post, canPublish } = context;
    if (revisionOf(shown) !== revisionOf(post))
      throw new NonpaymentInputError('内容已被更新，请先重新加载再发布');
    if (!canPublish || attachmentsOf(post).some(({ status }) => status !== 'ready')) {
      throw new NonpaymentInputError('当前内容或附件尚未满足发布条件，请确认后再试');
    }
    const paid = post.paid !== null;
    // A draft that breaks the rules would make a record that can never be read again.
    const draft = normalisedDraft(existingPostDraft(post), paid);
    return write(
      context,
      { version: 1, ...owner, action: 'publish', paid, draft, expectedStatus: 'published', addedIds: [] },
      `/posts/${postId}/publish`,
      { method: 'POST' },
    );
  }

  return {
    load: () => alone(read),
    /** `added` are the private files of this phone that the input links for the first time. */
    save: (shown: ExistingPost, input: ExistingPostDraft, added: readonly string[] = []) =>
      alone(() => unlessRecorded((context) => save(context, shown, input, added))),
    publish: (shown: ExistingPost) => alone(() => unlessRecorded((context) => publish(context, shown))),
  };
}
