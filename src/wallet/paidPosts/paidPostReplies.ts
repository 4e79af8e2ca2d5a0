import { isDateTime } from '../../core/dateTime';
import { paidPostUuid } from '../../core/ids';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';

/** The part of a post that has to be paid for. */
export interface PaidPostOffer {
  postId: string;
  communityId: string;
  offerId: string;
  /** The price in fen. */
  priceMinor: number;
  diamondAmount: number;
  unlocked: boolean;
  /** The paid text; null while the offer is locked, whatever the server sent. */
  protectedBody: string | null;
}

/** The server's record of a post bought with diamonds. */
export interface PaidPostReceipt {
  id: string;
  postId: string;
  offerId: string;
  diamondAmount: number;
  status: 'paid' | 'revoked';
  paidAt: string;
}

/** How a community's posts can be paid for. */
export interface PaidPostCapabilities {
  diamondPaymentsEnabled: boolean;
  paymentsEnabled: boolean;
}

export function paidPostRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new Error('付费图文数据无效');
  return value;
}

export function paidPostAmount(value: unknown): number {
  if (!isSafeInteger(value, 1)) throw new Error('付费图文金额无效');
  return value;
}

/** The offer of a post; null for a post without a paid part. */
export function readPaidPostOffer(post: unknown): PaidPostOffer | null {
  const { id, communityId, paidContent } = paidPostRecord(post);
  if (paidContent === undefined || paidContent === null) return null;
  const { offerId, priceMinor, diamondAmount, unlocked, protectedBody } = paidPostRecord(paidContent);
  if (typeof unlocked !== 'boolean') throw new Error('付费图文授权状态无效');
  return {
    postId: paidPostUuid(id),
    communityId: paidPostUuid(communityId),
    offerId: paidPostUuid(offerId),
    priceMinor: paidPostAmount(priceMinor),
    diamondAmount: paidPostAmount(diamondAmount),
    unlocked,
    protectedBody: unlocked && typeof protectedBody === 'string' ? protectedBody : null,
  };
}

/** The receipt of a purchase; null when nothing was bought. */
export function readPaidPostReceipt(reply: unknown, postId: string, offerId: string): PaidPostReceipt | null {
  if (reply === null) return null;
  const { id, diamondAmount, status, paidAt, ...bought } = paidPostRecord(reply);
  if (
    bought.postId !== postId ||
    bought.offerId !== offerId ||
    (status !== 'paid' && status !== 'revoked') ||
    !isDateTime(paidAt)
  ) {
    throw new Error('付费图文回执不匹配');
  }
  return {
    id: paidPostUuid(id),
    postId,
    offerId,
    diamondAmount: paidPostAmount(diamondAmount),
    status,
    paidAt,
  };
}

export function readPaidPostCapabilities(reply: unknown): PaidPostCapabilities {
  const { diamondPaymentsEnabled, paymentsEnabled } = paidPostRecord(reply);
  if (typeof diamondPaymentsEnabled !== 'boolean' || typeof paymentsEnabled !== 'boolean') {
    throw new Error('付费图文能力状态无效');
  }
  return { diamondPaymentsEnabled, paymentsEnabled };
}
