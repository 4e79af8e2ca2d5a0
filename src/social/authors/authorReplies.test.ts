import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { joinedText, readAuthorProfile } from './authorProfile';
import { checkedAuthorWorks } from './authorWorks';

const idOf = (number: number) => `0b8f2c1e-7a53-4d0e-9c65-${String(number).padStart(12, '0')}`;
const author = idOf(1);

const profile = { id: author, nickname: '沈砚秋', bio: '', avatarUrl: '/a.png', memberSince: '2025-03-07' };
const bareProfile = { id: author, nickname: '沈砚秋', bio: null, avatarUrl: null };
testReader('a profile', (reply) => readAuthorProfile(reply, author), profile, bareProfile);

const work = (number: number, more: object = {}) => ({
  submissionId: idOf(number),
  subjectId: idOf(number + 100),
  subjectType: 'post',
  title: '旧书店要关了',
  excerpt: '',
  publisher: { userId: author, nickname: '沈砚秋' },
  community: { id: idOf(900), name: '城南读书会' },
  coverUrl: '/c.png',
  ...more,
});
const page = (more: object = {}) => ({
  contractVersion: 'author-public-works-v1',
  visibility: 'approved_public',
  authorId: author,
  subjectType: 'post',
  items: [work(1), work(2)],
  total: 12,
  page: 2,
  pageSize: 10,
  pageCount: 2,
  ...more,
});
const read = (reply: unknown, asked = 2) => checkedAuthorWorks(reply, author, 'post', asked);
testReader(
  'a page of works',
  (reply) => {
    const { items, ...rest } = read(reply);
    return { ...rest, items: items.map((item) => ({ ...item, badges: null })) };
  },
  page(),
  page({ items: [work(1, { coverUrl: null })] }),
);

test('a page behind the end is the last one', () => {
  expect(read(page(), 5).page).toBe(2);
  expect(read(page({ items: [], total: 0, page: 1, pageCount: 1 })).items).toEqual([]);
});

test.each([
  ['of another contract', { contractVersion: 'author-public-works-v2' }],
  ['that not everyone may see', { visibility: 'members' }],
  ['of another kind', { subjectType: 'all' }],
  ['too large', { pageSize: 51, pageCount: 1, page: 1 }],
  ['with another count of pages', { pageCount: 3 }],
  ['that was not asked for', { page: 1 }],
  ['with more works than there are', { total: 1, page: 1, pageCount: 1 }],
  ['with a work of someone else', { items: [work(1, { publisher: { userId: idOf(2), nickname: '' } })] }],
  ['with an activity among the posts', { items: [work(1, { subjectType: 'activity' })] }],
  ['with the same work twice', { items: [work(1), work(1)] }],
])('a page %s is refused', (_, more) => {
  expect(() => read(page(more))).toThrow('作品数据未能正确读取，请重试');
});

test('the day of joining is told in the phone’s own time, if it is known', () => {
  expect(joinedText('2025-03-07T12:00:00')).toBe('加入于 2025/3/7');
  expect(joinedText('soon')).toBe('加入时间暂未提供');
});
