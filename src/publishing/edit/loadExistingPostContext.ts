import { paidPostUuid } from '../../core/ids';
import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, createScopedPaidPostRequest, uncached } from '../../core/request/scopedRequest';
import { accessContextPath } from '../../core/session/memberAccess';
import { grantedAccess, type Right } from '../../core/session/requireRight';
import { grantedPaidCapabilities, paidCapabilitiesPath } from '../paid/paidCapabilities';
import { type ExistingPost, readExistingPost } from './existingPost';

export interface ExistingPostOptions extends ClientContext {
  postId: string;
  signal?: AbortSignal;
}

/** A post, and what the signed-in account may do with it. */
export interface ExistingPostContext {
  post: ExistingPost;
  accountId: string;
  canEditPaid: boolean;
  canUploadPrivate: boolean;
  canPublish: boolean;
}

/** What readers may already have paid for stays as it is. */
export const isTitleOnly = ({ post, canEditPaid }: ExistingPostContext): boolean =>
  post.paid !== null && !canEditPaid;

export async function loadExistingPostContext(options: ExistingPostOptions): Promise<ExistingPostContext> {
  const { postId, token, signal } = options;
  const request = createScopedPaidPostRequest(options);
  const read = (path: string) => request(path, { ...uncached, retryCount: 0, signal }, token);

  const post = readExistingPost(await read(`/posts/${paidPostUuid(postId)}`));
  if (post.id !== postId) throw new NonpaymentInputError('内容编号不一致，请返回我的内容');
  const { communityId, paid } = post;

  const context = await read(accessContextPath(communityId));
  const accountId = paidPostUuid(recordOf(context).userId);
  const isAuthor = accountId === post.authorId;
  const mayEdit: Right = ({ isHere, isActive, contextVersion, capabilities }) =>
    isHere && isActive && contextVersion !== null && (isAuthor || capabilities.includes('content.manage'));
  const access = grantedAccess(context, { accountId, communityId }, mayEdit);
  if (!access) throw new NonpaymentInputError('未获得编辑授权，请联系管理员或社群主');

  const open = grantedPaidCapabilities(paid && (await read(paidCapabilitiesPath(communityId))));
  if (paid?.body === null) throw new NonpaymentInputError('当前无法读取付费正文，请重新确认编辑权限');

  const isDraft = post.status === 'draft';
  const maySell = open.publishingEnabled && access.capabilities.includes('content.manage');
  const canEditPaid = isDraft && post.publishedAt === null && maySell;
  return {
    post,
    accountId,
    canEditPaid,
    canUploadPrivate: canEditPaid && open.privateAttachmentsEnabled && isAuthor,
    canPublish: isDraft && access.capabilities.includes('content.publish') && (!paid || maySell),
  };
}
