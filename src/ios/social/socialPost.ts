import { API_URL } from '../../core/api';
import { isRecord, recordOf } from '../../core/json';
import { isFilledText, textOf } from '../../core/text';
import { accessiblePostAttachments, type VisibleAttachment } from '../../social/attachments/postAttachments';
import { publicBadgesOf } from '../../social/badges/publicBadges';
import { readPostBasics } from '../../social/posts/postDetail';
import { optionalSocialCount, socialSavedCount } from './socialCounts';

/** A post as the iOS screens show it. A count is absent where the server gives none. */
export interface SocialPost {
  id: string;
  title: string;
  body: string;
  author: { id: string; nickname: string };
  /** When it was published, or else written. */
  time: string;
  featured: boolean;
  pinned: boolean;
  likedByMe: boolean;
  savedByMe: boolean;
  likeCount?: number;
  commentCount?: number;
  saveCount?: number;
  badges: unknown;
  paidContent: {
    unlocked: boolean;
    protectedBody: string;
    diamondAmount?: number;
    priceMinor?: number;
  } | null;
  /** The files that this reader may see. */
  attachments: VisibleAttachment[];
  /** The addresses that the plain page of the post draws. */
  pictures: string[];
}

export const postPath = (postId: string) => `/posts/${encodeURIComponent(postId)}`;

export function readSocialPost(reply: unknown, postId: string): SocialPost {
  const post = recordOf(reply);
  return {
    ...readPostBasics(reply, postId),
    time: textOf(post.publishedAt ?? post.createdAt),
    pinned: post.pinned === true,
    likeCount: optionalSocialCount(post.likeCount),
    commentCount: optionalSocialCount(post.commentCount),
    saveCount: socialSavedCount(post),
    badges: publicBadgesOf(post),
    paidContent: paidContentOf(post.paidContent),
    attachments: accessiblePostAttachments(post),
    pictures: Array.isArray(post.attachments) ? post.attachments.flatMap(pictureOf) : [],
  };
}

function paidContentOf(paid: unknown): SocialPost['paidContent'] {
  if (!isRecord(paid)) return null;
  const unlocked = paid.unlocked === true;
  return {
    unlocked,
    protectedBody: unlocked ? textOf(paid.protectedBody) : '',
    diamondAmount: optionalSocialCount(paid.diamondAmount),
    priceMinor: optionalSocialCount(paid.priceMinor),
  };
}

function pictureOf(attachment: unknown): string[] {
  const { kind, publicUrl } = recordOf(attachment);
  // A document can't be drawn, and would leave an empty frame.
  if (!isFilledText(publicUrl) || kind === 'file') return [];
  return [publicUrl.startsWith('http') ? publicUrl : API_URL.replace(/\/api\/v1$/, '') + publicUrl];
}
