import { UserInputError } from '../../core/messages/inputErrors';
import { type ClientContext, createScopedPaidPostRequest } from '../../core/request/scopedRequest';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import { type PaidCapabilities, paidCapabilitiesPath, readPaidCapabilities } from './paidCapabilities';
import {
  type PaidContentWrite,
  paidPostAuthorPrice,
  type PaidPostDraft,
  readPaidPostAuthorWrite,
} from './paidPostAuthorRules';

export interface PaidPostAuthorOptions extends ClientContext {
  accountId: string;
  communityId: string;
}

export function createPaidPostAuthorClient({ accountId, communityId, ...context }: PaidPostAuthorOptions) {
  const request = createScopedPaidPostRequest(context);

  async function capabilities(signal?: AbortSignal): Promise<PaidCapabilities> {
    const path = paidCapabilitiesPath(communityId);
    return readPaidCapabilities(await request(path, { retryCount: 0, signal }, context.token));
  }

  /** The paid part for a post that is about to be written; nothing for a free post. */
  async function prepare(
    access: AccessContext | null,
    { enabled, body, price }: PaidPostDraft,
  ): Promise<PaidContentWrite | undefined> {
    if (!context.isCurrent()) throw new UserInputError('账号或社群已变化，请重新进入');
    if (!enabled) return undefined;
    if (!androidBusinessPermission(access, accountId, communityId, ['content.manage'])) {
      throw new UserInputError('未获得授权，请联系管理员或社群主');
    }
    const paid = readPaidPostAuthorWrite({ body, priceMinor: paidPostAuthorPrice(price) });
    if (!(await capabilities()).publishingEnabled) throw new UserInputError('当前社群暂未开放付费图文发布');
    return paid;
  }

  return { capabilities, prepare };
}
