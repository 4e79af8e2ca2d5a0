import { paidPostUuid } from '../../core/ids';
import { recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';

const capabilities = is.record({ publishingEnabled: is.boolean, privateAttachmentsEnabled: is.boolean });

/** What the authors of a community may sell. */
export type PaidCapabilities = Checked<typeof capabilities>;

export const paidCapabilitiesPath = (communityId: string): string =>
  `/posts/paid-capabilities?communityId=${paidPostUuid(communityId)}`;

export const readPaidCapabilities = (reply: unknown): PaidCapabilities =>
  capabilities.require(reply, () => new UserInputError('付费发布信息暂不完整，请重新检查'));

/** For those who only ask for permission: whatever isn't plainly open is shut. */
export function grantedPaidCapabilities(reply: unknown): PaidCapabilities {
  const { publishingEnabled, privateAttachmentsEnabled } = recordOf(reply);
  return {
    publishingEnabled: publishingEnabled === true,
    privateAttachmentsEnabled: privateAttachmentsEnabled === true,
  };
}
