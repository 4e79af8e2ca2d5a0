import { recordOf } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { is, type Shape } from '../../core/shape';
import type { User } from '../../navigation/user';

/** The server may leave out what isn't so. */
const isTrue = is.readBy((value) => value === true);

/** A member as they see themselves. */
export const ownProfile: Shape<User> = is.record({
  id: is.string,
  nickname: is.string,
  bio: is.optional(is.nullable(is.string)),
  avatarUrl: is.optional(is.nullable(is.string)),
  publicId: is.string,
  phoneMasked: is.string,
  phoneVerified: isTrue,
  passwordConfigured: isTrue,
  profileRevision: is.optional(is.nullable(is.string)),
});

export function verifyProfileOwner(reply: unknown, accountId: string): void {
  if (recordOf(reply).id !== accountId) {
    throw new NonpaymentInputError('资料账号与当前登录不一致，请重新进入');
  }
}

const unreadable = () => new NonpaymentInputError('个人资料暂时无法读取，请稍后重试');

export function readOwnProfile(reply: unknown, accountId: string, refusal = unreadable): User {
  verifyProfileOwner(reply, accountId);
  return ownProfile.require(reply, refusal);
}
