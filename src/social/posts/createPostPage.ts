import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { appLifecycle } from '../../platform/appLifecycle';
import { openDialog } from '../../platform/dialogs';
import { isInForeground } from '../../platform/foreground';
import { type PostDetail, readPostDetail } from './postDetail';
import type { PostInteractionBinding } from './useAndroidPostInteraction';

export interface PostPagePorts {
  token: string;
  postId: string;
  request: ApiRequest;
  onSessionExpired: () => void;
  /** The member's like and save, which learn from each read how the post stands. */
  interactions: () => readonly Pick<PostInteractionBinding, 'accept' | 'getRevision'>[];
}

export interface PostPageState {
  post: PostDetail | null;
  /** The post as the server sent it, for its paid part. */
  reply: unknown;
  /** The post has been read since the member last looked away. */
  isVerified: boolean;
  loadError: string;
  /** What came of the last action. */
  info: string;
  /** An action runs. */
  busy: boolean;
}

export type PostPage = ReturnType<typeof createPostPage>;

/** One post on the screen of one session: reads it whenever the member looks at it, and runs one action at a time. */
export function createPostPage(ports: PostPagePorts) {
  const { token, postId, request, onSessionExpired } = ports;
  const { getSnapshot, subscribe, change } = createViewState<PostPageState>({
    post: null,
    reply: null,
    isVerified: false,
    loadError: '',
    info: '',
    busy: false,
  });
  let isOpen = false;
  let isFocused = true;
  /** The member's stay on the page ends when the app leaves the foreground. */
  let stay = new AbortController();
  const reading = createLatestRequest();

  function stopReading(): void {
    reading.abort();
    if (getSnapshot().isVerified) change({ isVerified: false });
  }

  /** Refuses when the post couldn't be read; the page tells so by itself. */
  async function load(): Promise<void> {
    if (!isOpen || stay.signal.aborted || !isFocused) return;
    stopReading();
    const signal = reading.begin();
    const interactions = ports.interactions().map(({ accept, getRevision }) => {
      const revision = getRevision();
      return (post: unknown) => accept(post, revision);
    });
    try {
      const options = { signal, cache: 'no-store', suppressSessionExpiry: true } as const;
      const reply = await request(`/posts/${encodeURIComponent(postId)}`, options, token);
      const post = readPostDetail(reply, postId);
      if (signal.aborted) return;
      for (const accept of interactions) accept(reply);
      change({ post, reply, isVerified: true, loadError: '' });
    } catch (error) {
      // Given up, for a newer one or for later: nothing has failed.
      if (signal.aborted) return;
      change({ post: null, reply: null, loadError: '内容暂时无法加载，请刷新后重试。' });
      reportExpiry(error);
      throw error;
    }
  }

  const reload = () => void load().catch(() => undefined);

  /** A page that has gone keeps it to itself: by now another session may be running. */
  function reportExpiry(error: unknown): void {
    if (isOpen && fieldsOf(error).status === 401) onSessionExpired();
  }

  function follow(isActive: boolean): void {
    if (isActive === !stay.signal.aborted) return;
    if (isActive) {
      stay = new AbortController();
      reload();
    } else {
      stay.abort();
      stopReading();
    }
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads the post and stays with it until the returned function is called. */
    open(): () => void {
      isOpen = true;
      const stopStates = appLifecycle.onState((next) => follow(next === 'active'));
      const stopFocus = appLifecycle.onWindowFocus((focused) => {
        // On a phone the app's own dialog takes the focus too, and its yes needs the post to stay verified.
        if (focused === isFocused || (!focused && openDialog())) return;
        isFocused = focused;
        if (focused) reload();
        else stopReading();
      });
      if (!isInForeground()) stay.abort();
      reload();
      return () => {
        isOpen = false;
        stopStates();
        stopFocus();
        stay.abort();
        stopReading();
      };
    },
    load,
    reload,
    isOpen: () => isOpen,
    /** This signal is aborted when the app leaves the foreground or the page is left. */
    stay: () => stay.signal,
    reportExpiry,
    say: (info: string) => change({ info }),
    /** Does nothing while another action runs, and tells what came of this one. */
    async run<T>(action: () => Promise<T>): Promise<T | undefined> {
      if (!isOpen || getSnapshot().busy) return undefined;
      change({ busy: true });
      try {
        return await action();
      } catch (error) {
        change({ info: mobileErrorMessage(error, '操作失败') });
        return undefined;
      } finally {
        change({ busy: false });
      }
    },
  };
}
