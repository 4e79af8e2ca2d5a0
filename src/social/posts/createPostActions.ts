/*
 * Reports a post, blocks its author or changes its featured mark, each after a yes in a dialog.
 * The work then goes through `page.run`, which refuses a second action while one is running, turns
 * a failure into the page's info line and answers undefined in both cases. That's why `report` and
 * `blockAuthor` compare the result with true.
 */
import { isConfirmed } from '../../core/isConfirmed';
import type { ApiRequest } from '../../core/request/apiClient';
import { blockedAuthors } from '../blockedAuthors';
import { confirmAndroidUserBlock } from './confirmAndroidUserBlock';
import type { PostPage } from './createPostPage';
import type { PostDetail } from './postDetail';

export interface PostActionPorts {
  /**
   * Has to show the post named by `postId`: reports and the featured mark are sent with that id,
   * while the author is taken from the page.
   */
  page: PostPage;
  token: string;
  postId: string;
  request: ApiRequest;
  /** Whether the member may manage this post at this moment. */
  canManage: (post: PostDetail) => boolean;
}

export type PostActions = ReturnType<typeof createPostActions>;

/** What a member can do to a post or its author. Each asks first and is sent once. */
export function createPostActions({ page, token, postId, request, canManage }: PostActionPorts) {
  const send = (path: string, body: object) =>
    request(path, { method: 'POST', body: JSON.stringify(body) }, token);

  return {
    /** True when the platform has the report. */
    async report(detail: string): Promise<boolean> {
      const message = '提交后平台将审核你提供的原因与证据。';
      if (!(await isConfirmed('确认举报', message, { text: '提交举报' }))) return false;
      const sent = page.run(async () => {
        await send('/reports', { targetType: 'post', targetId: postId, reason: 'other', detail });
        page.say('举报已提交，平台会及时处理');
        return true;
      });
      return (await sent) === true;
    },

    /** True when the author is blocked, and the member still here. */
    async blockAuthor(): Promise<boolean> {
      const { author } = page.getSnapshot().post ?? {};
      if (!author) return false;
      const message = `屏蔽 ${author.nickname} 后，双方帖子和评论将互相隐藏。`;
      const yes = { text: '确认屏蔽', style: 'destructive' } as const;
      if (!(await isConfirmed('屏蔽该作者', message, yes))) return false;
      // Asks the page for its signal on each call, because the page makes a new one when the app
      // returns to the foreground. The block checks this before its first request and after each
      // answer.
      const isHere = () => !page.stay().aborted;
      const isBlocked = (await page.run(() => confirmAndroidUserBlock(token, author.id, isHere))) === true;
      // Reached only when the block list has named the author, so an unconfirmed block isn't
      // announced.
      if (isBlocked) blockedAuthors.emit(author.id);
      return isBlocked;
    },

    async toggleFeatured(): Promise<void> {
      const shown = page.getSnapshot().post;
      if (!shown || !canManage(shown)) return;
      const title = shown.featured ? '取消精华' : '设为精华';
      if (!(await isConfirmed(title, '确认修改当前社群的内容展示状态？', { text: '确认' }))) return;
      // While the dialog stood open the post may have been read again or failed to load, so the
      // post and the right are both looked up once more.
      const { post } = page.getSnapshot();
      if (!post || !canManage(post)) return;
      await page.run(async () => {
        await send(`/posts/${encodeURIComponent(postId)}/feature`, { featured: !post.featured });
        page.say(post.featured ? '已取消精华' : '已设为精华');
        // The mark on the page comes from this read, not from the value just sent.
        await page.load();
      });
    },
  };
}
