/*
 * Changes posts and publishes drafts. Both routes get the post from editedPost, which looks among
 * the published and the unpublished and checks the right to edit; paid content and publishing need
 * a further capability in the community. Publishing moves the post from world.unpublishedPosts to
 * world.posts.all.
 */
import { isFilledText } from '../../src/core/text';
import { found } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Post, postView } from '../world/posts';
import { paidPartOf, setPostFiles } from '../world/postUploads';
import { mayEditPost, unpublishedPostFor } from '../world/unpublishedPosts';
import { managedCommunity } from './communities';

function editedPost(world: World, id: string, account: Account): Post {
  const post = found(
    world.posts.byId(id) ?? unpublishedPostFor(world, id, account),
    'POST_NOT_FOUND',
    '内容不存在',
  );
  if (!mayEditPost(world, post, account)) throw refuse(403, 'PERMISSION_DENIED', '没有编辑权限');
  return post;
}

/** Authors and content managers change posts. The texts are kept exactly as they come. */
export const postEditingRoutes = routes({
  'PATCH /posts/{id}': ({ account, params, body: changes }, world) => {
    const post = editedPost(world, params.id, account);
    // A field that is left out keeps its present value. An explicit null is not replaced by the
    // default, so a null title is refused below.
    const { title = post.title, body = post.body, attachmentIds, paidContent } = changes;
    if (typeof title !== 'string' || title.length > 200 || !isFilledText(body) || body.length > 50_000) {
      throw refuse(400, 'VALIDATION_ERROR', '标题或正文无效');
    }
    // Sending paidContent at all, even null, asks for content.manage and a draft. What was sold
    // must not change after publication.
    if (paidContent !== undefined) {
      managedCommunity(world, post.communityId, account, 'content.manage');
      if (post.status !== 'draft') throw refuse(409, 'PAID_POST_PUBLISHED', '已发布的付费内容不可修改');
    }
    const paid = paidPartOf(paidContent, post.paid) ?? post.paid;
    // The changes go to a copy first. If setPostFiles throws, the stored post still has its old
    // title, text and paid part.
    const edited = { ...post, title, body, paid, updatedAt: world.timestamp() };
    if (attachmentIds !== undefined) setPostFiles(world, edited, attachmentIds, account);
    // Assigning into the stored object, instead of replacing it, keeps it in its list and valid
    // for whoever holds it.
    return postView(world, Object.assign(post, edited), account);
  },

  'POST /posts/{id}/publish': ({ account, params }, world) => {
    const post = editedPost(world, params.id, account);
    managedCommunity(world, post.communityId, account, 'content.publish');
    if (post.status !== 'draft') throw refuse(409, 'POST_NOT_DRAFT', '只有草稿可以发布');
    const now = world.timestamp();
    // A published post has no status. Its creation time becomes the moment of publishing, so it
    // sorts as new and not by the age of the draft.
    const published = { ...post, status: undefined, createdAt: now, updatedAt: now };
    // Relies on the draft standing in this list: for an index of -1, splice would remove the last
    // entry instead.
    world.unpublishedPosts.splice(
      world.unpublishedPosts.findIndex(({ id }) => id === post.id),
      1,
    );
    world.posts.all.push(published);
    return postView(world, published, account);
  },
});
