/*
 * Runs rendering, saving and sharing of a member's poster and holds the current picture. Each
 * action first confirms the profile with the server, then calls the native module through
 * posterBridge. The holder owns the poster and releases it when it is replaced, when the app goes
 * to the background or when the holder closes. A picture finished too late never reaches the
 * holder and is released directly.
 */
import { createViewState } from '../../../core/createViewState';
import { useOperation } from '../../../core/currentness/useOperation';
import { userFacingError } from '../../../core/messages/userFacing';
import { useController } from '../../../core/useController';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { confirmReferral, PersonalReferralAccessError, personalReferralsEnabled } from './personalReferral';
import {
  performReferralPosterAction,
  referralPosterAvailable,
  type ReferralPosterHandle,
  releaseReferralPoster,
  renderReferralPoster,
} from './posterBridge';
import type { PersonalReferralProfile } from './referralReplies';

const OUTCOME_SENTENCES = {
  saved: '海报已保存到相册。',
  shared: '系统已完成海报分享，不代表对方已注册。',
  denied: '未获得保存权限，海报未保存。',
  cancelled: '已取消操作，未确认保存或分享。',
};

/** Owns one poster at a time, and releases each exactly once. */
function createPosterHolder(stopAction: () => void) {
  const view = createViewState<{ poster: ReferralPosterHandle | null }>({ poster: null });

  // The old poster is released before the new one is published. Passing the poster already held
  // would release the picture still on show, so callers give a new one or null.
  function hold(poster: ReferralPosterHandle | null): void {
    const before = view.getSnapshot().poster;
    if (before) releaseReferralPoster(before.id);
    view.change({ poster });
  }

  // Starts listening for the app's state; the returned function stops that and releases what is
  // held.
  function open(): () => void {
    // The system's question about the album only makes the app inactive, which must not end the saving.
    const stopListening = appLifecycle.onState((state) => {
      if (state !== 'background') return;
      // Ends the action before letting go of the poster, so that a render still under way finds
      // its run over and releases its own result.
      stopAction();
      hold(null);
    });
    return () => {
      stopListening();
      hold(null);
    };
  }

  return { ...view, hold, open };
}

export interface IOSReferralPosterProps {
  profile: PersonalReferralProfile;
  accountId: string;
  token: string;
}

export function useReferralPoster({ profile, accountId, token }: IOSReferralPosterProps) {
  const active = useIOSRouteFocus().focused && personalReferralsEnabled();
  // The profile is keyed by content, so a reread with equal values doesn't count as a change,
  // though it is a new object.
  const { run, stop, busy, message } = useOperation([accountId, token, JSON.stringify(profile), active], {
    active,
    followsForeground: false,
    sentenceFor: (failure) => userFacingError(failure, '海报操作未完成，请稍后重试'),
  });
  const [{ poster }, holder] = useController(() => createPosterHolder(stop), [stop]);

  function act(kind: 'render' | 'save' | 'share'): void {
    // Taken at the press, so saving and sharing concern the poster the member saw.
    const held = holder.getSnapshot().poster;
    if (!referralPosterAvailable() || !isInForeground() || (kind !== 'render' && !held)) return;
    void run(async (running) => {
      const isCurrent = () => running.isCurrent() && personalReferralsEnabled();
      try {
        await confirmReferral(
          profile,
          { ...running, token, isCurrent },
          '邀请资料已变化，请刷新后重新生成海报',
        );
      } catch (failure) {
        // A refusal (401 or 403) also takes the poster away; after other failures it stays for
        // another try.
        if (isCurrent() && failure instanceof PersonalReferralAccessError) holder.hold(null);
        throw failure;
      }
      // Confirming takes two requests, during which the app may have left the foreground or the
      // flag may have been shut.
      if (!isCurrent() || !isInForeground()) return;
      if (held && kind !== 'render') return OUTCOME_SENTENCES[await performReferralPosterAction(kind, held)];
      const rendered = await renderReferralPoster(profile);
      // Exactly one side takes the new handle: the holder, which releases the previous poster, or
      // this line, which releases the new one.
      return isCurrent() ? holder.hold(rendered) : releaseReferralPoster(rendered.id);
    });
  }

  return { poster, busy, message, act };
}
