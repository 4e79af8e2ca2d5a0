/*
 * Checks the functions that read server replies for the iOS lists, and the lines of text made from
 * them. The fixtures are small valid replies, each handed to a shared helper together with its
 * reader. The tables after them alter single values, to show which replies are refused as a whole
 * and which only lead to a placeholder in the text.
 */
import { expect, test } from 'vitest';

import { testReader } from '../core/testing/replies';
import { readBlockedPage } from './blocked/blockedUsers';
import { activityLine, courseLine, readCatalogPage } from './catalog/catalogEntry';
import { readAskedFeedPage } from './plaza/feedPage';
import { readPostStanding, readToggle } from './plaza/interactionReplies';
import { iosPlazaPriceLabel } from './plaza/iosPlazaPriceLabel';
import { parseSavedPosts, readRemovedSave } from './savedPosts/savedPosts';
import { readClearedHistory, readSearchDiscovery, readSearchResults } from './search/searchReplies';

/**
 * Some readers return a bare list and others a page with items; this lets both be tested alike.
 */
const itemsOf = <Item>(list: Item[] | { items: Item[] }) => (Array.isArray(list) ? list : list.items);

const feedItem = {
  submissionId: 's',
  subjectType: 'post',
  subjectId: 'p',
  title: '题',
  publisher: { userId: 'u', nickname: '林' },
  community: { id: 'c', name: '社', avatarUrl: '/a.png' },
  href: '/posts/p',
  coverUrl: '/c.png',
  publishedAt: '2026-01-01T00:00:00Z',
};
/**
 * Its id has to match the postId around it; one case below pairs it with "q" and expects a
 * refusal.
 */
const post = { id: 'p', title: '题', body: '文', author: { nickname: '林' } };
/**
 * The figures describe page 1 of 1 with a total that follows the items. `more` comes last, so a
 * case can break one figure and leave the rest consistent.
 */
const savedPage = (items: unknown[], more = {}) => ({
  items,
  total: items.length,
  page: 1,
  pageSize: 10,
  pageCount: 1,
  ...more,
});
/**
 * The smallest entry in use here: an empty description is fine, and category and counts may be
 * missing.
 */
const entry = { id: 'c', title: '课', description: '' };

testReader('the feed', (reply) => readAskedFeedPage(reply, 1), {
  items: [feedItem],
  page: 1,
  pageSize: 20,
  total: 1,
});
testReader('a toggle', readToggle, { active: true, count: 1 });
testReader('a post read back', (reply) => readPostStanding(reply, 'p', 'c'), {
  id: 'p',
  communityId: 'c',
  likedByMe: true,
  savedByMe: false,
  likeCount: 1,
});
testReader('results', (reply) => readSearchResults(reply).items, {
  items: [{ kind: 'post', id: 'p_1', title: '题', excerpt: '' }],
});
testReader('discovery', readSearchDiscovery, {
  history: ['读书'],
  popular: [{ query: '徒步', searchCount: 3 }],
});
testReader('a cleared history', readClearedHistory, { cleared: true, count: 1 });
// The second item has no post any more. Null is accepted there and must not spoil the page.
testReader(
  'saved posts',
  (reply) => parseSavedPosts(reply, 1, 10),
  savedPage([
    { postId: 'p', post },
    { postId: 'q', post: null },
  ]),
);
testReader('a removed save', (reply) => readRemovedSave(reply, 'p'), { postId: 'p', saved: false });
// An empty nickname is accepted.
testReader('blocked users', (reply) => itemsOf(readBlockedPage(reply)), {
  items: [{ userId: 'u', nickname: '' }],
});
testReader(
  'the catalogue',
  (reply) => itemsOf(readCatalogPage(reply)),
  { items: [{ ...entry, category: '写作', lessonCount: 1, learnerCount: 2 }] },
  [entry],
);

// The two messages separate the kinds of fault. Figures that don't fit together and a repeated
// postId fail as list data, while a post under the wrong id or one with a protected body fails as
// content.
test.each([
  [savedPage([], { total: 1 }), '收藏列表数据'],
  [savedPage([], { pageCount: 0 }), '收藏列表数据'],
  [savedPage([], { page: 3 }), '收藏列表数据'],
  [
    savedPage([
      { postId: 'p', post },
      { postId: 'p', post },
    ]),
    '收藏列表数据',
  ],
  [savedPage([{ postId: 'q', post }]), '收藏内容'],
  [savedPage([{ postId: 'p', post: { ...post, paidContent: { protectedBody: '密' } } }]), '收藏内容'],
])('%j is no answer to the third page of saved posts', (reply, what) => {
  expect(() => parseSavedPosts(reply, 3, 10)).toThrow(`${what}未能确认，请重新读取`);
});

// The first case has only trailing spaces in a term, the second only a negative count; the other
// list is empty, so nothing else can cause the refusal.
test.each([
  { history: ['书  '], popular: [] },
  { history: [], popular: [{ query: '徒步', searchCount: -1 }] },
])('one bad term spoils the discovery %j', (reply) => {
  expect(() => readSearchDiscovery(reply)).toThrow('未能正确读取');
});

// Bad values in an entry don't reject it. A start that is no date becomes a placeholder, and a
// negative learner count drops out of the line, which the anchors prove. Zero lessons is a real
// count and is shown. The pattern for the online case leaves day and hour open, so it holds in any
// time zone.
test.each([
  [activityLine, { startsAt: 'soon' }, '线下活动 · 时间待公布'],
  [
    activityLine,
    { mode: 'online', startsAt: '2026-06-15T12:00:00Z', location: '会议室' },
    /^线上活动 · 2026.+:\d\d · 会议室$/,
  ],
  [courseLine, { lessonCount: -1, learnerCount: -1 }, /^课节待公布$/],
  [courseLine, { lessonCount: 0, learnerCount: 12 }, '0 节 · 12 人学习'],
])('the line of a catalogue entry, case %#', (lineOf, fields, line) => {
  // A plain string only has to occur in the line, while the anchored patterns cover it from end to
  // end. The reader is given a bare list here, without a page around it.
  expect(lineOf(itemsOf(readCatalogPage([{ ...entry, ...fields }]))[0]!)).toMatch(line);
});

// Null means no label, for content that is plainly free. Data that contradicts itself, such as
// free with a price of 100, or paid with a range of 0 to 0, is shown as unconfirmed. Amounts are
// in hundredths, so 1905 gives ¥19.05. In the last case a diamond amount of 0 isn't replaced by
// the price beside it.
test.each([
  [{ isPaid: false, priceMinor: 0, diamondAmount: null }, 'course', null],
  [{ isPaid: false, priceMinor: 100 }, 'course', '价格待确认'],
  [{ priceMinor: 100 }, 'course', '价格待确认'],
  [{ isPaid: true, priceMinor: 1905 }, 'course', '¥19.05'],
  [{ isPaid: true, minPriceMinor: 1000, maxPriceMinor: 2500 }, 'activity', '¥10.00–¥25.00'],
  [{ isPaid: true, minPriceMinor: 0, maxPriceMinor: 0 }, 'activity', '价格待确认'],
  [{ isPaid: true, diamondAmount: 1200 }, 'post', '1,200 钻石'],
  [{ isPaid: true, diamondAmount: 0, priceMinor: 100 }, 'post', '价格待确认'],
])('the price of %j as %s', (metadata, type, label) => {
  expect(iosPlazaPriceLabel(metadata, type)).toBe(label);
});
