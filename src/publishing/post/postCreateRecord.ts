import { areDistinct } from '../../core/areDistinct';
import { isStorageId, isUuidText } from '../../core/ids';
import { recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { publishStorageIdentity } from '../../core/session/publishStorage';
import { type Checked, is } from '../../core/shape';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { type PaidContentWrite, readPaidPostAuthorWrite } from '../paid/paidPostAuthorRules';

export const POST_CREATE_PREFIX = 'post-create';

const attachmentIds = is.list(isUuidText, 0, MAX_ATTACHMENTS).where(areDistinct);

const freePart = is.record({
  title: is.text(0, 200),
  body: is.filled(50_000),
  attachmentIds,
  status: is.oneOf(['draft', 'published']),
  submitToPlaza: is.boolean,
});

/** A post as it's sent, with what the form needs to be filled from it again. */
export interface PostCreateDraft extends Checked<typeof freePart> {
  paidContent?: PaidContentWrite;
  /** Those of `attachmentIds` that are private. */
  paidAttachmentIds?: string[];
}

export function readPostCreateDraft(value: unknown): PostCreateDraft {
  const free = freePart.require(value, () => new UserInputError('草稿信息暂不完整，请检查标题、正文和图片'));
  const { paidContent, paidAttachmentIds } = recordOf(value);
  const privateIds = is
    .optional(
      attachmentIds.where(
        (ids) => paidContent !== undefined && ids.every((id) => free.attachmentIds.includes(id)),
      ),
    )
    .require(paidAttachmentIds, () => new UserInputError('私有附件记录不完整，请先确认原附件'));
  return {
    ...free,
    title: free.title.trim(),
    body: free.body.trim(),
    ...(paidContent !== undefined && { paidContent: readPaidPostAuthorWrite(paidContent) }),
    ...(privateIds && { paidAttachmentIds: privateIds }),
  };
}

export const postCreateRecordOf = (apiOrigin: string, accountId: string, communityId: string) =>
  is.record({
    version: is.equal(2),
    apiOrigin: is.equal(apiOrigin),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    draft: is.readBy(readPostCreateDraft),
    /** Null until the server has answered. */
    postId: is.nullable(isUuidText),
  });

export type PostCreateRecord = Checked<typeof postCreateRecordOf>;

export function pendingPostStorageKey(accountId: string, communityId: string, apiUrl: string): string {
  if (!isStorageId(accountId) || !isStorageId(communityId)) {
    throw new UserInputError('账号或社群信息已变化，请重新进入');
  }
  return publishStorageIdentity({ prefix: POST_CREATE_PREFIX, apiUrl, accountId, communityId }).key;
}
