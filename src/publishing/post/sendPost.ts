import { UserInputError } from '../../core/messages/inputErrors';
import type { ApiRequest } from '../../core/request/apiClient';
import { is } from '../../core/shape';
import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import type { PublicPostUpload } from '../attachments/createAndroidPublicPostUpload';
import type { LocalPublishDraft } from '../drafts/localPublishDraft';
import type { PaidContentWrite } from '../paid/paidPostAuthorRules';
import type { AcknowledgePost, MarkSent, PostCreateGuard } from './createPostCreateGuard';
import type { PostCreateDraft } from './postCreateRecord';

export interface PostSenders {
  communityId: string;
  token: string;
  request: ApiRequest;
  assertServerPermission: (mode: 'post' | 'plaza') => Promise<unknown>;
  /** Answers nothing for a free post. */
  preparePaidPart: () => Promise<PaidContentWrite | undefined>;
  publicFiles: Pick<PublicPostUpload, 'upload' | 'assertCurrent'>;
  privateFiles: { prepareIds: () => Promise<string[]>; markSent: MarkSent; acknowledge: AcknowledgePost };
  guard: Pick<PostCreateGuard, 'begin' | 'finish'>;
}

export type PostInput = Pick<LocalPublishDraft, 'title' | 'body' | 'assets' | 'submitToPlaza'> &
  Pick<PostCreateDraft, 'status'>;

/** It's sent once. Whatever becomes of it, settling the post's record later doesn't send it again. */
async function submitToPlazaOnce({ communityId, token, request }: PostSenders, postId: string | null) {
  const body = JSON.stringify({ communityId, subjectType: 'post', subjectId: postId });
  const reply = await request('/plaza/submissions', { method: 'POST', body, retryCount: 0 }, token);
  is.record({
    subjectId: is.equal(postId),
    subjectType: is.equal('post'),
    community: is.record({ id: is.equal(communityId) }),
    status: is.oneOf(['pending_review', 'approved']),
  }).require(reply, () => new UserInputError('图文已创建，但广场投稿结果尚未确认，请先查看我的内容'));
}

/** Checks, uploads and creates, in that order. Before `begin`, a failure leaves at most some uploaded files. */
export async function sendPost(input: PostInput, senders: PostSenders): Promise<void> {
  const { title, body, assets, status, submitToPlaza } = input;
  const { assertServerPermission, publicFiles, privateFiles, guard } = senders;
  const goesToPlaza = submitToPlaza && status === 'published';

  if (body.trim() === '') throw new UserInputError('请先填写正文，再发布图文');
  publicFiles.assertCurrent();
  await assertServerPermission('post');
  publicFiles.assertCurrent();
  const paidContent = await senders.preparePaidPart();
  if (goesToPlaza) await assertServerPermission('plaza');
  const paidAttachmentIds = paidContent ? await privateFiles.prepareIds() : [];
  if (assets.length + paidAttachmentIds.length > MAX_ATTACHMENTS) {
    throw new UserInputError('每篇图文最多9个附件，包含免费预览图片和私有附件');
  }

  const attachmentIds = [...paidAttachmentIds];
  for (const asset of assets) attachmentIds.push(await publicFiles.upload(asset));
  publicFiles.assertCurrent();

  const draft = {
    title,
    body,
    attachmentIds,
    status,
    submitToPlaza,
    ...(paidContent && { paidContent }),
    ...(paidAttachmentIds.length > 0 && { paidAttachmentIds }),
  };
  const { postId } = await guard.begin(draft, privateFiles.markSent);
  publicFiles.assertCurrent();
  if (goesToPlaza) await submitToPlazaOnce(senders, postId);
  await guard.finish(privateFiles.acknowledge);
}
