/*
 * Checks the capability reader and the client that synchronises it, against a simulated server
 * whose replies can be refused, lost or altered. The central rule under test is that one
 * synchronisation is sent at most once until its outcome is known. Failures after sending must
 * leave a stored record that bars a repeat, while failures before sending must leave none. The
 * last test drives the same client through crashes and restarts.
 */
import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { invoicingScene, setupOf } from '../../testing/invoicingScene';
import { createManagedInvoiceCapabilityClient } from './createManagedInvoiceCapabilityClient';
import { readInvoiceCapability } from './invoiceCapability';

const SYNC = 'POST /invoice-management/communities/{id}/capability/sync';

/**
 * One value fills all four time fields, so a single argument makes every time valid, null or
 * malformed together.
 */
const capabilityAt = (time: string | null | undefined) => ({
  merchantProfileId: 'm1',
  status: 'ENABLED',
  authorizationMode: 'TENCENT_AUTOMATIC',
  ordinaryAuthorized: true,
  specialAuthorized: false,
  securityExpiresAt: time,
  resourceExpiresAt: time,
  lastSyncedAt: time,
  lastSuccessfulSyncAt: time,
});
const read = (reply: unknown) => readInvoiceCapability(reply, 'm1');
testReader('an invoice capability', read, capabilityAt('2026-05-01T08:00:00.000Z'), capabilityAt(null), null);

// The reader accepts null but not a missing field, at most three fraction digits, and only the Z
// suffix. These cases break one of those rules each.
test.each([undefined, '2026-05-01T08:00:00.0000Z', '2026-05-01T08:00:00+08:00'])(
  'the time %s is refused',
  (time) => {
    expect(() => read(capabilityAt(time))).toThrow('开票授权同步时间无法核对，请重新查询');
  },
);

/**
 * The returned sync is bound to the snapshot of this first inspection, so a test can change the
 * server's state in between and see a stale snapshot refused.
 */
async function seenCapability() {
  const scene = await invoicingScene();
  const client = createManagedInvoiceCapabilityClient(scene.ports);
  const { snapshot } = await client.inspect();
  return { ...scene, client, sync: () => client.sync(snapshot) };
}

// In each case the request has gone out before the fault shows, so the client can't treat it as
// unsent. The last two get an answer back, but one lacks its sync time and the other names
// merchant m2.
test.each([
  [{ refuse: 401 }, '登录已过期，请重新登录后查询原同步结果'],
  [{ refuse: 409 }, '经营主体或开票授权状态已变化，请重新查询'],
  [{ lost: 'after' }, '开票授权请求未能确认，请查询原同步结果，不要重复同步'],
  [{ change: 'lastSyncedAt', to: null }, '同步结果不完整，只能查询原结果'],
  [{ change: 'merchantProfileId', to: 'm2' }, '开票授权与当前商户不一致或状态无法识别，请重新查询'],
] as const)('after %j nothing is synchronised again', async (fault, sentence) => {
  const expired = watchSessionExpiry();
  const { client, sync, faults, sent } = await seenCapability();
  faults.once(SYNC, fault);
  await expect(sync()).rejects.toThrow(sentence);
  await expect(sync()).rejects.toThrow('原同步结果尚未确认，只能查询，不能重复同步');
  // The second attempt was stopped by the stored record, so the server still counts one POST.
  expect([(await client.inspect()).pending, sent(SYNC).length]).toEqual([true, 1]);
  // Only the 401 sentence starts with 登录, so expiry is expected once in that case and zero times
  // in the others.
  expect(expired).toHaveBeenCalledTimes(sentence.startsWith('登录') ? 1 : 0);
});

test('an answer is settled only once the workspace shows the same', async () => {
  const { client, sync, faults, setup, stored } = await seenCapability();
  // The answer says special invoices are not authorised while the workspace still says they are,
  // so the two can't be matched and the record stays.
  faults.once(SYNC, { change: 'specialAuthorized', to: false });
  await expect(sync()).rejects.toThrow('同步结果尚未核对一致，只能查询原结果');
  // Once the workspace agrees with the stored answer, the next inspection settles it and removes
  // the record, leaving storage empty.
  Object.assign(setup.capability ?? {}, { specialAuthorized: false });
  expect([(await client.inspect()).confirmed, stored.size]).toEqual([true, 0]);
});

