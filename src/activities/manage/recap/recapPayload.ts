import { validatedLessonDownloadUrl } from '../../../core/downloadUrl';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';

export const RECAP_LIMITS = { title: 160, body: 50_000, media: 30, caption: 240 };

export interface RecapMediaItem {
  type: 'image' | 'video';
  url: string;
  posterUrl: string;
  caption: string;
}

export interface RecapForm {
  title: string;
  body: string;
  status: 'draft' | 'published';
  media: RecapMediaItem[];
}

export const EMPTY_MEDIA: RecapMediaItem = { type: 'image', url: '', posterUrl: '', caption: '' };

/** A recap is for everyone and for good, which a signed address is not. */
function publicAddress(typed: string, token: string): string {
  const url = validatedLessonDownloadUrl(typed.trim(), token);
  if (url.includes('?')) {
    throw new NonpaymentInputError('回顾仅使用公开媒体地址，不接受临时签名或私有凭据链接');
  }
  return url;
}

export function mediaPayload({ type, url, posterUrl, caption }: RecapMediaItem, token: string) {
  if (caption.length > RECAP_LIMITS.caption) throw new NonpaymentInputError('媒体类型或说明不符合要求');
  return {
    type,
    url: publicAddress(url, token),
    ...(posterUrl.trim() ? { posterUrl: publicAddress(posterUrl, token) } : {}),
    caption: caption.trim(),
  };
}

export function recapPayload(form: RecapForm, token: string) {
  const title = form.title.trim();
  const body = form.body.trim();
  const isSound =
    title.length >= 2 &&
    title.length <= RECAP_LIMITS.title &&
    body.length >= 1 &&
    body.length <= RECAP_LIMITS.body &&
    form.media.length <= RECAP_LIMITS.media;
  if (!isSound) throw new NonpaymentInputError('请填写2至160字标题、正文，并限制在30个媒体以内');
  return { title, body, status: form.status, media: form.media.map((item) => mediaPayload(item, token)) };
}

export const unreadableRecap = refusal('活动回顾资料无法核对，请重新加载');

const storedMedia = is.record({
  type: is.oneOf(['image', 'video']),
  url: is.string,
  posterUrl: is.nullable(is.string),
  caption: is.string,
});

const editable = (item: Checked<typeof storedMedia>) => ({ ...item, posterUrl: item.posterUrl ?? '' });

/** Null when none has been written. A recap that couldn't be saved again is refused. */
export function readManagedRecap(reply: unknown, activityId: string, token: string): RecapForm | null {
  if (reply === null) return null;
  const { title, body, status, media } = is
    .record({
      activityId: is.equal(activityId),
      title: is.string,
      body: is.string,
      status: is.oneOf(['draft', 'published']),
      media: is.list(storedMedia),
    })
    .require(reply, unreadableRecap);
  const recap = { title, body, status, media: media.map(editable) };
  recapPayload(recap, token);
  return recap;
}
