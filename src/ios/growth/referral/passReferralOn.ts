/*
 * Carries out one copy or share and returns the sentence to show. The profile on screen is first
 * confirmed with the server, and what goes out is the confirmed one. Sharing then opens the system
 * sheet, while copying goes through the native module; failures are thrown to the caller.
 */
import { shareSheet } from '../../../platform/shareSheet';
import { confirmReferral, type ReferralCall } from './personalReferral';
import { performReferralCopy } from './posterBridge';
import type { PersonalReferralProfile } from './referralReplies';

export type WayOut = 'copyCode' | 'copyLink' | 'share';

const SHARE_SENTENCES = {
  dismissed: '已取消分享，未记录新的邀请。',
  shared: '已完成系统分享操作，不代表对方已注册。',
  unknown: '分享结果尚未确认，请自行检查。',
};

/** Copies or shares the referral once the server has confirmed it, and answers what to tell the member. */
export async function passReferralOn(way: WayOut, shown: PersonalReferralProfile, call: ReferralCall) {
  const changed =
    way === 'share' ? '本人邀请资料已变化，请刷新后再分享' : '本人邀请资料已变化，请刷新后再复制';
  const profile = await confirmReferral(shown, call, changed);
  // No sheet or copy is started for a call that has ended. passOn tests the same call, so the
  // empty answer is never shown.
  if (!call.isCurrent()) return '';
  if (way === 'share') {
    const message = `${profile.displayName}邀请你加入Zentrova。是否记录邀请由你在注册时选择。`;
    return SHARE_SENTENCES[
      await shareSheet.share({ title: 'Zentrova邀请', message, url: profile.referralUrl })
    ];
  }
  const isCode = way === 'copyCode';
  const outcome = await performReferralCopy(profile, isCode ? 'code' : 'link', call.signal, call.isCurrent);
  // Anything but 'copied' means the call was cancelled, perhaps after the value had been handed
  // over, so the sentence claims only that nothing was confirmed.
  if (outcome !== 'copied') return '复制已取消，未确认写入剪贴板。';
  return isCode ? '邀请码已复制。' : '邀请链接已复制。';
}
