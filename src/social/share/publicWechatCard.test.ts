import { expect, test } from 'vitest';

import { PRODUCTION_WEB_ORIGIN as origin } from '../../core/settings';
import { publicWechatCard } from './publicWechatCard';
import { readCurrentPublicWechatCard } from './readCurrentPublicWechatCard';

const idOf = (number: number) => `0b8f2c1e-7a53-4d0e-9c65-${String(number).padStart(12, '0')}`;
const entry = (number = 1) => ({
  submissionId: idOf(1000 + number),
  subjectType: 'post',
  subjectId: idOf(number),
  title: ' 雨天适合读的五本薄书 ',
  approvedAt: '2026-01-02T03:04:05Z',
  href: `/posts/${idOf(number)}`,
});
const now = Date.parse('2026-02-01T00:00:00Z');

test('a card has the public address and no more of the post than its title', () => {
  const card = {
    title: '雨天适合读的五本薄书',
    description: 'Zentrova公开图文，请在页面查看详情；受限内容仍需授权。',
    url: `${origin}/posts/${idOf(1)}`,
  };
  expect(publicWechatCard(entry(), origin, now)).toEqual(card);
  const absolute = {
    ...entry(),
    href: card.url,
    status: 'approved',
    title: `${' '.repeat(118)}雨天适合读的五本薄书`,
  };
  expect(publicWechatCard(absolute, `${origin}/`, now)).toEqual(card);
});

test.each<[string, object, string?]>([
  ['an entry in review', { status: 'pending' }],
  ['an entry without a status of its own', { status: null }],
  ['an approval in the future', { approvedAt: '2026-02-01T00:00:01Z' }],
  ['a title that is too long', { title: `${'读'.repeat(127)}  ` }],
  ['a title that turns the writing round', { title: '好\u202e书' }],
  ['the address of another post', { href: `/posts/${idOf(2)}` }],
  ['an address with a query', { href: `/posts/${idOf(1)}?from=plaza` }],
  ['an address elsewhere', { href: `https://example.com/posts/${idOf(1)}` }],
  ['another kind', { subjectType: 'constructor' }],
  ['a build for another site', {}, 'https://test.example.com'],
  ['a site with a path', {}, `${origin}/app`],
])('%s gives no card', (_, change, webUrl = origin) => {
  expect(publicWechatCard({ ...entry(), ...change }, webUrl, now)).toBeNull();
});

type Page = { items: object[]; total: number; page?: number };
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => entry(first + i));

function scan(pages: Page[], wanted = 60) {
  const asked: string[] = [];
  const card = readCurrentPublicWechatCard({
    target: entry(wanted),
    token: 't',
    webUrl: origin,
    signal: new AbortController().signal,
    isCurrent: () => true,
    request: async (path) => {
      asked.push(path);
      return { page: asked.length, pageSize: 50, ...pages[asked.length - 1] };
    },
  });
  return { card, asked };
}

test('the item is looked for page by page', async () => {
  const { card, asked } = scan([
    { items: range(1, 50), total: 120 },
    { items: range(51, 100), total: 120 },
  ]);
  expect((await card)?.url).toBe(`${origin}/posts/${idOf(60)}`);
  expect(asked).toEqual([
    '/plaza?subjectType=post&page=1&pageSize=50',
    '/plaza?subjectType=post&page=2&pageSize=50',
  ]);
});

test.each<[string, Page[], number]>([
  ['ends before it', [{ items: range(1, 20), total: 20 }], 1],
  [
    'has it behind the fifth page',
    [1, 51, 101, 151, 201].map((n) => ({ items: range(n, n + 49), total: 900 })),
    5,
  ],
  [
    'changes its length',
    [
      { items: range(1, 50), total: 120 },
      { items: range(51, 100), total: 121 },
    ],
    2,
  ],
  ['answers another page', [{ items: range(51, 100), total: 120, page: 2 }], 1],
  ['has it twice', [{ items: [entry(600), { ...entry(600), submissionId: idOf(7) }], total: 2 }], 1],
  ['repeats an entry', [{ items: [entry(1), entry(1)], total: 2 }], 1],
  ['has fewer entries than it counts', [{ items: [], total: 3 }], 1],
])('a list that %s gives no card', async (_, pages, requests) => {
  const { card, asked } = scan(pages, 600);
  expect(await card).toBeNull();
  expect(asked).toHaveLength(requests);
});
