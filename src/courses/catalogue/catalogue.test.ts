import { expect, test } from 'vitest';

import { validateAndroidListPage } from '../../core/paging/listReply';
import { testReader } from '../../core/testing/replies';
import { readAndroidCatalogItem } from './catalogueItem';
import { createAndroidPublicCatalogClient } from './createAndroidPublicCatalogClient';

const idOf = (number: number) => `0b8f2c1e-7a53-4d0e-9c65-${String(number).padStart(12, '0')}`;
const community = idOf(900);
const course = (number: number) => ({
  id: idOf(number),
  communityId: community,
  title: '读懂一首诗',
  description: '',
  priceMinor: 1990,
  lessonCount: 12,
  learnerCount: 305,
});
const activity = {
  ...course(1),
  mode: 'offline',
  location: '城南图书馆三楼',
  startsAt: '2026-03-07T06:00:00.000Z',
  tickets: [{ priceMinor: 0 }, { priceMinor: 3000 }],
};

testReader('a list', validateAndroidListPage, { items: [], total: 0 }, [], { items: [1], total: 1 });
const noDetails = { ...course(1), priceMinor: null };
testReader('a course', (reply) => readAndroidCatalogItem(reply, 'courses'), course(1), noDetails);
testReader('an activity', (reply) => readAndroidCatalogItem(reply, 'activities'), activity);

test('a first page that lacks its records is refused, a later one may be empty', () => {
  expect(() => validateAndroidListPage({ items: [], total: 5 })).toThrow('内容信息暂不完整，请重新加载');
  expect(validateAndroidListPage({ items: [], total: 5 }, 2)).toEqual({ items: [], total: 5 });
});

test('a course and an activity say what is known of them', () => {
  expect(readAndroidCatalogItem(course(1), 'courses').details).toEqual([
    '课程标价 ¥19.90',
    '12 节课',
    '305 人学习',
  ]);
  expect(readAndroidCatalogItem(activity, 'activities').details).toEqual([
    '线下活动',
    '城南图书馆三楼',
    expect.stringMatching(/^开始时间：2026年03月07日 \d\d:00$/),
    '免费起 · 最高 ¥30.00',
  ]);
  const bare = { ...activity, mode: '', location: ' ', startsAt: 'soon', tickets: [{ priceMinor: 0 }] };
  expect(readAndroidCatalogItem(bare, 'activities').details).toEqual([
    '活动形式待确认',
    '地点待确认',
    '时间待确认',
    '免费票种',
  ]);
});

function catalogue() {
  const sent: string[] = [];
  const state = { current: true, reply: {} as unknown };
  const client = createAndroidPublicCatalogClient({
    accountId: 'lin',
    token: 't',
    isCurrent: () => state.current,
    request: async (path) => {
      sent.push(path);
      return state.reply;
    },
  });
  const read = (page: number, ids: number[], more: object = {}) => {
    state.reply = { items: ids.map(course), total: 5, page, pageSize: 2, ...more };
    return client.page('courses', page, 2);
  };
  return { client, read, sent, state };
}

test('the pages of a list fit together', async () => {
  const { read } = catalogue();
  expect((await read(1, [1, 2])).items).toHaveLength(2);
  await expect(read(2, [2, 3])).rejects.toThrow('课程列表出现重复，请重试或刷新列表');
  await read(1, [8, 9]);
  await read(2, [2, 3]);
  await read(2, [2, 3]);
  expect((await read(3, [4])).total).toBe(5);
  await expect(read(2, [2, 2])).rejects.toThrow('课程记录重复，请重试本页或刷新列表');
  await expect(read(2, [2])).rejects.toThrow('课程数量不一致，请重试或刷新列表');
  await expect(read(2, [2, 3], { page: '2' })).rejects.toThrow('课程列表暂时不完整，请重新加载');
});

test('the catalogue asks for what was chosen, and only while it is wanted', async () => {
  const { client, sent, state } = catalogue();
  state.reply = { items: [{ ...activity, communityId: idOf(901) }], total: 1, page: 1, pageSize: 10 };
  const foreign = client.page('activities', 1, 10, undefined, community);
  await expect(foreign).rejects.toThrow('筛选结果与所选社群不一致，请重新加载');

  state.reply = { items: [{ id: community, name: ' 读书会 ' }], total: 1, page: 1, pageSize: 10 };
  expect((await client.communities(1, 10)).items).toEqual([{ id: community, name: '读书会' }]);
  expect(sent).toEqual([
    `/activities/page?page=1&pageSize=10&communityId=${community}`,
    '/me/communities/page?page=1&pageSize=10',
  ]);

  await expect(client.page('courses', 0, 10)).rejects.toThrow('目录参数无效，请重新进入');
  const late = client.communities(1, 10);
  state.current = false;
  await expect(late).rejects.toThrow('本次目录加载已取消，请重试');
  await expect(client.communities(1, 10)).rejects.toThrow('本次目录加载已取消，请重试');
  expect(sent).toHaveLength(3);
});
