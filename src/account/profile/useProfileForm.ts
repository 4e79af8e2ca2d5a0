/*
 * Sets up the profile form for one account and session and joins it to versioned editing. Drafts
 * from the stored record flow into the form, and the form reaches the revision's actions through a
 * ref to the latest render. The hook also follows changes of the user and reports unsaved input to
 * navigation.
 */
import { useLayoutEffect } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useController } from '../../core/useController';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useHeldCopies } from '../../navigation/useHeldCopies';
import { useLatest } from '../../navigation/useLatest';
import type { User } from '../../navigation/user';
import { http } from '../../platform/http';
import { imagePicker } from '../../platform/imagePicker';
import { createProfileForm, hasOtherTexts } from './createProfileForm';
import type { ProfileRevision } from './revision/createProfileRevision';
import { useAndroidProfileRevision } from './revision/useAndroidProfileRevision';

export interface ProfileOwner {
  token: string;
  user: User;
  onUserUpdated: (user: User) => void;
}

/** The form of one account and session, on this phone. Another one starts afresh. */
export function useProfileForm({ token, user, onUserUpdated }: ProfileOwner) {
  const accountId = user.id;
  // This lease doesn't follow the foreground, unlike the revision's own, so a return to the app
  // doesn't replace the form.
  const { isCurrent } = useLease([accountId, token], { followsForeground: false });
  const revision: ProfileRevision = useAndroidProfileRevision({
    accountId,
    token,
    // `form` is declared further down. That works only because this function runs later; a call
    // during this render would throw.
    onDraft: (input) => form.showStoredInput(input),
    onConfirmed: onUserUpdated,
  });
  const latest = useLatest({ revision, onUserUpdated });
  const [state, form] = useController(
    () =>
      createProfileForm({
        accountId,
        token,
        user,
        isCurrent,
        request: apiRequest,
        fetch: (url, init) => http.fetch(url, init),
        imagePicker,
        onSessionExpired: notifySessionExpiredFromExternal,
        onUserUpdated: (next) => latest.current.onUserUpdated(next),
        // Passed as a function, because the revision object is new at each render while the form's
        // controller stays.
        revision: () => latest.current.revision,
      }),
    [isCurrent],
  );
  useHeldCopies(state.draft ? [state.draft.uri] : []);
  useLayoutEffect(() => form.followUser(user), [form, user]);
  const isUnsaved = hasOtherTexts(state, state.saved) || state.draft !== null;
  useAndroidPendingChanges('profile', isUnsaved, form.discardAll, state.busy);
  return { state, form, revision };
}
