import { recordOf } from '../../core/json';
import type { User } from '../../navigation/user';
import { ownProfile } from '../profile/ownProfile';

type Identity = Pick<User, 'id' | 'publicId' | 'passwordConfigured'>;

export function verifyCredentialUser(reply: unknown, expected: Identity): User {
  return ownProfile
    .where(({ id, publicId }) => id === expected.id && publicId === expected.publicId)
    .where(({ passwordConfigured }) => passwordConfigured === Boolean(expected.passwordConfigured))
    .require(reply, () => new Error('账号安全状态已变化，请重新进入后操作'));
}

export function verifyCredentialReceipt(reply: unknown, user: Identity): User {
  const receipt = recordOf(reply);
  if (receipt.configured !== true) throw new Error('密码设置结果未确认');
  return verifyCredentialUser(receipt.user, { ...user, passwordConfigured: true });
}
