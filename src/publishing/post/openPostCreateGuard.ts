import { apiRequest } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { openOnPhone } from '../openOnPhone';
import {
  type AcknowledgePost,
  createPostCreateGuard,
  type MarkSent,
  type PostCreateGuardOptions,
} from './createPostCreateGuard';
import type { PostCreateDraft, PostCreateRecord } from './postCreateRecord';

interface PostCreateGuardState {
  /** The record has been read. */
  ready: boolean;
  /** A post is being written down and sent. */
  sending: boolean;
  pending: PostCreateRecord | null;
  error: string;
}

type Owner = Pick<PostCreateGuardOptions, 'accountId' | 'communityId' | 'token' | 'isCurrent'>;

const notReady = () => new Error('发布记录尚未确认');

/** This phone's record of a post on its way, as a state that a form can follow. */
export function openPostCreateGuard(enabled: boolean, owner: Owner) {
  const { opened: guard, originFault } = openOnPhone(enabled, (phone) =>
    createPostCreateGuard({ ...phone, ...owner, request: apiRequest }),
  );
  const error = originFault || (enabled && !guard ? '账号或社群已变化，请重新进入' : '');
  const { getSnapshot, subscribe, change } = createViewState<PostCreateGuardState>({
    ready: false,
    sending: false,
    pending: null,
    error,
  });
  function show(next: Partial<PostCreateGuardState>): void {
    if (owner.isCurrent()) change(next);
  }

  async function reload(): Promise<void> {
    if (!guard) return;
    try {
      show({ ready: true, pending: await guard.restore(), error: '' });
    } catch (cause) {
      show({ ready: false, pending: null, error: mobileErrorMessage(cause, '发布记录读取失败') });
    }
  }

  async function begin(draft: PostCreateDraft, markSent?: MarkSent): Promise<PostCreateRecord> {
    const { ready, pending } = getSnapshot();
    if (!guard || !ready || pending) throw notReady();
    show({ sending: true });
    try {
      const created = await guard.begin(draft, markSent);
      show({ pending: created });
      return created;
    } catch (cause) {
      await reload();
      throw cause;
    } finally {
      show({ sending: false });
    }
  }

  async function finish(acknowledge?: AcknowledgePost): Promise<unknown> {
    if (!guard) throw notReady();
    const post = await guard.finish(acknowledge);
    show({ pending: null });
    return post;
  }

  return { getSnapshot, subscribe, reload, begin, finish };
}
