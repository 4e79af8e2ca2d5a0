import { paidPostUuid } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { isRecord, isSameJsonText } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, createScopedPaidPostRequest, uncached } from '../../core/request/scopedRequest';
import { serverNow } from '../../core/serverClock';
import { textOf } from '../../core/text';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import {
  type PaidAttachment,
  readPaidAttachment,
  readPaidAttachments,
  unreadableAttachment,
} from './paidAttachments';

const MAX_GRANT_MS = 61_000;

/** The file, or the reader's right to it, is no longer what the list showed. */
export class PaidAttachmentAccessError extends NonpaymentInputError {}

export interface PaidAttachmentReaderOptions extends ClientContext {
  /** The post and the offer that the list was shown for. */
  postId: string;
  offerId: string;
  communityId: string;
  openExternal: (url: string) => Promise<unknown>;
  now?: () => number;
}

const expired = () => new NonpaymentInputError('本次附件下载已失效，请重新点击下载');

/** Opens paid files in the browser. It trusts nothing on the screen: each download proves the right anew. */
export function createPaidAttachmentReader(options: PaidAttachmentReaderOptions) {
  const { token, postId, offerId, communityId, isCurrent, openExternal, now = serverNow } = options;
  for (const id of [postId, offerId, communityId]) paidPostUuid(id);
  const request = createScopedPaidPostRequest(options);
  const lock = { storage: {}, space: 'download', key: postId };

  function isStillListed(post: unknown, file: PaidAttachment): boolean {
    const fresh = readPaidAttachments(post);
    const isSameOffer =
      fresh?.postId === postId && fresh.offerId === offerId && fresh.communityId === communityId;
    return isSameOffer && fresh.attachments.some((listed) => isSameJsonText(listed, file));
  }

  function safeUrl(url: unknown): string {
    try {
      return validatedLessonDownloadUrl(url, token);
    } catch {
      throw new NonpaymentInputError('附件下载暂不可用，请刷新后重试');
    }
  }

  async function download(attachment: PaidAttachment, signal?: AbortSignal): Promise<{ opened: true }> {
    const check = () => {
      if (token && isCurrent() && !signal?.aborted) return;
      throw new NonpaymentInputError('页面或账号已变化，请重新打开附件');
    };
    const get = (path: string) => request(path, { method: 'GET', retryCount: 0, ...uncached, signal }, token);

    check();
    const file = readPaidAttachment(attachment);
    if (file.status !== 'ready') throw new NonpaymentInputError('附件尚未准备好，请稍后刷新');
    const post = await get(`/posts/${postId}`);
    check();
    if (!isStillListed(post, file)) throw new PaidAttachmentAccessError('附件或查看权限已变化，请刷新内容');

    const grant = await get(`/posts/${postId}/paid-attachments/${file.id}`);
    if (!isRecord(grant)) throw unreadableAttachment();
    check();
    const expiresAt = Date.parse(textOf(grant.expiresAt));
    const timeLeft = expiresAt - now();
    if (!(timeLeft > 0 && timeLeft <= MAX_GRANT_MS)) throw expired();
    const url = safeUrl(grant.downloadUrl);
    if (now() >= expiresAt) throw expired();
    await openExternal(url);
    return { opened: true };
  }

  const busy = () => new NonpaymentInputError('正在准备下载，请勿重复点击');
  return {
    download: (attachment: PaidAttachment, signal?: AbortSignal) =>
      exclusive(lock, busy, () => download(attachment, signal)),
  };
}
