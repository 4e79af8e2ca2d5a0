import { beforeEach, expect, test } from 'vitest';

import { openRecovery } from '../../activities/testing/openRecovery';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { failureMessage } from './deletionMessages';
import { readAndroidAccountDeletionReceipt } from './deletionReceipt';
import { openAccountDeletion } from './openAccountDeletion';

const GET = 'GET /me/account-deletion';
const POST = 'POST /me/account-deletion';
const UNCLEAR = '无法确认账号身份或注销状态，请稍后查询或联系平台核验。不会自动提交注销申请。';
const UNCONFIRMED = '注销未确认完成，请查询原申请状态或联系平台核验。不会自动重发申请。';

function handOver({ world }: Life['sandbox']): void {
  for (const member of world.communities.reading.members) member.role = 'member';
}

let stored: StoredValues;
let sandbox: ReturnType<typeof connectSandbox>;
let token: string;
beforeEach(async () => {
  setSecureStore(createMemoryStore((stored = new Map())));
  sandbox = connectSandbox();
  token = await sandbox.signIn();
  handOver(sandbox);
});

async function open() {
  const client = openAccountDeletion({ token, user: sandbox.world.accounts.lin, current: () => true });
  await client.refresh();
  return client;
}

async function ask() {
  const client = await open();
  await (await client.prepare('DELETE'))?.confirm();
  return client;
}

const receipt = {
  requestId: 'd1',
  status: 'completed',
  requestedAt: '2026-05-01T08:00:00Z',
  completedAt: '2026-05-02T08:00:00Z',
  retainedFinancialDataNotice: '',
};

function readOrTell(reply: unknown) {
  try {
    return readAndroidAccountDeletionReceipt(reply);
  } catch (error) {
    throw error instanceof TypeError ? error : new Error(failureMessage(error, false));
  }
}
testReader(
  'a deletion receipt',
  readOrTell,
  receipt,
  { ...receipt, status: 'failed', completedAt: null },
  null,
);

test.each([{ completedAt: null }, { requestId: ' d1' }, { status: 'failed', completedAt: undefined }])(
  'a receipt with %o is refused',
  (odd) => expect(() => readAndroidAccountDeletionReceipt({ ...receipt, ...odd })).toThrow('RECEIPT_INVALID'),
);

test("the member's registration stays while the deletion is processed, and goes once it is completed", async () => {
  sandbox.faults.once('POST /activities/{id}/register', { lost: 'before' });
  await openRecovery(sandbox, token, 0)
    .begin()
    .catch(() => undefined);
  const client = await ask();
  expect(client.snapshot().phase).toBe('processing');
  expect([...stored.values()].join()).toContain('林晓');

  sandbox.world.later.decide('account deletion');
  expect((await open()).snapshot().message).toBe('账号已注销，请退出当前账号。');
  expect([...stored.values()].join()).not.toContain('林晓');
});

test('a phone that did not ask says that its data is still there', async () => {
  await ask();
  sandbox.world.later.decide('account deletion');
  setSecureStore(createMemoryStore());
  expect((await open()).snapshot().message).toBe('账号已注销，本机报名资料仍待核对，请退出当前账号。');
});

test.each([
  [{ refuse: 401 }, '登录已失效，尚不能确认注销结果。请重新登录或联系平台核验，登录失效不代表注销成功。'],
  [{ refuse: 403 }, '当前账号暂不能提交注销申请，请联系平台核验。不会自动重发申请。'],
  [{ refuse: 409 }, '注销条件尚未确认，请先核对未完成交易和社群管理交接，或联系平台。不会自动重发申请。'],
  [{ lost: 'before' }, UNCONFIRMED],
] as const)('after %o this phone never offers the deletion again', async (fault, message) => {
  const expired = watchSessionExpiry();
  sandbox.faults.once(POST, fault);
  expect((await ask()).snapshot()).toEqual({ phase: 'unknown', receipt: null, message });
  expect((await ask()).snapshot()).toEqual({ phase: 'unknown', receipt: null, message: UNCLEAR });
  expect(expired).not.toHaveBeenCalled();
});

test('an attempt that could not be written down binds only its own client', async () => {
  setSecureStore({ ...createMemoryStore(), write: () => Promise.reject(new Error('full')) });
  const client = await ask();
  expect(client.snapshot().message).toBe(UNCONFIRMED);
  await client.refresh();
  expect(client.snapshot().phase).toBe('unknown');
  expect((await open()).snapshot().phase).toBe('ready');
  expect(sandbox.sent(POST)).toEqual([]);
});

test('only the exact word and the same identity lead to a confirmation', async () => {
  const client = await open();
  expect([await client.prepare('delete'), await client.prepare('DELETE ')]).toEqual([null, null]);
  sandbox.faults.once('GET /auth/me', { change: 'publicId', to: 'ZTV9' });
  expect(await client.prepare('DELETE')).toBeNull();
  expect(client.snapshot().message).toBe(UNCLEAR);
});

test('two clients with two presses each send one request', async () => {
  const both = [await (await open()).prepare('DELETE'), await (await open()).prepare('DELETE')];
  await Promise.all([...both, ...both].map(async (confirmation) => confirmation?.confirm()));
  expect(sandbox.sent(POST)).toHaveLength(1);
});

test.each([{ change: 'requestId', to: 'other' }, { answer: 'null' }])(
  'a receipt that is shown is not replaced by %o',
  async (fault) => {
    const client = await ask();
    const shown = client.snapshot().receipt;
    sandbox.faults.once(GET, fault);
    await client.refresh();
    expect(client.snapshot()).toEqual({ phase: 'unknown', receipt: shown, message: UNCLEAR });
  },
);

test('killed anywhere, the deletion is asked for once at most', () => {
  async function start({ account, token: session }: Life) {
    const fresh = await import('./openAccountDeletion');
    const client = fresh.openAccountDeletion({ token: session, user: account, current: () => true });
    await client.refresh();
    return client;
  }
  return surviveCrashes({
    async write(life) {
      handOver(life.sandbox);
      await (await (await start(life)).prepare('DELETE'))?.confirm();
    },
    async restart(life) {
      const { phase } = (await start(life)).snapshot();
      if (phase === 'ready') return 'nothing';
      return phase === 'processing' ? 'done' : 'pending';
    },
    effects: ({ sent }) => sent(POST).length,
  });
});
