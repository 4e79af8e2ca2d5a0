import type { PaidAttachmentEntry } from '../attachments/paidAttachmentJournal';
import type { ExistingPost } from './existingPost';
import type { ExistingPostDraft } from './existingPostDraft';

/** The form in one text, with the names of the files that the next save would keep or add. */
export function editedPostPreview(
  post: ExistingPost,
  { body, paidBody, price, attachmentIds }: ExistingPostDraft,
  uploads: readonly PaidAttachmentEntry[],
): string {
  const isTicked = (id: string | null) => id !== null && attachmentIds.includes(id);
  const added = uploads.filter(({ phase, attachmentId }) => phase === 'ready' && !isTicked(attachmentId));
  const privateFiles = [...post.privateAttachments.filter(({ id }) => isTicked(id)), ...added];
  return [
    body,
    ...(post.paid ? ['', `付费正文 · ¥${price}`, paidBody] : []),
    '',
    '附件（仅列名称，不下载私有文件）',
    ...post.publicAttachments.filter(({ id }) => isTicked(id)).map(({ fileName }) => `免费预览：${fileName}`),
    ...privateFiles.map(({ fileName }) => `私有：${fileName}`),
  ].join('\n');
}
