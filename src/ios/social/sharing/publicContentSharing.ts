import { uuid } from '../../../core/ids';
import { isKeyOf, isOneOf, recordOf } from '../../../core/json';
import { isProductionApi } from '../../../core/release/runtimeConfig';
import { shutFlag } from '../../../core/release/shutFlag';
import { type PublicWechatTarget, shareableKinds } from '../../../social/share/publicWechatCard';
import type { WechatScene } from '../../../social/share/wechatSharePort';
import { readPublicContentCard, requireShareTarget } from './publicContentCard';
import { wechatNative, wechatOperation } from './wechatNative';

const wechatCardsEnabled = shutFlag('wechatCardsEnabled');

export interface ShareResult {
  status: 'cancelled' | 'accepted' | 'rejected' | 'unknown';
}

interface ShareOptions {
  scene: WechatScene;
  isCurrent: () => boolean;
}

const CANCELLED: ShareResult = { status: 'cancelled' };

/** An older module knows only the card of a post. */
const knowsAllCards = () => wechatOperation('publicContentSharingSupported')?.() === true;

function available(subjectType: string): boolean {
  try {
    return (
      isKeyOf(shareableKinds, subjectType) &&
      wechatCardsEnabled() &&
      isProductionApi() &&
      wechatOperation('sharePost') !== undefined &&
      wechatNative.configured() &&
      (subjectType === 'post' || knowsAllCards())
    );
  } catch {
    return false;
  }
}

async function share({
  scene,
  isCurrent,
  ...given
}: PublicWechatTarget & ShareOptions): Promise<ShareResult> {
  if (!isCurrent()) return CANCELLED;
  const target = requireShareTarget(given);
  if (!isOneOf(['session', 'timeline'], scene)) throw new Error('分享方式无效，请重新选择');
  const sharePost = wechatOperation('sharePost');
  if (!available(target.subjectType) || !sharePost)
    throw new Error('当前版本暂不支持此内容的微信卡片，可使用系统分享');

  const can = await wechatNative.capabilities();
  if (!isCurrent()) return CANCELLED;
  const isRich = knowsAllCards() && can.publicContentSharingSupported === true;
  const isReady = can.configured === true && can.sdkAvailable === true && can.installed === true;
  const hasCard = isRich || (target.subjectType === 'post' && can.postSharingSupported === true);
  if (!isReady || !hasCard) throw new Error('微信未安装或此分享方式尚未就绪，请稍后重试');

  const card = await readPublicContentCard(target);
  if (!isCurrent()) return CANCELLED;
  const sent = isRich ? card : { postId: card.subjectId, title: card.title, url: card.url };
  const requestId = uuid();
  const answer = recordOf(await sharePost({ ...sent, scene }, requestId));
  if (!isCurrent()) return CANCELLED;
  const { status } = answer;
  const isAnswered = answer.requestId === requestId && (status === 'accepted' || status === 'rejected');
  return { status: isAnswered ? status : 'unknown' };
}

/** Shares a public post, activity or course as a WeChat card. A refusal's message is the sentence to show. */
export const publicContentSharing = { available, share };

export const wechatPostSharing = {
  available: () => available('post'),
  share: ({ postId, ...options }: ShareOptions & { postId: string }) =>
    share({ ...options, subjectType: 'post', subjectId: postId }),
};
