/*
 * Keeps one lesson's preview grant from the request until it ends, and publishes what a screen
 * should show meanwhile. Opening starts a first load and follows the app's state; a later load
 * asks for a new grant. The signal of a request goes on to stand for the grant it brought: once
 * aborted, late answers, media reports and the expiry notice of that grant have no effect. Errors,
 * expiry and leaving the foreground all end in the same stop, which leaves a message behind.
 */
import { apiRequest } from '../../core/api';
import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { whenReached } from '../../core/whenReached';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import type { ManagedCourse } from '../authoring/managedCourse';
import type { AuthorPreviewGrant } from './authorPreviewGrant';
import { createCourseAuthorPreviewClient } from './createCourseAuthorPreviewClient';

export interface PreviewedLesson {
  accountId: string;
  token: string;
  baseline: ManagedCourse;
  lessonId: string;
}

/** A grant on display, with what its media may report. Reports of one that has been dropped do nothing. */
export interface ShownGrant {
  preview: AuthorPreviewGrant;
  onError: () => void;
  onExpired: () => void;
}

interface PreviewState {
  shown: ShownGrant | null;
  loading: boolean;
  message: string;
}

/** The life of a grant. One that was dropped is never shown again: the author has to ask for another. */
export function createAuthorPreview({ accountId, token, baseline, lessonId }: PreviewedLesson) {
  const idle = { shown: null, loading: false, message: '' };
  const { getSnapshot, subscribe, change } = createViewState<PreviewState>(idle);
  const loads = createLatestRequest();
  let isOpen = false;
  const isCurrent = () => isOpen && isInForeground();

  function stop(message: string): void {
    // Aborting comes first, so the old grant's reports are already dead when subscribers hear of
    // the change.
    loads.abort();
    change({ ...idle, message });
  }

  function show(preview: AuthorPreviewGrant, signal: AbortSignal): void {
    // Each callback is tied to its own grant's signal, so a late error from a dropped player can't
    // clear a newer grant or replace its message.
    const stopWith = (message: string) => () => {
      if (!signal.aborted) stop(message);
    };
    const onError = stopWith('无法播放此课件，请重新获取预览或检查课件状态。');
    const onExpired = stopWith('预览授权需要更新，请重新获取。');
    change({ ...idle, shown: { preview, onError, onExpired } });
    const expiry = Date.parse(preview.source.expiresAt);
    signal.addEventListener('abort', whenReached(expiry, stopWith('预览授权已到期，请重新获取。')));
  }

  async function load(): Promise<void> {
    // While closed or in the background this returns without a request and leaves the state as it
    // was.
    if (!isCurrent()) return;
    const signal = loads.begin();
    change({ ...idle, loading: true });
    try {
      const context = { accountId, token, request: apiRequest, isCurrent };
      const client = createCourseAuthorPreviewClient(context, baseline.communityId, baseline);
      const preview = await client.load(lessonId, signal);
      if (!signal.aborted) show(preview, signal);
    } catch (failure) {
      // After an abort the failure is dropped, or it would overwrite the message that stop has
      // just set.
      if (!signal.aborted) stop(mobileErrorMessage(failure, '预览暂不可用，请重新加载课程或稍后重试'));
    }
  }

  function open(): () => void {
    isOpen = true;
    void load();
    const stopFollowing = appLifecycle.onState((state) => {
      // Coming back to 'active' loads nothing; load has to be called again.
      if (state !== 'active') stop('已停止后台预览。返回后请重新获取预览授权。');
    });
    return () => {
      isOpen = false;
      loads.abort();
      stopFollowing();
    };
  }

  return { getSnapshot, subscribe, open, load };
}
