import { RECAP_LIMITS, type RecapMediaItem } from '../../../activities/manage/recap/recapPayload';
import { ensure } from '../../../core/ensure';
import { isSameJsonText } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';

export interface RecapForm {
  title: string;
  body: string;
  media: RecapMediaItem[];
}

export type RecapBody = ReturnType<typeof recapPayload>;

const HTTPS = /^https:\/\/\S+$/;

function mediaPayload({ type, url, posterUrl, caption }: RecapMediaItem) {
  const isSound =
    HTTPS.test(url) &&
    url.length <= 2000 &&
    (posterUrl === '' || HTTPS.test(posterUrl)) &&
    caption.length <= RECAP_LIMITS.caption;
  ensure(isSound, '回顾媒体需为可信HTTPS地址，说明最多240字');
  return { type, url, ...(posterUrl ? { posterUrl } : {}), caption: caption.trim() };
}

export function recapPayload(form: RecapForm, status: 'draft' | 'published') {
  const title = form.title.trim();
  const body = form.body.trim();
  const isSound =
    title.length >= 2 &&
    title.length <= RECAP_LIMITS.title &&
    body !== '' &&
    form.body.length <= RECAP_LIMITS.body &&
    form.media.length <= RECAP_LIMITS.media;
  ensure(isSound, '请检查回顾标题、正文与媒体数量');
  return { title, body, status, media: form.media.map(mediaPayload) };
}

export function isIncomplete(form: RecapForm): boolean {
  try {
    recapPayload(form, 'draft');
    return false;
  } catch {
    return true;
  }
}

const recapOf = (activityId: string) =>
  is.record({
    activityId: is.equal(activityId),
    title: is.string,
    body: is.string,
    status: is.oneOf(['draft', 'published']),
    media: is.list(
      is.record({
        type: is.oneOf(['image', 'video']),
        url: is.string,
        posterUrl: is.readBy(textOf),
        caption: is.string,
      }),
    ),
    updatedAt: is.readBy(textOf),
  });

export type RecapRecord = Checked<typeof recapOf>;

/** Null while the activity has no recap. */
export const readRecap = (reply: unknown, activityId: string): RecapRecord | null =>
  is.nullable(recapOf(activityId)).require(reply, () => new Error('活动回顾归属不匹配'));

export const formOfRecap = (recap: RecapRecord | null): RecapForm => ({
  title: recap?.title ?? '',
  body: recap?.body ?? '',
  media: recap?.media ?? [],
});

/** The recap, if it holds exactly what was sent. */
export const assertRecap = (reply: unknown, activityId: string, sent: RecapBody): RecapRecord =>
  recapOf(activityId)
    .where((recap) => isSameJsonText(recapPayload(recap, recap.status), sent))
    .require(reply, () => new Error('活动回顾目标状态未确认'));
