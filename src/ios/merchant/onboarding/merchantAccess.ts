import { API_URL, apiRequest } from '../../../core/api';
import { ensure } from '../../../core/ensure';
import { keySlug } from '../../../core/journal/keySpellings';
import { type JsonRecord, recordOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import { isAccessRefusal } from '../../../core/request/apiError';
import { accessContextPath } from '../../../core/session/memberAccess';
import { is } from '../../../core/shape';

export interface MerchantContext {
  token: string;
  accountId: string;
  communityId: string;
}

const SCOPE_SENTENCES = {
  context: '商家办理账号或社群已变化，请返回当前社群后重试',
  permission: '当前账号没有这项商家办理权限',
};

export class MerchantReadScopeError extends Error {
  override readonly name = 'MerchantReadScopeError';
  readonly reason: string;

  constructor(reason: string) {
    super(labelFor(SCOPE_SENTENCES, reason, '商家资料与当前社群不符，请重新读取'));
    this.reason = reason;
  }
}

/** The server has said no. A dropped connection or an odd reply says nothing about the right. */
export function isAccessGone(error: unknown): boolean {
  if (error instanceof MerchantReadScopeError) return error.reason !== 'journey';
  return isAccessRefusal(error) || (error instanceof Error && !!error.cause && isAccessGone(error.cause));
}

export const profileRoot = ({ communityId }: MerchantContext): string =>
  `/merchant-payment-profiles/communities/${encodeURIComponent(communityId)}`;

/** What binds a record on the phone to this server and community. */
export const communitySlug = ({ communityId }: MerchantContext): string =>
  keySlug(`${API_URL}:${communityId}`);

/** How each of the merchant's records on the phone begins. */
export const headOf = ({ accountId, communityId }: MerchantContext) =>
  ({ version: 1, accountId, communityId }) as const;

export const headShape = ({ accountId, communityId }: MerchantContext) => ({
  version: is.equal(1),
  accountId: is.equal(accountId),
  communityId: is.equal(communityId),
});

/** Sent once, whatever comes of it. */
export const merchantRequest = (
  { token }: MerchantContext,
  path: string,
  signal: AbortSignal,
  write?: { method: 'POST' | 'PUT'; body: object },
): Promise<unknown> =>
  apiRequest(
    path,
    { signal, retryCount: 0, ...(write && { method: write.method, body: JSON.stringify(write.body) }) },
    token,
  );

/** Answers the current community of an access context that is read now. */
export async function verifyMerchantAccess(
  context: MerchantContext,
  signal: AbortSignal,
  requireOwner = false,
): Promise<JsonRecord> {
  ensure(!signal.aborted, '已取消资料读取');
  const access = recordOf(await merchantRequest(context, accessContextPath(context.communityId), signal));
  const community = recordOf(access.currentCommunity);
  if (access.userId !== context.accountId || community.communityId !== context.communityId) {
    throw new MerchantReadScopeError('context');
  }
  const { capabilities, membershipRole } = community;
  const mayOpen = Array.isArray(capabilities) && capabilities.includes('merchant.open');
  if (signal.aborted || !mayOpen || (requireOwner && membershipRole !== 'owner')) {
    throw new MerchantReadScopeError('permission');
  }
  return community;
}

/** The owner's check for a client that has an error of its own for every way in which it fails. */
export const ownerCheck = (refusal: () => Error) => (context: MerchantContext, signal: AbortSignal) =>
  verifyMerchantAccess(context, signal, true).catch((cause: unknown) => {
    throw Object.assign(refusal(), { cause });
  });
