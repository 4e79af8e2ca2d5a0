import { areDistinct } from '../../core/areDistinct';
import { isIsoDateTime } from '../../core/dateTime';
import { validatedLessonDownloadUrl } from '../../core/downloadUrl';
import { paidPostUuid } from '../../core/ids';
import { type Checked, is } from '../../core/shape';
import { filledText, plainText } from '../detail/replyRules';

export const recapFault = () => new Error('活动回顾信息暂时无法核对，请刷新重试');

const time = filledText(64).where(isIsoDateTime);

function mediaOf(token: string) {
  const link = filledText(2000).where((url) => validatedLessonDownloadUrl(url, token) === url);
  return is.record({
    sortOrder: is.integer(0, 29),
    type: is.oneOf(['image', 'video']),
    id: is.readBy(paidPostUuid),
    url: link,
    posterUrl: is.nullable(link),
    caption: plainText(240),
  });
}

const recapOf = (activityId: string, token: string) =>
  is.record({
    activityId: is.equal(activityId),
    status: is.equal('published'),
    media: is
      .list(mediaOf(token), 0, 30)
      .where((media) => areDistinct(media.map(({ id }) => id.toLowerCase())))
      .where((media) => areDistinct(media.map(({ sortOrder }) => sortOrder))),
    authorUserId: is.readBy(paidPostUuid),
    title: filledText(160),
    body: filledText(50_000),
    publishedAt: time,
    createdAt: time,
    updatedAt: time,
  });

export type ActivityRecapMedia = Checked<typeof mediaOf>;
export type ActivityRecap = Checked<typeof recapOf>;

/** The recap with its media in the order to show. One unsafe link refuses all of it. */
export function readAndroidActivityRecap(reply: unknown, activityId: string, token: string): ActivityRecap {
  const recap = recapOf(activityId, token).require(reply, recapFault);
  recap.media.sort((a, b) => a.sortOrder - b.sortOrder);
  return recap;
}
