import { beforeEach, expect, test } from 'vitest';

import type { World } from '../../../../sandbox/world';
import { type CrashScene, type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { openRedemptionClient } from '../../../growth/redemption/openRedemptionClient';
import { setOpenPaths } from '../../../platform/shutPaths';
import { businessActionStorage } from '../businessActionStorage';
import type { DraftFields } from '../createDraftForm';
import { growthManagement } from './growthManagement';
import { managedFailureMessage } from './managedCopy';
import type { ManagedOperation } from './managedPlans';
import { openGrowthManagement } from './openGrowthManagement';

const BASE = '/communities/{id}/redemption-codes';
const CREATE = `POST ${BASE}/batch-operations`;
const LOOKUP = `GET ${BASE}/operations/{requestKey}`;
const REVIEW = 'POST /growth/contribution/events/{id}/review';
const UNCONFIRMED = '原操作结果尚未确认，草稿已保留，请稍后查询';
const REASON = '图表清楚';

const eventIn = ({ contributions }: World, status: string) =>
  contributions.events.find((event) => event.status === status)!;

function inputsFor(world: World): Record<ManagedOperation, DraftFields> {
  const { id, batchId } = world.redemptions.batches[0]!.codes[0]!;
  const validity = { validFrom: '2020-01-01T08:00:00+08:00', validUntil: '2999-01-01T00:00:00Z' };
  return {
    batch: { kind: 'community', quantity: '7', discount: '12.5', ...validity },
    disable: { batchId, codeId: id },
    review: {
      eventId: world.contributions.events[0]!.id,
      decision: 'approve',
      points: '0x10',
      reason: REASON,
    },
  };
}

async function opened(operation: ManagedOperation) {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const owner = {
    token: await sandbox.signIn(),
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
  };
  const client = openGrowthManagement({ operation, ...owner }, () => true);
  return { ...sandbox, owner, client, fields: inputsFor(sandbox.world)[operation] };
}

beforeEach(() => setOpenPaths('all'));

test.each<[ManagedOperation, DraftFields, string]>([
  ['batch', { kind: 'constructor' }, '请选择兑换目标类型'],
  ['batch', { quantity: '501' }, '请填写允许范围内的整数'],
  ['batch', { quantity: '' }, '请填写允许范围内的整数'],
  ['batch', { discount: '5.' }, '请填写有效优惠比例'],
  ['batch', { discount: '100.5' }, '优惠比例须大于0且不超过100%'],
  ['batch', { validUntil: '2021-01-01T00:00:00Z' }, '请核对兑换码有效时间'],
  ['disable', { batchId: 'other' }, '原兑换批次不属于当前社群'],
  ['disable', { codeId: 'other' }, '只有当前未使用的兑换码可以停用'],
  ['review', { decision: 'revoke' }, '原贡献状态已变化，请重新读取后审核'],
  ['review', { reason: ' 可以 ' }, '请填写3至1000字审核说明'],
  ['review', { points: '1000001' }, '请填写允许范围内的整数'],
])('a %s with %o gets no plan', async (operation, wrong, sentence) => {
  const { client, fields } = await opened(operation);
  await expect(client.preview({ ...fields, ...wrong })).rejects.toThrow(sentence);
  expect(await client.read()).toBeNull();
});

test("a batch is for one of the community's own tickets, and only what was previewed is sent", async () => {
  const { client, fields, world, sent } = await opened('batch');
  const foreign = world.courses.of(world.communities.hiking.id)[0]!;
  await expect(client.preview({ ...fields, kind: 'course', targetId: foreign.id })).rejects.toThrow(
    '兑换目标不属于当前社群',
  );
  const { id, tickets } = world.activities.titled('旧书交换日');
  const forActivity = { ...fields, kind: 'activity', targetId: id };
  await expect(client.preview(forActivity)).rejects.toThrow('请选择当前活动的有效票种');
  const chosen = { ...forActivity, targetOptionId: tickets[0]!.id };
  expect((await client.preview(chosen)).summary).toBe(
    '为“旧书交换日”生成 7 个兑换码，优惠 12.5%；请再次核对有效期。',
  );
  await expect(client.submit({ ...chosen, quantity: '8' })).rejects.toThrow('内容或权限已变化，请重新预览');
  expect(await client.submit(chosen)).toMatchObject({ outcome: 'applied', createdCodeCount: 7 });
  await expect(client.submit(chosen)).rejects.toThrow('请先预览并确认操作');
  expect(sent(CREATE).map(({ body }) => body)).toMatchObject([
    { targetOptionId: tickets[0]!.id, discountBps: 1250, validFrom: '2020-01-01T00:00:00.000Z' },
  ]);
});

test('a lost reply blocks Android too, and is looked up with the switches off', async () => {
  const { client, fields, faults, owner, sent, world } = await opened('batch');
  await client.preview(fields);
  const elsewhere = { ...owner, communityId: world.communities.hiking.id };
  expect(await openGrowthManagement({ operation: 'batch', ...elsewhere }, () => true).read()).toBeNull();
  faults.once(CREATE, { lost: 'after' });
  await expect(client.submit(fields)).rejects.toThrow();
  expect(await client.read()).toMatchObject({ pending: true, fields: { quantity: '7', discount: '12.5' } });
  await expect(client.save(fields)).rejects.toThrow('原操作尚待核对，不能再次提交');
  const android = openRedemptionClient({
    ...owner,
    action: 'create',
    isCurrent: () => true,
  });
  const { intent } = (await android.restore())!;
  await expect(android.preview(intent)).rejects.toThrow('请先查看处理结果，不要重复提交');

  setOpenPaths([]);
  expect(await client.recover()).toMatchObject({ outcome: 'applied' });
  await expect(client.preview(fields)).rejects.toThrow('此操作尚未开放，草稿仍会保留');
  await client.save(fields);
  expect(await client.read()).toMatchObject({ pending: false, fields });
  expect(sent(CREATE)).toHaveLength(1);
});

test('"not found" settles nothing, and an answer that claims more is not even noted', async () => {
  const { client, fields, faults, owner } = await opened('batch');
  const android = openRedemptionClient({
    ...owner,
    action: 'create',
    isCurrent: () => true,
  });
  await client.preview(fields);
  faults.once(CREATE, { lost: 'before' });
  await expect(client.submit(fields)).rejects.toThrow();
  faults.once(LOOKUP, { change: 'provesNotApplied', to: true });
  await expect(client.recover()).rejects.toThrow(UNCONFIRMED);
  expect(await android.restore()).not.toHaveProperty('lastLookup');
  await expect(client.recover()).rejects.toThrow(UNCONFIRMED);
  expect(await android.restore()).toMatchObject({ phase: 'unknown', lastLookup: 'not_found' });
});

test('without the operation protocol codes are only drafted, and nothing is asked of the server', async () => {
  const slot = businessActionStorage('lin', 'codes');
  const client = growthManagement({
    ...slot,
    operation: 'batch',
    accountId: 'lin',
    communityId: 'reading',
    scope: 'codes',
    current: () => true,
    enabled: () => true,
    request: () => Promise.reject(new Error('asked')),
  });
  const fields = { kind: 'community', quantity: '7' };
  await client.save(fields);
  await expect(client.preview(fields)).rejects.toThrow('此操作尚未开放，草稿仍会保留');
  await expect(client.submit(fields)).rejects.toThrow('此操作尚未开放，草稿仍会保留');
  expect(await client.recover()).toBeNull();
  await slot.write({ ...(await client.read()), pending: true });
  await expect(client.recover()).rejects.toThrow('原操作尚无唯一回执');
  expect(await client.read()).toMatchObject({ fields, pending: true });
});

test('a rejected receipt is a failure that frees the form', async () => {
  const { client, fields, faults } = await opened('disable');
  await client.preview(fields);
  const result = { outcome: 'rejected', code: 'REDEMPTION_CODE_NOT_ACTIVE' };
  faults.once(`POST ${BASE}/codes/{codeId}/disable-operations`, { change: 'result', to: result });
  await expect(client.submit(fields)).rejects.toThrow('原兑换请求已确认拒绝，请核对内容后重新预览');
  expect(await client.read()).toMatchObject({ pending: false });
});

test.each([
  ['approve', 'submitted', { status: 'verified', approvedPoints: 16 }],
  ['reject', 'submitted', { status: 'rejected', approvedPoints: null }],
  ['revoke', 'verified', { status: 'revoked', approvedPoints: 100 }],
])('a lost reply to "%s" is settled by reading the contribution back', async (decision, status, after) => {
  const { client, owner, fields: usual, world, faults, sent } = await opened('review');
  const fields = { ...usual, decision, eventId: eventIn(world, status).id };
  await client.preview(fields);
  await expect(client.submit({ ...fields, reason: '另有原因' })).rejects.toThrow('内容或权限已变化');
  faults.once(REVIEW, { lost: 'after' });
  await expect(client.submit(fields)).rejects.toThrow();
  await expect(client.save(fields)).rejects.toThrow('原操作仍待核对，请勿覆盖草稿');
  const another = openGrowthManagement({ operation: 'review', ...owner, targetId: 'another' }, () => true);
  expect(await another.read()).toBeNull();
  expect(await client.recover()).toMatchObject({ ...after, decisionReason: REASON });
  expect(sent(REVIEW)).toHaveLength(1);
});

test('only a manager shares, and only unused codes of a batch that is valid now', async () => {
  const { client, world } = await opened('disable');
  const batch = world.redemptions.batches[0]!;
  const [code] = batch.codes;
  const used = batch.codes.find(({ status }) => status === 'redeemed')!;
  const share = (...ids: string[]) => client.distribution(batch.id, ids);
  expect(await share(code!.id)).toBe(`${batch.targetTitle}\n${code!.code}\n请勿公开传播兑换码。`);
  await expect(share(code!.id, used.id)).rejects.toThrow('所选兑换码状态已变化，请重新核对');
  batch.validUntil = batch.validFrom;
  await expect(share(code!.id)).rejects.toThrow('当前批次不在可使用时间内');
  world.communities.reading.members.forEach((member) => (member.capabilities = []));
  await expect(share(code!.id)).rejects.toThrow('当前账号没有此社群管理权限');
});

test.each([
  ['操作正在处理，请勿重复提交', false, '正在处理，请稍候。'],
  ['操作正在处理，请勿重复提交', true, '正在处理，请稍候。 请查询这次提交的结果，不要重复提交。'],
  ['TypeError', true, '提交结果还没确认，请查询结果，不要重复提交'],
])('"%s", pending %s, is shown as "%s"', (sentence, pending, shown) => {
  expect(managedFailureMessage(new Error(sentence), 'submit', pending)).toBe(shown);
});

function crashing(operation: ManagedOperation, effects: CrashScene['effects']): Promise<void> {
  async function clientOf({ sandbox, account, token }: Life) {
    (await import('../../../platform/shutPaths')).setOpenPaths('all');
    const { openGrowthManagement: open } = await import('./openGrowthManagement');
    const communityId = sandbox.world.communities.reading.id;
    return open({ operation, token, accountId: account.id, communityId }, () => true);
  }
  return surviveCrashes({
    effects,
    async write(life) {
      const client = await clientOf(life);
      const fields = inputsFor(life.sandbox.world)[operation];
      await client.preview(fields);
      await client.submit(fields);
    },
    async restart(life) {
      const client = await clientOf(life);
      await client.recover().catch(() => {});
      const draft = await client.read();
      if (draft?.pending) return 'pending';
      return draft?.receiptId && !draft.plan ? 'done' : 'nothing';
    },
  });
}

test('a batch survives a crash anywhere', () =>
  crashing(
    'batch',
    ({ world }) => world.redemptions.batches.filter(({ quantity }) => quantity === 7).length,
  ));

test('a review survives a crash anywhere', () =>
  crashing(
    'review',
    ({ world }) =>
      world.contributions.events.filter(({ decisionReason }) => decisionReason === REASON).length,
  ));
