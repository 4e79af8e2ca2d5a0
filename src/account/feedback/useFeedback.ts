/*
 * Ties the client, the form and the paged list to one session token and guards an unsent draft
 * against leaving the screen. The lease decides whether the session is still current; the client
 * depends on it and the form on the client, so a new token replaces them in that order. After
 * accepted feedback the form asks for a refresh and waits for the read to end.
 */
import { useRef } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { usePagedList } from '../../core/paging/usePagedList';
import { useViewState } from '../../core/useController';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useHeldCopies } from '../../navigation/useHeldCopies';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { http } from '../../platform/http';
import { imagePicker } from '../../platform/imagePicker';
import { useIOSUnsavedChanges } from '../../ui/ios/routeContext';
import { createFeedbackClient } from './createFeedbackClient';
import { createFeedbackForm } from './createFeedbackForm';
import type { FeedbackRecord } from './feedbackReplies';

/** The form and the earlier feedback of one session. Another one starts afresh. */
export function useFeedback(token: string) {
  // Not tied to the foreground, since choosing pictures can put the app in the background and the
  // form must carry on afterwards.
  const { isCurrent } = useLease([token], { followsForeground: false });
  const client = useScoped([isCurrent], () =>
    createFeedbackClient({
      token,
      isCurrent,
      request: apiRequest,
      fetch: (url, init) => http.fetch(url, init),
      onSessionExpired: notifySessionExpiredFromExternal,
    }),
  );

  // The latest page read, kept so that onAccepted has a promise to wait for.
  const lastRead = useRef<Promise<unknown>>(null);
  const list = usePagedList<FeedbackRecord>({
    scopeKey: `feedback:${useOpaqueRenderKey(token)}`,
    identify: ({ id }) => id,
    loadPage: (...page) => (lastRead.current = client.readPage(...page)),
    // Merged in, the feedback that was just sent would stand last, behind what is shown.
    replaceOnRefresh: true,
    retainOnRefreshError: true,
  });
  async function onAccepted(): Promise<void> {
    list.refresh();
    // The list tells of its own failure.
    await lastRead.current?.catch(() => undefined);
  }

  const form = useScoped([client], () => createFeedbackForm({ client, imagePicker, isCurrent, onAccepted }));
  const state = useViewState(form);
  useHeldCopies(state.images.map(({ uri }) => uri));
  // Spaces alone don't count as a draft, and neither does a changed category.
  const isDirty = state.title.trim() !== '' || state.body.trim() !== '' || state.images.length > 0;
  // Receives discard to empty the draft, and busy to know that work is still running.
  useAndroidPendingChanges('feedback', isDirty, form.discard, state.busy);
  useIOSUnsavedChanges(isDirty);
  return { state, form, list };
}
