import { expect, test } from 'vitest';

import type { Sandbox } from '../../../sandbox/sandbox';
import { API_URL, apiRequest } from '../../core/api';
import { hexCodePoints } from '../../core/journal/keySpellings';
import { saveAccessToken, securePaymentStorage as storage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { createRedemptionJournal } from './createRedemptionJournal';
import { createRedemptionWriteClient } from './createRedemptionWriteClient';
import { statusLine } from './form/recordLines';
import { openRedemptionClient } from './openRedemptionClient';
import { readChoicePage, readCodeChoice, readPromoterChoice, readTarget } from './redemptionChoices';
import {
  type RedemptionAction,
  redemptionFingerprint,
  type RedemptionIntent,
  redemptionProtocolIntent,
  validateRedemptionIntent,
} from './redemptionIntent';
import { parseRedemptionReceipt } from './redemptionReceipt';

const BASE = '/communities/{id}/redemption-codes';
const CREATE = `POST ${BASE}/batch-operations`;
const LOOKUP = `GET ${BASE}/operations/{requestKey}`;
const LOOK_FIRST = '请先查看处理结果，不要重复提交';
const UNVERIFIABLE = '处理记录暂时无法确认，请先查看结果，不要重复提交';

const idOf = (d: number) => 'xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx'.replaceAll('x', String(d));
const input = {
  kind: 'course',
  targetId: idOf(3),
  discountBps: 1250,
  quantity: 20,
  validFrom: '2026-01-01T08:00:00+08:00',
  validUntil: '2026-01-08T00:00:00Z',
} as const;
const intent = validateRedemptionIntent({ action: 'create', input });
const requestFingerprint = '9b54a9fcbbd32d0f35dbd19ca6e4797a98d6dc9ee180a85a067d6413989ed511';
const about = { actorUserId: idOf(1), communityId: idOf(2), requestFingerprint };
const operation = { ...about, operationId: idOf(4), intent };
const result = { outcome: 'applied', batchId: idOf(6), createdCodeCount: 20, targetTitle: '课' };
const receipt = {
  ...about,
  protocolVersion: 1,
  status: 'completed',
  requestKey: idOf(4),
  operationId: idOf(5),
  intent: redemptionProtocolIntent(intent),
  completedAt: '2026-01-01T00:00:00.000Z',
  result,
};

test('the fingerprint is the one that the server works out', () => {
  expect(redemptionFingerprint(idOf(1), idOf(2), { action: 'create', input })).toBe(requestFingerprint);
});

test.each([
  { discountBps: 0 },
  { quantity: 501 },
  { kind: 'activity' },
  { targetOptionId: idOf(7) },
  { validUntil: input.validFrom },
])('an intent with %o is out of bounds', (change) => {
  expect(() => validateRedemptionIntent({ action: 'create', input: { ...input, ...change } })).toThrow(
    '请检查兑换内容、优惠比例、数量和有效期',
  );
});

testReader('redemption receipt', (reply) => parseRedemptionReceipt(reply, operation), receipt);
test.each([
  { extra: 1 },
  { actorUserId: idOf(9) },
  { requestKey: idOf(9) },
  { completedAt: '2026-01-01T00:00:00Z' },
  { result: { ...result, extra: 1 } },
  { result: { ...result, createdCodeCount: 19 } },
  { result: { outcome: 'rejected', code: 'REDEMPTION_CODE_NOT_ACTIVE' } },
])('a receipt with %o is refused', (change) => {
  expect(() => parseRedemptionReceipt({ ...receipt, ...change }, operation)).toThrow(UNVERIFIABLE);
});

const pageOf = (item: object) => ({ items: [item], total: 1, page: 1, pageSize: 10 });
const target = { id: idOf(3), communityId: idOf(2), title: '课' };
const readTargets = (reply: unknown) => readChoicePage(reply, 1, (item) => readTarget(item, idOf(2)));
testReader('redemption targets', readTargets, pageOf(target));
testReader(
  'promoters to choose',
  (reply) => readChoicePage(reply, 1, (item) => readPromoterChoice(item, idOf(2))),
  pageOf({ promoterId: idOf(1), communityId: idOf(2), userId: idOf(3), nickname: '何其', status: 'active' }),
);
testReader(
  'codes to choose',
  (reply) => readChoicePage(reply, 1, (item) => readCodeChoice(item, idOf(6))),
  pageOf({ id: idOf(1), batchId: idOf(6), code: 'DH1234', status: 'active' }),
);
test.each([
  [{ total: 25 }, '分页记录不完整，请重新加载'],
  [{ items: [target, target], total: 2 }, '分页记录重复，请重新加载'],
  [{ items: [{ ...target, communityId: idOf(9) }] }, '兑换对象不属于当前社群'],
])('a page of targets with %o is refused', (change, sentence) => {
  expect(() => readTargets({ ...pageOf(target), ...change })).toThrow(sentence);
});

const slot = { apiUrl: 'a', accountId: idOf(1), communityId: idOf(2), action: 'create' } as const;
const KEY = `ztv_rdm_v1.000061.${idOf(1)}.${idOf(2)}.create`;

test('the journal goes forward only, and archives a settled record', async () => {
  const journal = createRedemptionJournal(storage, slot);
  const prepared = await journal.prepare(intent, idOf(4), null, requestFingerprint);
  await expect(journal.accept(prepared, receipt)).rejects.toThrow(UNVERIFIABLE);
  const [first, second] = [
    journal.transition(prepared, 'dispatched'),
    journal.transition(prepared, 'dispatched'),
  ];
  await expect(second).rejects.toThrow(UNVERIFIABLE);
  const asked = await journal.recordLookup(await first, 'not_found');
  await expect(journal.prepare(intent, idOf(8), 3, requestFingerprint)).rejects.toThrow(LOOK_FIRST);
  const settled = await journal.accept(asked, receipt);
  await expect(journal.prepare(intent, idOf(4), 4, requestFingerprint)).rejects.toThrow(UNVERIFIABLE);
  expect(await journal.prepare(intent, idOf(8), 4, requestFingerprint)).toMatchObject({ revision: 5 });
  expect(await storage.read(`${KEY}.${idOf(4)}`)).toBe(JSON.stringify(settled));
});

const stored = { version: 2, revision: 1, ...operation, phase: 'prepared' };
test.each([
  ['an extra member', { ...stored, extra: 1 }, '上次处理记录暂时无法读取'],
  ['a lookup before it was sent', { ...stored, lastLookup: 'pending' }, '上次处理记录暂时无法读取'],
  [
    'a receipt of the other outcome',
    { ...stored, phase: 'rejected_receipt', receipt },
    '上次处理记录暂时无法读取',
  ],
  ['another account', { ...stored, actorUserId: idOf(9) }, UNVERIFIABLE],
  [
    'the old version',
    { version: 1, revision: 1, operationId: idOf(4), intent, phase: 'prepared' },
    LOOK_FIRST,
  ],
])('a record with %s blocks and stays', async (_, record, sentence) => {
  await storage.write(KEY, JSON.stringify(record));
  await expect(
    createRedemptionJournal(storage, slot).prepare(intent, idOf(8), 1, requestFingerprint),
  ).rejects.toThrow(sentence);
  expect(await storage.read(KEY)).toBe(JSON.stringify(record));
});

function operatorIn({ world }: Sandbox, token: string, action: RedemptionAction) {
  return {
    accountId: world.accounts.lin.id,
    token,
    communityId: world.communities.reading.id,
    action,
    isCurrent: () => true,
  };
}

/** The last code of the long batch, or new codes for the community itself. */
function intentIn({ world }: Sandbox, action: RedemptionAction): RedemptionIntent {
  const { id, codes } = world.redemptions.batches.find(({ quantity }) => quantity === 24)!;
  if (action === 'disable') return { action, batchId: id, codeId: codes.at(-1)!.id };
  return {
    action,
    input: {
      ...input,
      kind: 'community',
      targetId: world.communities.reading.id,
      validUntil: '2099-01-01T00:00:00Z',
    },
  };
}

async function previewed(action: RedemptionAction = 'create') {
  const sandbox = connectSandbox();
  const operator = operatorIn(sandbox, await sandbox.signIn(), action);
  const client = openRedemptionClient(operator);
  const wanted = intentIn(sandbox, action);
  const preview = await client.preview(wanted);
  return { ...sandbox, operator, client, wanted, preview, confirm: () => client.confirm(preview) };
}

test('only the latest preview can be confirmed, and only once', async () => {
  const { client, wanted, confirm, sent } = await previewed();
  const latest = await client.preview(wanted);
  await expect(confirm()).rejects.toThrow('确认已失效，请重新预览');
  const confirming = client.confirm(latest);
  await expect(client.confirm(latest)).rejects.toThrow('确认已失效，请重新预览');
  expect(statusLine(await confirming)).toBe('生成成功，共 20 张兑换码');
  expect(sent('POST').map(({ body }) => body)).toMatchObject([{ requestKey: latest.operation.operationId }]);
});

type Scene = Awaited<ReturnType<typeof previewed>>;
test.each<[string, (scene: Scene) => unknown, string]>([
  [
    'the code was used',
    ({ world }) => (world.redemptions.batches[0]!.codes.at(-1)!.status = 'redeemed'),
    '仅可停用当前仍有效的兑换码',
  ],
  [
    'the rights have changed',
    ({ world }) => world.communities.reading.members[0]!.capabilities.pop(),
    '管理权限或当前社群已变化',
  ],
  [
    'another form has previewed',
    ({ operator, wanted }) => openRedemptionClient(operator).preview(wanted),
    '预览已变化，请重新核对',
  ],
])('nothing is sent when %s since the preview', async (_, meanwhile, sentence) => {
  const scene = await previewed('disable');
  await meanwhile(scene);
  await expect(scene.confirm()).rejects.toThrow(sentence);
  expect(scene.sent('POST')).toEqual([]);
});

test('nothing is sent with a token that is no longer the stored one', async () => {
  const { confirm, sent } = await previewed();
  await saveAccessToken('another-session');
  expect(await confirm()).toMatchObject({ phase: 'unknown' });
  expect(sent('POST')).toEqual([]);
});

test('a request that never arrived blocks, whatever the lookup offers', async () => {
  const { client, wanted, confirm, faults, sent } = await previewed();
  faults.once(CREATE, { lost: 'before' });
  const record = await confirm();
  expect(statusLine(record)).toBe('暂时查不到处理结果，记录已保留，请稍后再查');
  faults.once(LOOKUP, { change: 'mayRetryOriginalRequest', to: true });
  await expect(client.observeOriginal()).rejects.toThrow('处理结果暂时无法确认');
  await expect(client.preview(wanted)).rejects.toThrow(LOOK_FIRST);
  expect(await client.restore()).toEqual(record);
  expect(sent(CREATE)).toHaveLength(1);
});

test('a rejection is settled, and makes room for the next batch', async () => {
  const { client, wanted, confirm, world, sent } = await previewed();
  const { now } = world;
  world.now = () => (sent(CREATE).length > 0 ? Date.parse('2100-01-01') : now());
  expect(statusLine(await confirm())).toBe('本次未生成，兑换内容或有效期已变化，请重新检查后预览');
  world.now = now;
  expect((await client.preview(wanted)).operation.phase).toBe('prepared');
});

test('a 401 leads to sign-in and ends the client', async () => {
  const { client, faults } = await previewed();
  const expired = watchSessionExpiry();
  faults.once('GET /account/access-context', { refuse: 401 });
  await expect(client.promoters(1)).rejects.toThrow('登录或管理权限已变化，请重新进入');
  await expect(client.restore()).rejects.toThrow('登录账号或社群已切换');
  expect(expired).toHaveBeenCalledOnce();
});

test('another server gets previews, and writes only through a port of its own', async () => {
  const { operator, wanted, sent } = await previewed();
  const apiUrl = 'https://staging.example';
  const options = { ...operator, apiUrl, currentApiUrl: () => apiUrl, request: apiRequest, storage };
  const shut = createRedemptionWriteClient(options);
  await expect(shut.preview(wanted).then(shut.confirm)).rejects.toThrow('生成兑换码暂未开放，可先填写并预览');
  expect(sent('POST')).toEqual([]);
  const isolated = createRedemptionWriteClient({ ...options, isolatedMutationPort: apiRequest });
  expect((await isolated.preview(wanted).then(isolated.confirm)).phase).toBe('confirmed_receipt');
  const productionKey = `ztv_rdm_v1.${hexCodePoints(API_URL)}.${operator.accountId}.${operator.communityId}.create`;
  expect(await storage.read(productionKey)).toContain('"prepared"');
});

test.each(['create', 'disable'] as const)(
  '%s survives a crash anywhere',
  (action) => {
    const clientIn = async ({ sandbox, token }: Life) =>
      (await import('./openRedemptionClient')).openRedemptionClient(operatorIn(sandbox, token, action));
    return surviveCrashes({
      async write(life) {
        const client = await clientIn(life);
        await client.confirm(await client.preview(intentIn(life.sandbox, action)));
      },
      async restart(life) {
        const client = await clientIn(life);
        const record = await client.restore();
        if (!record || record.phase === 'prepared') return 'nothing';
        const { phase } = await client.observeOriginal().catch(() => record);
        return phase === 'confirmed_receipt' ? 'done' : 'pending';
      },
      effects: ({ world }) => world.redemptions.receipts.size,
    });
  },
  120_000,
);
