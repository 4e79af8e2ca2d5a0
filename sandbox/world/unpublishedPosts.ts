import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Post } from './posts';
import { DAY_MS, timeText } from './time';

/** A post that only its author sees. It stands apart from `world.posts`, so that no list of others shows it. */
export interface UnpublishedPost extends Post {
  status: 'draft' | 'hidden';
}

/** With these, `lin` has more than a page of posts. */
const OF_LIN: [UnpublishedPost['status'], daysAgo: number, title: string, body: string][] = [
  [
    'draft',
    1,
    '冬天的共读书单（还在挑）',
    '想选三本不太厚的，一本小说，一本随笔，再加一本诗。小说已经定了，另外两本还在犹豫。',
  ],
  ['draft', 4, '', '昨天散场以后有人问：读不完的书要不要硬读。先记在这里，改天好好写。'],
  ['hidden', 9, '周日场地临时改到二楼', '一楼在修水管，这周改到二楼靠窗的长桌。已经改回去了，这条先收起来。'],
  ['draft', 16, '给第一次带读的人', ''],
  ['hidden', 40, '转让两张话剧票', '票已经转出去了，谢谢大家。'],
  ['draft', 75, '借书角的规矩', '一次一本，两周归还，书里夹一张纸条，写一句你读到哪里停下来了。'],
];

const createUnpublishedPosts = ({ accounts, communities, startedAt }: World): UnpublishedPost[] =>
  OF_LIN.map(([status, daysAgo, title, body], i) => ({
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
    attachments: [],
    paid: null,
  }));

declare module '../world' {
  interface World {
    unpublishedPosts: UnpublishedPost[];
  }
}

addToWorld('unpublishedPosts', createUnpublishedPosts);
