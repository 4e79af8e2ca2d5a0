/*
 * Seeds the world with drafts and hidden posts of one author, and decides who may edit a post. The
 * short rows of `OF_LIN` are widened into whole posts, dated back from the world's start, and go
 * into a list of their own. Whoever wants one of them by its id goes through `unpublishedPostFor`,
 * which asks `mayEditPost` before it answers. That check takes a plain `Post`, so it serves
 * published posts as well.
 */
import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import { addToWorld, type World } from '../world';
import type { Account } from './accounts';
import { membershipOf } from './communities';
import type { Post, PublicAttachment } from './posts';
import { DAY_MS, timeText } from './time';

/** Seen only by those who may edit it. It stands apart from `world.posts`, so that no list of others shows it. */
export interface UnpublishedPost extends Post {
  status: 'draft' | 'hidden';
}

/** With these, `lin` has more than a page of posts. */
const OF_LIN: [UnpublishedPost['status'], daysAgo: number, title: string, body: string, paidBody?: string][] =
  [
    [
      'draft',
      1,
      '冬天的共读书单（还在挑）',
      '想选三本不太厚的，一本小说，一本随笔，再加一本诗。小说已经定了，另外两本还在犹豫。',
    ],
    ['draft', 4, '', '昨天散场以后有人问：读不完的书要不要硬读。先记在这里，改天好好写。'],
    [
      'hidden',
      9,
      '周日场地临时改到二楼',
      '一楼在修水管，这周改到二楼靠窗的长桌。已经改回去了，这条先收起来。',
    ],
    [
      'draft',
      16,
      '给第一次带读的人',
      '带读不是讲课。带了三年，我把最常用的几个办法整理了出来。',
      '开场只问一个问题，然后数到二十再开口。\n有人跑题时不要打断，把他的话记在纸上，结尾再还给他。',
    ],
    ['hidden', 40, '转让两张话剧票', '票已经转出去了，谢谢大家。'],
    ['draft', 75, '借书角的规矩', '一次一本，两周归还，书里夹一张纸条，写一句你读到哪里停下来了。'],
  ];

const previewPicture = (title: string): PublicAttachment => ({
  id: idOf(`picture of ${title}`),
  kind: 'image',
  fileName: '读书会现场.png',
  mimeType: 'image/png',
  byteSize: 420_000,
  status: 'ready',
  publicUrl: pictureUrl('book', title),
  visibility: 'preview',
});

/**
 * An id is made from the row's place in the list, so a row put in the middle gives those after it
 * other ids. Offers and pictures are named after the title instead, so two paid rows need
 * different titles. Only a row with a fifth entry gets an offer and a preview picture; the rest
 * have `paid: null` and no attachments.
 */
const createUnpublishedPosts = ({ accounts, communities, startedAt }: World): UnpublishedPost[] =>
  OF_LIN.map(([status, daysAgo, title, body, paidBody], i) => ({
    id: idOf(`unpublished post ${i}`),
    communityId: communities.reading.id,
    authorId: accounts.lin.id,
    status,
    title,
    body,
    contentColumn: '',
    featured: false,
    createdAt: timeText(startedAt - daysAgo * DAY_MS),
    likes: { by: new Set(), others: 0 },
    saves: { by: new Set(), others: 0 },
    attachments: paidBody ? [previewPicture(title)] : [],
    paid: paidBody
      ? { offerId: idOf(`offer of ${title}`), diamondAmount: 600, priceMinor: 600, protectedBody: paidBody }
      : null,
  }));

export function mayEditPost(
  { communities }: World,
  { authorId, communityId }: Post,
  account: Account,
): boolean {
  // Someone who isn't a member has no capabilities here, which leaves authorship as the only way
  // in. The community itself has to exist.
  const { capabilities = [] } = membershipOf(communities.byId(communityId)!, account.id) ?? {};
  return authorId === account.id || capabilities.includes('content.manage');
}

/**
 * An unknown id and a post that the account may not edit both give undefined, so a caller can't
 * tell one from the other.
 */
export const unpublishedPostFor = (world: World, id: string, account: Account): UnpublishedPost | undefined =>
  world.unpublishedPosts.find((post) => post.id === id && mayEditPost(world, post, account));

declare module '../world' {
  interface World {
    unpublishedPosts: UnpublishedPost[];
  }
}

addToWorld('unpublishedPosts', createUnpublishedPosts);
