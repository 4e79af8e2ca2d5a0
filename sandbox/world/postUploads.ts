import { randomUUID } from 'node:crypto';

import { recordOf, isSafeInteger } from '../../src/core/json';
import { isFilledText } from '../../src/core/text';
import { refuse } from '../route';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import type { PaidPart, Post, PublicAttachment } from './posts';

/** A file that a member has announced for a post or a poster. */
export interface PostUpload {
  id: string;
  communityId: string;
  ownerId: string;
  visibility: 'preview' | 'paid';
  fileName: string;
  mimeType: string;
  byteSize: number;
  objectKey: string;
  status: 'pending' | 'ready' | 'rejected';
  /** When its safety check ends, once that has begun. */
  checkedAt?: number;
}

export function postUploadView({ storage }: World, upload: PostUpload) {
  const { id, visibility, fileName, mimeType, byteSize, objectKey, status } = upload;
  const kind: PublicAttachment['kind'] = mimeType.startsWith('image/') ? 'image' : 'file';
  const publicUrl = status === 'ready' && visibility === 'preview' ? storage.publicUrl(objectKey) : null;
  return { id, kind, visibility, fileName, mimeType, byteSize, status, publicUrl };
}

/** The paid part that a request's `paidContent` asks for; null without one. Another price makes another offer. */
export function paidPartOf(paidContent: unknown, before: PaidPart | null = null): PaidPart | null {
  if (paidContent === undefined || paidContent === null) return null;
  const { body, priceMinor } = recordOf(paidContent);
  if (!isFilledText(body) || body.length > 50_000 || !isSafeInteger(priceMinor, 1, 100_000)) {
    throw refuse(400, 'VALIDATION_ERROR', '付费正文或价格无效');
  }
  const offerId = before?.priceMinor === priceMinor ? before.offerId : randomUUID();
  // A diamond costs one fen.
  return { offerId, diamondAmount: priceMinor, priceMinor, protectedBody: body };
}

/**
 * Gives the post exactly these files: some that it has, and the account's ready uploads. Private ones need the
 * post's paid part. A refusal changes nothing.
 */
export function setPostFiles(world: World, post: Post, ids: unknown, account: Account): void {
  const invalid = () => refuse(400, 'ATTACHMENT_INVALID', '附件不可用');
  if (!Array.isArray(ids) || ids.length > 9 || new Set(ids).size !== ids.length) throw invalid();
  const previews: PublicAttachment[] = [];
  const paidFiles: World['paidFiles'] = [];

  for (const id of ids) {
    const preview = post.attachments.find((one) => one.id === id);
    const paidFile = world.paidFiles.find((one) => one.id === id);
    const upload = world.postUploads.find((one) => one.id === id && one.status === 'ready');
    if (preview) previews.push(preview);
    else if (paidFile?.postId === post.id) paidFiles.push(paidFile);
    else if (paidFile || upload?.ownerId !== account.id || upload.communityId !== post.communityId)
      throw invalid();
    else if (upload.visibility === 'preview') {
      const publicUrl = world.storage.publicUrl(upload.objectKey);
      previews.push({ ...postUploadView(world, upload), status: 'ready', visibility: 'preview', publicUrl });
    } else {
      const { fileName, mimeType, objectKey } = upload;
      const bytes = world.storage.arrived(objectKey)!.read();
      paidFiles.push({ id: upload.id, postId: post.id, fileName, mimeType, status: 'ready', bytes });
    }
  }
  if (paidFiles.length > 0 && !post.paid) throw invalid();

  post.attachments = previews;
  const others = world.paidFiles.filter(({ postId }) => postId !== post.id);
  world.paidFiles.splice(0, Infinity, ...others, ...paidFiles);
}

declare module '../world' {
  interface World {
    postUploads: PostUpload[];
  }
}

addToWorld('postUploads', () => []);
