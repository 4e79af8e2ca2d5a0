import { UserInputError } from '../../core/messages/inputErrors';
import { is } from '../../core/shape';
import { readPaidAttachments } from '../../social/paid/paidAttachments';
import { matchesPaidPostAuthorReadback } from '../paid/paidPostAuthorRules';
import type { PostCreateRecord } from './postCreateRecord';

const areExactly = (files: readonly { id: string }[], ids: readonly string[]) =>
  files.length === ids.length && ids.every((id) => files.some((file) => file.id === id));

function hasPrivateFiles(post: unknown, ids: readonly string[]): boolean {
  try {
    const paid = readPaidAttachments(post);
    if (!paid?.unlocked) return false;
    return areExactly(paid.attachments, ids) && paid.attachments.every(({ status }) => status === 'ready');
  } catch {
    return false;
  }
}

/** Refuses a post that isn't, word for word and file for file, the one of the record. */
export function requireCreatedPost(post: unknown, record: PostCreateRecord): void {
  const { title, body, status, attachmentIds, paidContent, paidAttachmentIds = [] } = record.draft;
  const publicIds = attachmentIds.filter((id) => !paidAttachmentIds.includes(id));
  is.record({
    id: is.equal(record.postId),
    communityId: is.equal(record.communityId),
    author: is.record({ id: is.equal(record.accountId) }),
    title: is.equal(title),
    body: is.equal(body),
    status: is.equal(status),
    paidContent: is.readBy((paid) => matchesPaidPostAuthorReadback(paid, paidContent)).where(Boolean),
    attachments: is.list(is.record({ id: is.string })).where((files) => areExactly(files, publicIds)),
  })
    .where(() => paidAttachmentIds.length === 0 || hasPrivateFiles(post, paidAttachmentIds))
    .require(post, () => new UserInputError('原内容尚未核对一致，请先查看我的内容，不要重复发布'));
}
