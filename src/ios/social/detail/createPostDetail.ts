import { apiRequest } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { isConfirmed } from '../../../core/isConfirmed';
import { isRecord } from '../../../core/json';
import { userFacingError } from '../../../core/messages/userFacing';
import { sendPostReport } from '../report/sendPostReport';
import { postPath, readSocialPost, type SocialPost } from '../socialPost';

interface PostDetailState {
  post: SocialPost | null;
  comment: string;
  report: string;
  message: string;
}

type Draft = 'comment' | 'report';

const TOGGLED = {
  like: { on: '已点赞', off: '已取消点赞' },
  save: { on: '已收藏', off: '已取消收藏' },
  feature: { on: '已设为精华', off: '已取消精华' },
};
const COMMENTED = '评论已提交';

/** What the message says shows where it was pressed. */
export const showsBelow = (message: string): boolean =>
  message === COMMENTED || Object.values(TOGGLED).some(({ on, off }) => message === on || message === off);

/** One post and what a reader can do with it. Nothing shows as done before the server has said so. */
export function createPostDetail(token: string, postId: string) {
  const state = createViewState<PostDetailState>({ post: null, comment: '', report: '', message: '' });
  const { getSnapshot, subscribe, change } = state;
  const path = postPath(postId);
  const sending = new Set<string>();
  let isShown = false;

  const write = (to: string, body?: object) =>
    apiRequest(to, { method: 'POST', body: body && JSON.stringify(body) }, token);

  async function read(): Promise<void> {
    if (isShown) change({ post: readSocialPost(await apiRequest(path, {}, token), postId) });
  }

  /** A read that fails by itself says nothing and leaves what is shown. */
  const refresh = () => read().catch(() => {});

  async function attempt(failure: string, operation: () => Promise<void>): Promise<void> {
    try {
      await operation();
    } catch (error) {
      change({ message: userFacingError(error, failure, { operation: 'write' }) });
    }
  }

  /** A second press on the same text is ignored, as it would send it twice. What was typed since stays. */
  async function sendDraft(draft: Draft, send: (text: string) => Promise<unknown>, message: string) {
    const typed = () => getSnapshot()[draft].trim();
    const text = typed();
    const name = `${draft} ${text}`;
    if (!text || sending.has(name)) return false;
    sending.add(name);
    try {
      await send(text);
    } finally {
      sending.delete(name);
    }
    change({ message, ...(typed() === text && { [draft]: '' }) });
    return true;
  }

  return {
    getSnapshot,
    subscribe,
    refresh,
    open() {
      isShown = true;
      void refresh();
      return () => void (isShown = false);
    },

    edit: (draft: Draft, text: string) => change({ [draft]: text }),

    toggle: (kind: 'like' | 'save') =>
      attempt('操作失败', async () => {
        const reply = await write(`${path}/${kind}`);
        if (!isRecord(reply)) throw new Error('The reply to a toggle is empty.');
        change({ message: TOGGLED[kind][reply.active === true ? 'on' : 'off'] });
        await read();
      }),

    feature: ({ featured }: SocialPost) =>
      attempt('需要内容管理权限', async () => {
        await write(`${path}/feature`, { featured: !featured });
        change({ message: TOGGLED.feature[featured ? 'off' : 'on'] });
        await read();
      }),

    sendComment: (onSent: () => void) =>
      attempt('评论失败', async () => {
        const isSent = await sendDraft('comment', (body) => write(`${path}/comments`, { body }), COMMENTED);
        if (!isSent || !isShown) return;
        onSent();
        await read();
      }),

    sendReport: () =>
      attempt('举报失败', async () => {
        await sendDraft(
          'report',
          (detail) => sendPostReport(token, postId, detail),
          '举报已提交，平台会及时处理',
        );
      }),

    block: ({ author }: SocialPost, onBlocked: () => void) =>
      attempt('屏蔽用户失败', async () => {
        const question = `屏蔽 ${author.nickname} 后，双方帖子和评论将互相隐藏。`;
        const isWanted = await isConfirmed('屏蔽该作者', question, {
          text: '确认屏蔽',
          style: 'destructive',
        });
        if (!isWanted || !isShown) return;
        await write(`/users/${encodeURIComponent(author.id)}/block`);
        if (isShown) onBlocked();
      }),
  };
}

export type PostDetailActions = ReturnType<typeof createPostDetail>;
