import { apiRequest } from '../../../core/api';
import { isOneOf, isRecord, type JsonRecord } from '../../../core/json';
import { isProductionApi } from '../../../core/release/runtimeConfig';
import { PRODUCTION_API_BASE } from '../../../core/settings';
import { hasLoneSurrogate, textOf, utf8Length } from '../../../core/text';
import {
  type PublicShareCard,
  type PublicWechatTarget,
  publicWechatTarget,
  shareableKinds,
} from '../../../social/share/publicWechatCard';

export const PUBLIC_SHARE_TITLE_BYTES = 512;
export const PUBLIC_SHARE_DESCRIPTION_BYTES = 1024;

export type PublicContentCard = PublicWechatTarget & PublicShareCard;

const PUBLIC_ACTIVITY = [
  'published',
  'registration_closed',
  'ongoing',
  'completed',
  'postponed',
  'cancelled',
];
const PUBLIC_COURSE = ['published', 'delivery_submitted', 'delivered'];

const isPublic: Record<PublicWechatTarget['subjectType'], (content: JsonRecord) => boolean> = {
  post: () => true,
  activity: ({ isListed, status, description }) =>
    isListed === true && isOneOf(PUBLIC_ACTIVITY, status) && typeof description === 'string',
  course: ({ saleStatus, status, description }) =>
    saleStatus === 'on_sale' && isOneOf(PUBLIC_COURSE, status) && typeof description === 'string',
};

/** The text on one line, cut between characters to so many bytes of UTF-8. */
export function publicShareText(text: string, maxBytes: number): string {
  if (!Number.isFinite(maxBytes)) return '';
  let kept = '';
  let bytes = 0;
  for (const character of text.trim().replace(/\p{Cc}/gu, ' ')) {
    if (hasLoneSurrogate(character)) continue;
    bytes += utf8Length(character);
    if (bytes > maxBytes) break;
    kept += character;
  }
  return kept.trimEnd();
}

export function requireShareTarget(value: unknown): PublicWechatTarget {
  const target = publicWechatTarget(value);
  if (!target) throw new Error('分享目标无效，请重新打开内容');
  return { ...target, subjectId: target.subjectId.toLowerCase() };
}

export function cardOfContent(
  content: unknown,
  { subjectType, subjectId }: PublicWechatTarget,
): PublicContentCard {
  if (!isRecord(content)) throw new Error('公开内容暂时无法确认，请重新加载后再分享');
  if (content.id !== subjectId || typeof content.title !== 'string' || !isPublic[subjectType](content)) {
    throw new Error('这条内容暂不能公开分享，请刷新后查看');
  }
  const title = publicShareText(content.title, PUBLIC_SHARE_TITLE_BYTES);
  if (!title) throw new Error('公开内容标题暂时无法确认，请刷新后重试');
  const { label, segment } = shareableKinds[subjectType];
  const about = subjectType === 'post' ? '' : textOf(content.description);
  return {
    subjectType,
    subjectId,
    title,
    description: publicShareText(about, PUBLIC_SHARE_DESCRIPTION_BYTES) || `Zentrova公开${label}`,
    url: `${PRODUCTION_API_BASE.replace(/\/api\/v1$/, '')}/${segment}/${subjectId}`,
  };
}

/** Reads without a token, so that the card holds nothing that a stranger couldn't see. */
export async function readPublicContentCard(given: PublicWechatTarget): Promise<PublicContentCard> {
  if (!isProductionApi()) throw new Error('当前服务暂不支持微信卡片，请稍后重试');
  const target = requireShareTarget(given);
  const { subjectType, subjectId } = target;
  const path = `${subjectType === 'post' ? '/public' : ''}/${shareableKinds[subjectType].segment}/${subjectId}`;
  const options = { retryCount: 0, timeoutMs: 5000, suppressSessionExpiry: true, cache: 'no-store' } as const;
  return cardOfContent(await apiRequest(path, options), target);
}
