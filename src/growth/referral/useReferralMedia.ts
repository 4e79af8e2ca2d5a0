/*
 * Keeps the drawn poster of one referral profile and runs copying, saving and sharing through a
 * single operation. The poster page sends a message, which becomes the image held in state, and
 * saving or sharing the poster then hands that image to the native side. Each action goes through
 * act, which checks before and after verifying the profile. The nonce ties together the page, its
 * messages and the native image.
 */
import { useEffect, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { useScoped } from '../../core/currentness/useScoped';
import { createAndroidSecureNonce } from '../../core/secureIds';
import { personalReferralMessage } from './personalReferralError';
import { personalReferralNative, type ShareAnswer } from './poster/personalReferralNative';
import { personalReferralPoster, posterIn } from './poster/personalReferralPoster';
import type { PersonalReferralProfile } from './referralRecords';

export interface ReferralMediaOptions {
  profile: PersonalReferralProfile;
  /** The screen still shows this profile. */
  isCurrent: () => boolean;
  /** A new action may start. */
  canStartExport?: () => boolean;
  /** Reads the profile again, and fails if it has changed. */
  verify: () => Promise<void>;
}

/**
 * Every answer other than 'opened' is told as a cancelled share.
 */
const shareSentence = (answer: ShareAnswer, opened: string) => (answer === 'opened' ? opened : '已取消分享');

/** The poster of one profile, and what can be done with code, link and poster, one thing at a time. */
export function useReferralMedia(options: ReferralMediaOptions) {
  const { profile, verify, canStartExport = options.isCurrent } = options;
  const { referralCode: code, referralUrl: link, displayName } = profile;
  // Passed as an initializer, so the same object stays for later renders and the effect below
  // doesn't run again because of it.
  const [native] = useState(personalReferralNative);
  const nonce = useScoped([code], createAndroidSecureNonce);
  const posterPage = useScoped([nonce, displayName], () => nonce && personalReferralPoster(profile, nonce));
  const [image, setImage] = useState<string | null>(null);
  const operation = useOperation([code], { sentenceFor: personalReferralMessage, followsForeground: false });
  const isCurrent = () => operation.isCurrent() && options.isCurrent();
  const mayStart = () => isCurrent() && canStartExport();

  // Runs when the nonce changes and at unmount, with the nonce of the earlier render. A failed
  // cancel is dropped, since it concerns an image that is no longer in use.
  useEffect(() => () => void native.cancelImage(nonce).catch(() => {}), [native, nonce]);

  function act(action: () => Promise<string>): void {
    if (!mayStart()) return;
    // Verifying takes time, in which the screen may have moved on, so the permission is asked for
    // again. If it is gone, the run ends with an empty sentence and the action never starts.
    void operation.run(async () => {
      await verify();
      return mayStart() ? action() : '';
    });
  }

  // Called only within an action given to act, so its error is raised inside the operation and not
  // in the press handler.
  function drawnImage(): string {
    if (!image) throw new Error('The poster has not been drawn.');
    return image;
  }

  return {
    native,
    /** Empty on a phone that can't make a nonce. */
    posterPage,
    hasImage: image !== null,
    busy: operation.busy,
    message: operation.message,

    onPosterMessage({ data }: { data: string }): void {
      if (!isCurrent()) return;
      try {
        // A message that yields no poster leaves the earlier image in place. Only a throw, for
        // example on text that isn't JSON, clears it.
        const drawn = posterIn(JSON.parse(data), profile, nonce);
        if (drawn) setImage(drawn);
      } catch {
        setImage(null);
      }
    },
    onPosterFailure(): void {
      if (!isCurrent()) return;
      setImage(null);
      operation.say('海报生成失败，请重新进入后重试', { failed: true });
    },

    copyCode: () => act(() => native.copy(code).then(() => '已复制推广码')),
    copyLink: () => act(() => native.copy(link).then(() => '已复制邀请链接')),
    savePoster: () => act(() => native.save(drawnImage(), code).then(() => '已保存海报到相册')),
    shareLink: () =>
      act(async () =>
        shareSentence(await native.share(displayName, link), '已打开链接分享，是否发送以系统结果为准'),
      ),
    sharePoster: () =>
      act(async () => {
        // Both checks go along as functions, not as results, so they can still be asked after this
        // call has begun.
        const answer = await native.shareImage(drawnImage(), code, nonce, isCurrent, mayStart);
        return shareSentence(answer, '已打开海报分享，是否发送以系统结果为准');
      }),
  };
}
