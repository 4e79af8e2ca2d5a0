import { createViewState } from '../../core/createViewState';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { PostPage } from '../posts/createPostPage';
import { androidCommentBody, androidCommentReplyTarget, type ReplyTarget } from './commentRules';
import type { PostComment } from './postComment';
import { type CommentOutcome, type CommentPorts, sendComment } from './sendComment';

export interface ComposerState {
  open: boolean;
  draft: string;
  /** The comment that is answered; null for a comment on the post itself. */
  target: ReplyTarget | null;
  /** It isn't known what became of the last comment: nothing more is sent until the member has looked. */
  locked: boolean;
  /** Rises whenever the member wants to write. */
  calls: number;
}

export interface ComposerPorts extends Pick<CommentPorts, 'token' | 'postId' | 'request'> {
  page: PostPage;
  userId: () => string | null;
  refreshComments: (afterReply: boolean) => void;
  replyCheck?: () => CommentPorts['checkReplyTarget'];
  /** A reply has arrived. */
  onReplied: () => void;
}

const REFUSALS: Record<Exclude<CommentOutcome, 'sent' | 'left'>, string> = {
  unknown: '评论发送结果尚未确认，请先刷新评论核对；不会自动重发。',
  parentGone: '原评论已删除或暂不可回复，文字已保留，请选择其他评论或作为新评论发送。',
  forbidden: '当前暂时无法评论，请确认社群权限或联系管理员。',
  edited: '文字或回复对象已更新，请确认后重新发送。',
};

export type CommentComposer = ReturnType<typeof createCommentComposer>;

/** Where a member writes under a post. The text stays until it has certainly arrived. */
export function createCommentComposer(options: ComposerPorts) {
  const { page, userId, refreshComments, replyCheck, onReplied, ...ports } = options;
  const { getSnapshot, subscribe, change } = createViewState<ComposerState>({
    open: false,
    draft: '',
    target: null,
    locked: false,
    calls: 0,
  });
  let answeredCalls = 0;
  /** Rises with each change of what would be sent. */
  let revision = 0;

  function rewrite(next: Partial<ComposerState>): void {
    revision += 1;
    change(next);
  }

  const nextCall = () => ({ open: true, calls: getSnapshot().calls + 1 });

  async function refresh(afterReply = false): Promise<void> {
    refreshComments(afterReply);
    await page.load();
  }

  async function sendNow(): Promise<void> {
    const { draft, target } = getSnapshot();
    const written = revision;
    const isUnchanged = () => revision === written;
    const comment = androidCommentBody(draft, target, ports.postId);
    const outcome = await sendComment(comment, target, {
      ...ports,
      userId: userId(),
      stay: page.stay(),
      isUnchanged,
      checkReplyTarget: replyCheck?.(),
      reportExpiry: page.reportExpiry,
    });
    if (outcome === 'left' || !page.isOpen()) return;
    if (outcome !== 'sent') {
      if (outcome === 'unknown') change({ locked: true });
      if (outcome === 'parentGone') rewrite({ target: null });
      page.say(REFUSALS[outcome]);
      return;
    }

    const kind = target ? '回复' : '评论';
    if (isUnchanged()) {
      rewrite({ draft: '', target: null });
      page.say(`${kind}已发送。`);
      if (target) onReplied();
    } else {
      page.say(`${kind}已发送；您继续输入的新文字尚未发送。`);
    }
    await refresh(target !== null).catch(() => page.say(`${kind}已发送，但列表更新失败，请刷新后查看。`));
  }

  return {
    getSnapshot,
    subscribe,
    open: () => change(nextCall()),
    /** True once for each call. The field comes and goes as the page scrolls, and must not draw the page to itself. */
    takeCall(): boolean {
      const isCalled = answeredCalls < getSnapshot().calls;
      answeredCalls = getSnapshot().calls;
      return isCalled;
    },
    write: (draft: string) => rewrite({ draft }),
    /** True when the next text answers this comment. */
    answer(comment: PostComment, onPage?: number): boolean {
      if (page.getSnapshot().busy || getSnapshot().locked) return false;
      try {
        const target = androidCommentReplyTarget(comment, ports.postId, onPage);
        rewrite({ target, ...nextCall() });
        page.say('');
        return true;
      } catch (error) {
        page.say(mobileErrorMessage(error, '暂时无法回复'));
        return false;
      }
    },
    stopAnswering(): void {
      if (!page.getSnapshot().busy) rewrite({ target: null, ...nextCall() });
    },
    send(): void {
      const { draft, locked } = getSnapshot();
      if (draft.trim() && !locked) void page.run(sendNow);
    },
    /** Loads what the member must look at before the composer is unlocked. */
    review: () => void page.run(refresh),
    unlock(): void {
      change({ locked: false });
      page.say('请确认文字与回复对象后再发送；上次发送结果以评论列表为准。');
    },
    discard: () => rewrite({ draft: '', target: null, locked: false }),
  };
}
