import { isDateTime } from '../../core/dateTime';
import type { JsonRecord } from '../../core/json';
import { normalizePage } from '../../core/paging/pages';
import { is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';
import { socialCount } from '../../social/socialFormatters';

export const POST_STATUSES = { published: '已发布', draft: '草稿', hidden: '已隐藏' } as const;

export type OwnPost = ReturnType<typeof readOwnPost>;

/** A post of the member, in any state. A count or time that isn't one is null. */
export function readOwnPost(entry: JsonRecord & { id: string }) {
  return {
    id: entry.id,
    communityId: textOf(entry.communityId),
    status: textOf(entry.status),
    title: textOf(entry.title),
    body: textOf(entry.body),
    likeCount: socialCount(entry.likeCount),
    commentCount: socialCount(entry.commentCount),
    tipDiamondCount: socialCount(entry.tipDiamondCount),
    updatedAt: isDateTime(entry.updatedAt) ? entry.updatedAt : null,
  };
}

const namedCommunity = is.record({ id: isFilledText, name: isFilledText });

export const readCommunityNames = (reply: unknown) =>
  normalizePage(reply).items.flatMap((item) => namedCommunity.read(item) ?? []);
