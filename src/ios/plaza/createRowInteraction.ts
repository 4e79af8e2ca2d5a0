import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { recordOf } from '../../core/json';
import { userFacingError } from '../../core/messages/userFacing';
import { isCertainRefusal, verifyPostState, verifySocialToggle } from '../../social/posts/verifyPost';
import type { Stay } from '../openScreenRequest';
import { optionalSocialCount, retainSocialSavedCount, socialSavedCount } from '../social/socialCounts';
import { postPath } from '../social/socialPost';
import type { FeedItem } from './feedPage';
import { readPostStanding, readToggle } from './interactionReplies';

export interface Standing {
  liked?: boolean;
  saved?: boolean;
  likes?: number;
  saves?: number;
}

interface RowState {
  /** What the server has confirmed. A `saves` that is there but undefined is known to be missing. */
  confirmed: Standing;
  running: 'read' | 'toggle' | null;
  /** The row may show something else than the server holds, and takes no toggle until it has read the post. */
  unverified: boolean;
  changedElsewhere: boolean;
}

const kinds = {
  like: { shown: 'liked', field: 'likedByMe', on: '已点赞', off: '已取消点赞' },
  save: { shown: 'saved', field: 'savedByMe', on: '已收藏', off: '已取消收藏' },
} as const;

const flagOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

export const standingOf = ({ metadata }: FeedItem, confirmed: Standing): Standing => ({
  liked: flagOf(metadata.likedByMe),
  saved: flagOf(metadata.savedByMe),
  likes: optionalSocialCount(metadata.likeCount),
  saves: optionalSocialCount(metadata.saveCount),
  ...confirmed,
});

/** The likes and saves of one row. A toggle counts only once the post, read again, shows it. */
export function createRowInteraction(latest: () => { item: FeedItem; onMessage: (text: string) => void }) {
  const { getSnapshot, subscribe, change } = createViewState<RowState>({
    confirmed: {},
    running: null,
    unverified: false,
    changedElsewhere: false,
  });
  const request = createLatestRequest();
  let stay: Stay | null = null;

  const standing = () => standingOf(latest().item, getSnapshot().confirmed);
  const path = () => postPath(latest().item.subjectId);

  async function readState({ send }: Stay, signal: AbortSignal, field?: string, expected?: boolean) {
    const reply = await send(path(), { signal });
    const { subjectId, community } = latest().item;
    const post = readPostStanding(reply, subjectId, community.id);
    if (field) verifyPostState(post, subjectId, field, expected);
    const saves = socialSavedCount(retainSocialSavedCount(recordOf(reply), standing().saves));
    const confirmed = { liked: post.likedByMe, saved: post.savedByMe, likes: post.likeCount, saves };
    change({ confirmed, unverified: false });
  }

  /** Runs one request at a time and says what it answers. One that was cut off says nothing. */
  async function run(
    running: 'read' | 'toggle',
    work: (stay: Stay, signal: AbortSignal) => Promise<string>,
    fail: (error: unknown) => string,
  ): Promise<void> {
    const own = stay;
    if (getSnapshot().running || !own?.isCurrent()) return;
    const signal = request.begin();
    const isCurrent = () => !signal.aborted && own.isCurrent();
    change({ running });
    const message = await work(own, signal).catch((error: unknown) => (isCurrent() ? fail(error) : ''));
    if (!isCurrent()) return;
    change({ running: null });
    if (message) latest().onMessage(message);
  }

  function reconcile(announce = true): Promise<void> {
    return run(
      'read',
      async (own, signal) => {
        change({ changedElsewhere: false });
        await readState(own, signal);
        return announce ? '已读取当前互动状态，请核对后再操作' : '';
      },
      (error) => userFacingError(error, '暂时无法读取互动状态，请稍后重试', { operation: 'read' }),
    );
  }

  async function toggle(kind: keyof typeof kinds): Promise<void> {
    if (getSnapshot().unverified) return;
    const { shown, field, on, off } = kinds[kind];
    const before = standing()[shown];
    let isAnswered = false;
    await run(
      'toggle',
      async (own, signal) => {
        const reply = await own.send(`${path()}/${kind}`, { method: 'POST', signal });
        isAnswered = true;
        const { active, count } = readToggle(reply);
        verifySocialToggle(reply, before === undefined ? active : !before);
        if (kind === 'save') change({ confirmed: { ...getSnapshot().confirmed, saves: count } });
        await readState(own, signal, field, active);
        return active ? on : off;
      },
      (error) => {
        if (isAnswered || !isCertainRefusal(error)) change({ unverified: true });
        const label = '操作结果还没确认，请查询当前互动状态，先不要重复操作';
        return userFacingError(error, label, { operation: 'write' });
      },
    );
  }

  return {
    getSnapshot,
    subscribe,
    /** Works during this stay, until the returned function is called. */
    open(current: Stay): () => void {
      stay = current;
      return () => {
        stay = null;
        request.abort();
        const { running, unverified } = getSnapshot();
        change({ running: null, unverified: unverified || running === 'toggle' });
      };
    },
    reconcile,
    toggle,
    noteChangeElsewhere: () => change({ changedElsewhere: true, unverified: true }),
  };
}
