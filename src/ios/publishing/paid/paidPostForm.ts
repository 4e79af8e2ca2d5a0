import { apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { recordOf } from '../../../core/json';

/** The paid part of a post as it's typed. */
export interface IOSPaidPost {
  enabled: boolean;
  diamonds: string;
  body: string;
}

/** The paid part as it's sent. Its `priceMinor` is the number of diamonds. */
export interface PaidContentWrite {
  body: string;
  priceMinor: number;
}

export const MAX_DIAMONDS = 100_000;
export const emptyIOSPaidPost: IOSPaidPost = { enabled: false, diamonds: '', body: '' };

/** The community may not sell this. The sentence is shown as it stands. */
export class IOSPaidPostEligibilityError extends Error {}

export function paidContentOf({ diamonds, body }: IOSPaidPost): PaidContentWrite {
  const priceMinor = Number(diamonds);
  ensure(/^[1-9]\d{0,5}$/.test(diamonds) && priceMinor <= MAX_DIAMONDS, '解锁钻石须为 1 至 100000 的整数');
  return { body: body.trim(), priceMinor };
}

/** Whatever the server doesn't plainly open is shut. */
export async function readPaidOffering(communityId: string, token: string, signal?: AbortSignal) {
  const path = `/posts/paid-capabilities?communityId=${encodeURIComponent(communityId)}`;
  const options = signal ? { signal, retryCount: 0, suppressSessionExpiry: true } : {};
  const reply = recordOf(await apiRequest(path, options, token));
  const isPublishing = reply.publishingEnabled === true;
  return {
    posts: isPublishing && reply.diamondPaymentsEnabled === true,
    attachments: isPublishing && reply.privateAttachmentsEnabled === true,
  };
}

/** What the paid part adds to the request that creates a post. */
export async function prepareIOSPaidPost(
  form: IOSPaidPost,
  freeBody: string,
  communityId: string,
  token: string,
  signal?: AbortSignal,
  hasPrivateAttachments = false,
): Promise<{ paidContent?: PaidContentWrite }> {
  if (!form.enabled) return {};
  ensure(freeBody.trim() && form.body.trim(), '请分别填写免费预览和付费正文');
  const paidContent = paidContentOf(form);
  const { posts, attachments } = await readPaidOffering(communityId, token, signal);
  if (!posts) throw new IOSPaidPostEligibilityError('当前社群暂未开放钻石付费图文，请稍后重试');
  if (hasPrivateAttachments && !attachments) {
    throw new IOSPaidPostEligibilityError('当前社群暂未开放付费附件，请保留草稿或移除私有附件后重试');
  }
  return { paidContent };
}