type Scene = Awaited<ReturnType<typeof seenCapability>>;

// The first two changes are caught before a record is written. The other three strike just after
// it is stored, when the client must notice the change, withdraw its own record and send nothing.
test.each<[string, (scene: Scene) => void]>([
  ['当前经营主体未就绪或受限，不能同步授权', ({ setup }) => (setup.merchant.riskStatus = 'frozen')],
  ['经营主体或权限已变化，请重新查询后核对', ({ revoke }) => revoke('data.export')],
  ['开票管理权限已变化，未发送同步', ({ afterStoring, revoke }) => afterStoring(() => revoke('data.export'))],
  ['账号或社群已变化', ({ afterStoring, stay }) => afterStoring(() => (stay.isCurrent = false))],
  ['主动同步尚未开放', ({ afterStoring, ports }) => afterStoring(() => (ports.enabled = false))],
])('what was never sent leaves no record: %s', async (sentence, happen) => {
  const scene = await seenCapability();
  happen(scene);
  await expect(scene.sync()).rejects.toThrow(sentence);
  expect([scene.sent(SYNC), scene.stored.size]).toEqual([[], 0]);
});

// The damage makes the text invalid JSON, then gives it an unknown version, then makes it name
// another merchant. Each is refused at a different check, and none may be tidied away, because the
// record could stand for a request that did go out.
test.each([
  [/^/, '[', '原同步记录无法读取，已保留；当前只能查询状态'],
  ['"version":1', '"version":2', '原同步记录与当前范围不一致，已保留，请联系支持人员'],
  [/(?<="merchantId":").{8}/, '00000000', '经营主体已变更，原同步记录已保留，不能同步新主体'],
])("a record that isn't this merchant's own stays as it is (%s)", async (part, damage, sentence) => {
  const { client, sync, faults, stored } = await seenCapability();
  // A lost request leaves a genuine record in storage for the test to damage; the rejection itself
  // is of no interest here.
  faults.once(SYNC, { lost: 'before' });
  await sync().catch(() => {});
  const [key, text] = [...stored][0]!;
  stored.set(key, text.replace(part, damage));
  await expect(client.inspect()).rejects.toThrow(sentence);
  expect(stored.get(key)).toBe(text.replace(part, damage));
});

test('a second synchronisation is refused while the first is under way', async () => {
  const { sync, sent } = await seenCapability();
  // Not awaited, so the first call still holds the lock when the second one starts.
  const first = sync();
  await expect(sync()).rejects.toThrow('已有同步正在处理，请先查询原结果');
  expect([(await first).confirmed, sent(SYNC).length]).toEqual([true, 1]);
});

test('a synchronisation survives a crash anywhere', () => {
  // A synchronisation counts only if its time is not before the start of this world. Without a
  // sync time the parse gives NaN, which makes the comparison false.
  const wasSynced = (sandbox: Life['sandbox']) =>
    Date.parse(setupOf(sandbox).capability?.lastSyncedAt ?? '') >= sandbox.world.startedAt;
  async function open({ sandbox, account, token }: Life) {
    const { merchantPorts } = await import('../../merchantPorts');
    const { createManagedInvoiceCapabilityClient: create } =
      await import('./createManagedInvoiceCapabilityClient');
    const communityId = sandbox.world.communities.reading.id;
    const client = create(merchantPorts({ accountId: account.id, communityId, token }, () => true));
    return { client, ...(await client.inspect()) };
  }
  return surviveCrashes({
    async write(life) {
      // With a record still pending, sync is called all the same and has to refuse, which tests
      // that a restart can't lead to a second request.
      const { client, snapshot, pending } = await open(life);
      // Nobody tries again who sees it settled.
      if (pending || !wasSynced(life.sandbox)) await client.sync(snapshot);
    },
    async restart(life) {
      const { pending, confirmed } = await open(life);
      return pending ? 'pending' : confirmed ? 'done' : 'nothing';
    },
    // A request that never took effect counts as zero; once one has, the number of POSTs shows
    // whether it was repeated.
    effects: (sandbox) => (wasSynced(sandbox) ? sandbox.sent(SYNC).length : 0),
  });
});
