/*
 * Connects a referral panel to its screen. The panel belongs to one account and token; an effect
 * loads it when the screen is shown and stops it on leaving, and a paged list fetches invited
 * users through the same panel. Presses are let through only while the lease is current and the
 * state they were drawn from is still the latest. A failure in either the panel or the list hides
 * the profile.
 */
import { useEffect } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { usePagedList } from '../../../core/paging/usePagedList';
import { useViewState } from '../../../core/useController';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { appLifecycle } from '../../../platform/appLifecycle';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { createReferralPanel, type ReferralAction } from './createReferralPanel';
import type { InvitedRegistration } from './referralReplies';

export function useReferralPanel(accountId: string, token: string) {
  const isShown = useIOSRouteFocus().focused && token !== '' && accountId !== '';
  const panel = useScoped([accountId, token], () => createReferralPanel(token));
  const state = useViewState(panel);
  const { overview, loading, acting, createPending, failed, denied } = state;
  const { active, isCurrent } = useLease([panel], { active: isShown });
  const isDrawn = useScoped([overview, loading, acting, createPending], (isLatest) => isLatest);

  useEffect(() => {
    // load returns at once when the stay isn't current and would leave posterSource standing, so
    // it is dropped here first.
    if (!isShown || appLifecycle.state() === 'background') panel.dropPoster();
    void panel.load(isCurrent);
    return panel.stop;
  }, [panel, isShown, isCurrent]);

  const list = usePagedList<InvitedRegistration>({
    scopeKey: String(useOpaqueRenderKey(panel)),
    identify: ({ publicId }) => publicId,
    paused: !active || denied,
    replaceOnRefresh: true,
    loadPage: (page, pageSize, signal) => panel.loadInvited(page, pageSize, signal, isCurrent),
  });
  const isListBusy = list.loading || list.loadingMore;
  const isSound = !denied && !failed && !list.error;
  const takesPress = () => isCurrent() && isDrawn();

  return {
    ...state,
    list,
    busy: loading || acting !== null || !active || isListBusy,
    /** Null while the content is hidden. */
    overview: active && isSound ? overview : null,
    posterSource: isShown && isSound ? state.posterSource : null,
    act: (kind: ReferralAction): void => {
      // Actions wait for a loaded, error-free list, since a failing list request would stop the
      // action through the panel.
      if (takesPress() && list.loaded && !isListBusy && !list.error) void panel.act(kind, isCurrent);
    },
    refresh: (): void => {
      // Reads the panel's present state, not the rendered one, so a second press before the next
      // render doesn't start another read.
      const now = panel.getSnapshot();
      if (!takesPress() || now.loading || now.acting) return;
      void panel.load(isCurrent);
      list.refresh();
    },
    loadMore: (): void => {
      if (takesPress()) list.loadMore();
    },
  };
}
