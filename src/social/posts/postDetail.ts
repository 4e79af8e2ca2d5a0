import { isRecord, isSafeInteger, recordOf } from '../../core/json';
import { isFilledText, textOf } from '../../core/text';
import { type PublicPostAttachment, readAndroidPublicPostAttachments } from '../attachments/postAttachments';

/** What the page of a post shows of it, its paid part apart. */
export interface PostDetail {
  id: string;
  communityId: string;
  title: string;
  body: string;
  featured: boolean;
  author: { id: string; nickname: string };
  likedByMe: boolean;
  /** Absent when the server doesn't count. */
  likeCount?: number;
  savedByMe: boolean;
  pictures: PublicPostAttachment[];
}

/** A document can't be drawn, and would leave an empty frame. */
const isDrawable = (attachment: unknown) => !isRecord(attachment) || attachment.kind !== 'file';

/** Refuses another post than the one asked for, and one that nobody has written. */
export function readPostBasics(reply: unknown, postId: string) {
  const post = recordOf(reply);
  const { id: authorId, nickname } = recordOf(post.author);
  if (post.id !== postId || !isFilledText(authorId) || typeof nickname !== 'string') {
    throw new Error('内容暂时无法加载，请刷新后重试。');
  }
  return {
    id: postId,
    title: textOf(post.title),
    body: textOf(post.body),
    featured: post.featured === true,
    author: { id: authorId, nickname },
    likedByMe: post.likedByMe === true,
    savedByMe: post.savedByMe === true,
  };
}

export function readPostDetail(reply: unknown, postId: string): PostDetail {
  const post = recordOf(reply);
  const attachments = Array.isArray(post.attachments) ? post.attachments.filter(isDrawable) : [];
  return {
    ...readPostBasics(reply, postId),
    communityId: textOf(post.communityId),
    ...(isSafeInteger(post.likeCount, 0) && { likeCount: post.likeCount }),
    pictures: readAndroidPublicPostAttachments({ ...post, attachments }),
  };
}
