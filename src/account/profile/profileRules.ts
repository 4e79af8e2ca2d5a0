import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { isBareHttps } from '../../core/url';

export const MAX_NICKNAME_LENGTH = 64;
export const MAX_BIO_LENGTH = 500;

/** Refuses trimmed texts that a profile can't hold. One that isn't given isn't checked. */
export function verifyProfileTexts({ nickname, bio = '' }: { nickname?: string; bio?: string }): void {
  if (nickname === '' || (nickname?.length ?? 0) > MAX_NICKNAME_LENGTH || bio.length > MAX_BIO_LENGTH) {
    throw new NonpaymentInputError('昵称需1至64字，个人简介最多500字');
  }
}

export const invalidAvatarUrl = () => new NonpaymentInputError('头像引用无效，请重新选择图片');

/** The reference as it was given: an HTTPS address, or a path on the platform's own origin. */
export function verifyProfileAvatarUrl(reference: unknown): string {
  if (typeof reference !== 'string' || !/^[\u0021-\uffff]{1,2000}$/.test(reference)) throw invalidAvatarUrl();
  const isValid = reference.startsWith('https://') ? isBareHttps(reference) : /^\/(?!\/)/.test(reference);
  if (!isValid) throw invalidAvatarUrl();
  return reference;
}
