import { beforeEach, expect, test } from 'vitest';

import { API_URL, apiRequest } from '../../../core/api';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { publishStorageIdentity } from '../../../core/session/publishStorage';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { authoringCreationPayload, type CreationKind } from './authoringCreationPayload';
import {
  type AuthoringCreationOptions,
  createAuthoringCreationRecovery,
} from './createAuthoringCreationRecovery';
import { readCreatedSubject } from './readCreatedSubject';

const POST = 'POST /communities/{id}/courses';
const LOOKUP = 'GET /communities/{id}/courses/creation';
const heading = { title: '给孩子读唐诗', description: '每次只读一首。', status: 'draft' };
const ticket = { name: '标准票', priceMinor: 0, capacity: 30 };
const BODIES = {
  course: { ...heading, priceMinor: 0, chapters: [] },
  activity: {
    ...heading,
    mode: 'offline',
    location: '城南书店',
    startsAt: '2030-05-01T06:00:00.000Z',
    endsAt: '2030-05-01T09:00:00.000Z',
    registrationEndsAt: '2030-05-01T04:00:00.000Z',
    waitlistEnabled: true,
    registrationFields: [],
    tickets: [ticket],
  },
};

let sandbox: ReturnType<typeof connectSandbox>;
let owner: { accountId: string; communityId: string; token: string; apiUrl: string; kind: CreationKind };
beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const ids = { accountId: accounts.lin.id, communityId: communities.reading.id };
  owner = { ...ids, token: await sandbox.signIn(), apiUrl: API_URL, kind: 'course' };
});

const open = (changes: Partial<AuthoringCreationOptions> = {}) =>
  createAuthoringCreationRecovery({
    ...owner,
    enabled: true,
    storage,
    request: apiRequest,
    createKey: createAndroidSecureUuid,
    isCurrent: () => true,
    ...changes,
  });
const keysOf = (prefix: string) => publishStorageIdentity({ ...owner, prefix });

test.each(['activity', 'course'] as const)('one %s is created, wherever the app is killed', (kind) => {
  async function client({ sandbox: { world }, account, token }: Life) {
    const { openAuthoringCreation } = await import('./openAuthoringCreation');
    const communityId = world.communities.reading.id;
    return openAuthoringCreation(kind, { accountId: account.id, token, communityId, isCurrent: () => true });
  }
  const FOUND = { empty: 'nothing', pending: 'pending', confirmed: 'done' } as const;
  return surviveCrashes({
    write: async (life) => (await client(life)).create(BODIES[kind]),
    restart: async (life) => {
      const { restore, lookup } = await client(life);
      return FOUND[(await lookup().catch(restore)).stage];
    },
    effects: ({ world }) =>
      [...world.activities.all, ...world.courses.all].filter(({ title }) => title === heading.title).length,
  });
});

test('only the client that has seen the result may forget it, and the next creation has a new key', async () => {
  const first = await open().create(BODIES.course);
  const key = first.record!.creationRequestKey;
  const later = open();
  expect(await later.restore()).toMatchObject({ stage: 'pending', record: { subjectId: first.subject!.id } });
  await expect(later.assertNoPending()).rejects.toThrow('请先核对原创建结果，记录已保留');
  await expect(later.acknowledge(key)).rejects.toThrow('请先核对原创建结果，再开始下一次创建');
  await later.lookup();
  await later.acknowledge(key);
  await later.create(BODIES.course);
  expect(sandbox.sent(POST).map((request) => request.key === key)).toEqual([true, false]);
});

test.each(['ownerUserId', 'communityId', 'status'])(
  'a reply with a wrong %s confirms nothing',
  async (change) => {
    for (const route of [POST, LOOKUP]) sandbox.faults.once(route, { change, to: 'another' });
    const client = open();
    expect((await client.create(BODIES.course)).stage).toBe('pending');
    await expect(client.lookup()).rejects.toThrow('原创建结果与当前账号或社群不符，记录已保留');
    expect((await client.lookup()).stage).toBe('confirmed');
  },
);

test('two forms at once send one creation', async () => {
  const first = open().create(BODIES.course);
  await expect(open().create(BODIES.course)).rejects.toThrow('正在核对原创建请求，请勿重复操作');
  await first;
  expect(sandbox.sent(POST)).toHaveLength(1);
});

test.each([
  ['authoring-create', 'key', '原创建记录无法读取'],
  ['authoring-create', 'legacyKey', '旧版本机记录的所属服务尚未确认'],
  ['publish-attempt', 'key', '存在旧版无请求键的创建记录'],
  ['publish-attempt', 'legacyKey', '存在旧版无请求键的创建记录'],
] as const)('an odd value under the %s %s blocks and stays', async (prefix, name, sentence) => {
  await storage.write(keysOf(prefix)[name], '{"version":2}');
  await expect(open().create(BODIES.course)).rejects.toThrow(sentence);
  expect(await storage.read(keysOf(prefix)[name])).toBe('{"version":2}');
  expect(sandbox.sent('POST')).toEqual([]);
});

/** The app goes to the background as soon as the phone has written something down. */
function leavingEarly(): Partial<AuthoringCreationOptions> {
  let isHere = true;
  const write = (key: string, text: string) => storage.write(key, text).then(() => void (isHere = false));
  return { storage: { ...storage, write }, isCurrent: () => isHere };
}

test.each<[string, () => Partial<AuthoringCreationOptions>]>([
  ['暂不能提交新活动或课程', () => ({ enabled: false })],
  ['暂时无法建立安全创建请求', () => ({ createKey: () => '' })],
  ['账号或服务已变化', () => ({ isCurrent: () => sandbox.log.length === 0 })],
  ['账号或服务已变化', leavingEarly],
  ['未获得授权', () => ({ communityId: sandbox.world.communities.choir.id })],
])('nothing is recorded or sent after "%s"', async (sentence, changes) => {
  await expect(open(changes()).create(BODIES.course)).rejects.toThrow(sentence);
  expect((await open().restore()).stage).toBe('empty');
  expect(sandbox.sent('POST')).toEqual([]);
});

const nested = (depth: number): unknown => (depth === 0 ? 1 : [nested(depth - 1)]);

test.each<[CreationKind, object, string]>([
  ['activity', { chapters: [] }, '创建资料包含不支持的字段'],
  ['activity', { tickets: Array(11).fill(ticket) }, '请检查活动时间、地点和票种'],
  ['activity', { tickets: [{ ...ticket, capacity: 0 }] }, '请检查票种名称、价格和名额'],
  ['course', { title: '诗  ' }, '请检查名称、介绍和保存方式'],
  ['course', { priceMinor: 100_000_001 }, '请检查课程价格和章节'],
  ['course', { coverUrl: undefined }, '创建资料不完整'],
  ['course', { chapters: nested(16) }, '草稿层级过多'],
])('the body of a new %s with %j is refused', (kind, changes, sentence) => {
  expect(() => authoringCreationPayload(kind, { ...BODIES[kind], ...changes })).toThrow(sentence);
});

const ID = '3f2b8a10-5c4d-4e6f-8a7b-9c0d1e2f3a4b';
testReader(
  'a created course',
  (reply) => readCreatedSubject(reply, { accountId: ID, communityId: ID, kind: 'course', subjectId: null }),
  { id: ID, communityId: ID, ownerUserId: ID, title: '慢读', status: 'draft' },
);
