import { isUuidText } from '../../core/ids';
import { announce } from '../../core/journal/announce';
import { oneAtATime } from '../../core/journal/exclusive';
import { UserInputError } from '../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import { publishStorageScope } from '../../core/session/publishStorage';
import type { TextStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import { scopedRecord } from '../scopedRecord';
import {
  POST_CREATE_PREFIX,
  type PostCreateDraft,
  type PostCreateRecord,
  postCreateRecordOf,
  readPostCreateDraft,
} from './postCreateRecord';
import { requireCreatedPost } from './requireCreatedPost';

export interface PostCreateGuardOptions extends Omit<ClientContext, 'onSessionExpired'> {
  apiUrl: string;
  accountId: string;
  communityId: string;
  storage: TextStorage;
}

/** Notes that these private files leave with a post. While that fails, the post stays. */
export type MarkSent = (attachmentIds: readonly string[]) => Promise<void>;

/** Settles the records of the private files, once the post that carries them has been read back. */
export type AcknowledgePost = (post: unknown, draft: PostCreateDraft) => Promise<void>;

export const postCreatePendingMessage = '发布结果尚未确认，草稿已保留。请先查看我的内容，暂不要再次发布。';

const unconfirmed = () => new UserInputError(postCreatePendingMessage);
const damaged = () => new UserInputError('本机发布记录暂时无法读取，请先查看我的内容，不要重复发布');
const busy = () => new UserInputError('正在处理发布记录，请勿重复操作');

export type PostCreateGuard = ReturnType<typeof createPostCreateGuard>;

/** A post has no idempotency key: only this record, kept until the post is read back, prevents a second one. */
export function createPostCreateGuard(options: PostCreateGuardOptions) {
  const { accountId, communityId, token, storage, request } = options;
  const scope = publishStorageScope({ ...options, prefix: POST_CREATE_PREFIX });
  const { key, origin: apiOrigin } = scope;
  const isCurrent = () => token !== '' && options.isCurrent();
  function check(): void {
    if (!isCurrent()) throw new UserInputError('账号或社群已变化，请返回原账号查看发布记录');
  }
  const shape = postCreateRecordOf(apiOrigin, accountId, communityId);
  const record = scopedRecord(scope, { shape, damaged, check });
  const ask = scopedRequest({ request, token, check, failureFirst: true }, { retryCount: 0 });

  const alone = oneAtATime({ storage, space: 'post creation', key }, check, busy);

  async function create(announced: PostCreateRecord): Promise<PostCreateRecord> {
    const { title, body, attachmentIds, status, paidContent } = announced.draft;
    const sent = JSON.stringify({ title, body, attachmentIds, status, paidContent });
    const path = `/communities/${communityId}/posts`;
    const reply = await request(path, { method: 'POST', body: sent, retryCount: 0 }, token);
    const { id } = is
      .record({ id: isUuidText, communityId: is.equal(communityId) })
      .require(reply, unconfirmed);
    const created = { ...announced, postId: id };
    // The id is kept even for a caller who is gone: nothing else could ever settle the record.
    await storage.write(key, JSON.stringify(created));
    check();
    return created;
  }

  return {
    restore: record.read,

    begin: (given: PostCreateDraft, markSent?: MarkSent): Promise<PostCreateRecord> =>
      alone(async () => {
        const draft = readPostCreateDraft(given);
        if (await record.read()) throw unconfirmed();
        const announced = await announce(storage, key, async () => {
          const owner = { apiOrigin, accountId, communityId };
          const written = await record.write({ version: 2, ...owner, draft, postId: null });
          await markSent?.(draft.paidAttachmentIds ?? []);
          return written;
        });
        return create(announced).catch(() => Promise.reject(unconfirmed()));
      }),

    /** Answers the post as it was read back. */
    finish: (acknowledge?: AcknowledgePost): Promise<unknown> =>
      alone(async () => {
        const pending = await record.read();
        if (!pending?.postId) throw unconfirmed();
        const post = await ask(`/posts/${pending.postId}`);
        requireCreatedPost(post, pending);
        if (pending.draft.paidAttachmentIds?.length && !acknowledge) {
          throw new UserInputError('请先核对私有附件上传记录，再确认发布结果');
        }
        await acknowledge?.(post, pending.draft);
        await record.remove();
        return post;
      }),
  };
}
