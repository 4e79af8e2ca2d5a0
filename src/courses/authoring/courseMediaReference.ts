import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { verifyCourseUploadUrl } from '../../core/uploadUrl';
import { isKeyUnder, isVideoId } from '../media/mediaNames';

/** Lets through what a course may point to: a public address, a cloud video, or an object of its own community. */
export function courseMediaReference(text: string, communityId: string): string {
  if (text.startsWith('https://')) verifyCourseUploadUrl(text);
  else if (
    text !== '' &&
    !isVideoReference(text) &&
    !isObjectUnder(`oss://communities/${communityId}/`, text)
  ) {
    throw new NonpaymentInputError('课件不属于当前社群，或暂时无法使用');
  }
  return text;
}

export const isVideoReference = (text: string) =>
  text.startsWith('vod://') && isVideoId(text.slice('vod://'.length));

export const isObjectUnder = (prefix: string, text: string) =>
  isKeyUnder(prefix, text) && !/[?#]|[^!-\uffff]/.test(text);
