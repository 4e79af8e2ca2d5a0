import { recordOf } from '../core/json';
import { checkedPage } from '../core/paging/checkedPage';
import { readEntries } from '../core/paging/listReply';
import { readMemberAccess } from '../core/session/memberAccess';
import { testReader } from '../core/testing/replies';
import { readDirectoryCommunity } from './directory/directoryCommunity';
import { type CommunityContent, type ContentKind, contentKinds, readContent } from './home/communityContent';
import { readHomeView } from './home/homeCommunity';
import { readRankingPage } from './rankings/rankingPage';

const identify = ({ id }: { id: string }) => id;
const readPage = <T extends { id: string }>(reply: unknown, read: Parameters<typeof readEntries>[1]) =>
  checkedPage<T>(readEntries(reply, read), 1, 10, identify, 'exact');
const pageWith = (...items: unknown[]) => ({ items, total: 12, page: 1, pageSize: 10 });

const community = {
  id: 'c',
  numericId: 3120,
  name: '城南读书会',
  description: '每月共读一本书。',
  memberCount: 12,
  joinFeeMinor: 0,
};
const uncounted = { numericId: null, memberCount: null };
testReader(
  'a page of communities',
  (reply) => readPage(reply, readDirectoryCommunity),
  pageWith({ ...community, currentUserRole: 'owner' }, { ...community, id: 'd' }),
  pageWith({ ...community, ...uncounted }),
);

const currentCommunity = { communityId: 'c', membershipRole: 'admin', capabilities: ['content.publish'] };
const access = { userId: 'lin', contextVersion: '1', currentCommunity };
testReader('what a member may do', readMemberAccess, access, null);

testReader(
  'the home of a community',
  (reply) => {
    const { home, member } = recordOf(reply);
    return readHomeView(home, member, { communityId: 'c', accountId: 'lin' });
  },
  {
    home: {
      ...community,
      planName: '成长版',
      contentColumns: ['共读'],
      joinMode: 'direct',
      joinAgreement: '不剧透。',
    },
    member: access,
  },
  { home: { ...community, ...uncounted }, member: { userId: 'lin' } },
);

const content = {
  id: 'x',
  communityId: 'c',
  title: '旧书店要关了',
  body: '开了三十一年。',
  description: '带三本来。',
  author: { id: 'wen', nickname: '温爷爷' },
  featured: true,
  contentColumn: '闲聊',
  likeCount: 3,
  commentCount: 1,
  startsAt: '2026-03-07T06:00:00Z',
  registrationCount: 2,
  lessonCount: 6,
  learnerCount: 40,
  priceMinor: 1990,
};
for (const kind of Object.keys(contentKinds) as ContentKind[]) {
  const read = (entry: Parameters<typeof readContent>[1]) => ({ ...readContent(kind, entry), record: null });
  testReader(
    `a page of ${kind} cards`,
    (reply) => readPage<CommunityContent>(reply, read),
    pageWith(content),
  );
}

testReader('a ranking', (reply) => readRankingPage(reply, 'active', 1), {
  kind: 'active',
  metricVersion: 'community-ranking-v1',
  page: 1,
  pageSize: 10,
  pageCount: 2,
  total: 12,
  window: { endedAt: '2026-03-31T16:00:00Z' },
  coldStart: false,
  methodology: { summary: '按近 30 天计算。' },
  items: [community, { ...community, ...uncounted, id: 'd' }].map((ranked, index) => ({
    kind: 'active',
    rank: index + 1,
    community: ranked,
    metrics: { qualifiedActivityPoints: 8200 },
  })),
});
