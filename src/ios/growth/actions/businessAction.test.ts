import { expect, test, vi } from 'vitest';

import type { World } from '../../../../sandbox/world';
import { apiRequest } from '../../../core/api';
import type { Send } from '../../../core/request/scopedRequest';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { businessActionStorage } from '../businessActionStorage';
import type { BusinessActionFields, BusinessActionKind } from './businessActionDraft';
import { openBusinessAction, openBusinessActionForm } from './openBusinessActionForm';

const BIND = 'POST /growth/attributions/bind';

const codeFor = ({ redemptions }: World, kind: string) =>
  redemptions.batches.find((batch) => batch.kind === kind)!.codes[0]!.code;

const inputsFor = (world: World): Record<BusinessActionKind, BusinessActionFields> => ({
  promotion: { code: ` ${world.growth.promoters[0]!.inviteCode.toLowerCase()} ` },
  activation: { code: world.growth.creationCodes[0]!.code, name: ' 夜读小组 ' },
  redemption: { code: codeFor(world, 'community'), agreed: 'yes' },
  contribution: {
    periodId: world.contributions.periods[0]!.id,
    description: '整理了第四章的年表',
    evidenceUrl: 'https://example.cn/notes',
    points: ' 30 ',
  },
});

async function opened(kind: BusinessActionKind, current = () => true) {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const account = kind === 'redemption' ? accounts.named('暗房老徐') : accounts.lin;
  const token = await sandbox.signIn(account);
  const communityId = kind === 'contribution' ? communities.reading.id : undefined;
  const request: Send = (path, init) => apiRequest(path, init, token);
  const action = openBusinessAction({ kind, accountId: account.id, token, communityId }, request, current);
  return { ...sandbox, account, action, fields: inputsFor(sandbox.world)[kind] };
}

test.each([
  ['promotion', { source: 'invite_code' }],
  ['activation', { name: '夜读小组', currentUserRole: 'owner' }],
  ['redemption', { outcome: 'entitlement_granted' }],
  ['contribution', { status: 'submitted', proposedPoints: 30 }],
] as const)('a %s is sent once, read back and settled', async (kind, record) => {
  const { action, fields, sent } = await opened(kind);
  await expect(action.submit(fields)).rejects.toThrow('请先预览并确认操作内容');
  await action.review(fields);
  const submitting = action.submit(fields);
  await expect(action.submit(fields)).rejects.toThrow('正在处理，请勿重复提交');
  const created = await submitting;
  expect(created).toMatchObject(record);
  expect(sent('POST')).toHaveLength(1);
  expect(await action.readDraft()).toMatchObject({ plan: null, pending: false, receiptId: created.id });
  expect(await action.recover()).toBeNull();
});

const CHECK_CLAIM = '请核对贡献说明、证据网址与申报积分';
test.each<[BusinessActionKind, BusinessActionFields, string]>([
  ['promotion', { code: 'ABCDEFG' }, '请输入有效推广码'],
  ['activation', { code: 'A'.repeat(15) }, '请核对创建码与社群名称'],
  ['activation', { name: ' 夜 ' }, '请核对创建码与社群名称'],
  ['contribution', { periodId: 'other' }, '贡献周期尚未开放或已经结束'],
  ['contribution', { evidenceUrl: 'example.cn' }, '请填写可核对的证据网址'],
  ['contribution', { evidenceUrl: 'https://me@example.cn' }, CHECK_CLAIM],
  ['contribution', { description: '四个字的' }, CHECK_CLAIM],
  ['contribution', { points: '1000001' }, CHECK_CLAIM],
  ['promotion', { note: 'x'.repeat(8193) }, '原提交草稿格式异常，请先核对已有记录'],
])('a %s with wrong input is refused and leaves the slot alone (%#)', async (kind, wrong, sentence) => {
  const { action, fields } = await opened(kind);
  await expect(action.review({ ...fields, ...wrong })).rejects.toThrow(sentence);
  expect(await action.readDraft()).toBeNull();
});

test('a redemption needs its agreement, which may be ticked after the review, and the same code', async () => {
  const { action, fields, world, sent } = await opened('redemption');
  world.communities.reading.joinAgreement = '按时读完。';
  const unticked = { ...fields, agreed: '' };
  await expect(action.review({ code: codeFor(world, 'course') })).rejects.toThrow('此兑换仍需付款');
  expect((await action.review(unticked)).notice).toBe('按时读完。');
  await expect(action.submit(unticked)).rejects.toThrow('请阅读并同意目标社群加入协议');
  const { code } = world.redemptions.batches.find(({ kind }) => kind === 'community')!.codes[1]!;
  await expect(action.submit({ ...fields, code })).rejects.toThrow('操作信息已变化，请重新预览确认');
  await action.submit(fields);
  expect(sent('POST').map(({ body }) => body)).toEqual([{ code: fields.code, agreementAccepted: true }]);
});

test.each([[{ lost: 'after' }], [{ change: 'userId', to: 'someone else' }]] as const)(
  'without a receipt nothing settles or replaces the record: %o',
  async (fault) => {
    const { action, fields, faults, sent, account } = await opened('promotion');
    await action.review(fields);
    faults.once(BIND, fault);
    await expect(action.submit(fields)).rejects.toThrow();
    await expect(action.recover()).rejects.toThrow('原提交结果尚未确认，请查看已有记录，不要重复提交');
    await expect(action.submit(fields)).rejects.toThrow('原提交结果尚未确认，请先查询记录');
    expect(await action.save({ code: 'OTHER' })).toMatchObject({ fields, pending: true });
    const slot = businessActionStorage(account.id, 'promotion:personal');
    await expect(slot.write({ pending: false, receiptId: null })).rejects.toThrow(
      '原提交尚未确认，草稿已保留',
    );
    expect(sent(BIND)).toHaveLength(1);
  },
);

test('a reply that comes while the member is elsewhere settles the record on their return', async () => {
  let isCurrent = true;
  const { action, fields, faults, sent } = await opened('promotion', () => isCurrent);
  await action.review(fields);
  const answerNow = faults.hold(BIND);
  const submitting = action.submit(fields);
  await vi.waitFor(() => expect(sent(BIND)).toHaveLength(1));
  isCurrent = false;
  answerNow();
  await expect(submitting).rejects.toThrow('账号或页面已变化，请重新打开');
  isCurrent = true;
  expect(await action.recover()).toMatchObject({ source: 'invite_code' });
  expect(sent(BIND)).toHaveLength(1);
});

test('what was submitted is not offered again when the member left while its outcome was noted', async () => {
  const { world, signIn } = connectSandbox();
  const { id: accountId } = world.accounts.lin;
  const task = { kind: 'promotion', accountId, token: await signIn() } as const;
  const typed = { fields: null };
  async function open() {
    let isHere = true;
    const host = { submissionEnabled: true, showsPaidTargets: false, typed, onConfirmed() {} };
    const form = openBusinessActionForm({ ...task, ...host, isCurrent: () => isHere });
    form.open();
    await vi.waitFor(() => expect(form.getSnapshot().loaded).toBe(true));
    return { form, leave: () => (isHere = false) };
  }
  const { form, leave } = await open();
  form.edit('code', inputsFor(world).promotion.code!);
  form.run('preview');
  await vi.waitFor(() => expect(form.getSnapshot().plan).not.toBeNull());
  const { write } = securePaymentStorage;
  vi.spyOn(securePaymentStorage, 'write').mockImplementation((key, text) => {
    if (text.includes('"pending":false')) leave();
    return write(key, text);
  });
  form.run('submit');
  const slot = businessActionStorage(accountId, 'promotion:personal');
  await vi.waitFor(async () => expect(await slot.read()).toMatchObject({ plan: null, pending: false }));
  expect((await open()).form.getSnapshot().fields).toEqual({});
});

test('a record of another kind blocks its slot, and a page that was left sends nothing', async () => {
  let isCurrent = true;
  const { action, fields, account, sent } = await opened('promotion', () => isCurrent);
  await action.review(fields);
  const draft = await action.readDraft();
  isCurrent = false;
  await expect(action.submit(fields)).rejects.toThrow('账号或页面已变化，请重新打开');
  isCurrent = true;
  await businessActionStorage(account.id, 'promotion:personal').write({ ...draft, kind: 'activation' });
  await expect(action.save(fields)).rejects.toThrow('原提交记录不匹配，请先核对已有记录');
  expect(sent('POST')).toEqual([]);
});

async function contributor({ sandbox, account, token }: Life) {
  const { apiRequest: request } = await import('../../../core/api');
  const { openBusinessAction: open } = await import('./openBusinessActionForm');
  const communityId = sandbox.world.communities.reading.id;
  const task = { kind: 'contribution', accountId: account.id, token, communityId } as const;
  return open(
    task,
    (path, init) => request(path, init, token),
    () => true,
  );
}

test('a contribution survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const action = await contributor(life);
      const fields = inputsFor(life.sandbox.world).contribution;
      await action.review(fields);
      await action.submit(fields);
    },
    async restart(life) {
      const action = await contributor(life);
      await action.recover().catch(() => {});
      const draft = await action.readDraft();
      if (draft?.pending) return 'pending';
      return draft?.receiptId ? 'done' : 'nothing';
    },
    effects: ({ world }) =>
      world.contributions.events.filter(({ description }) => description === '整理了第四章的年表').length,
  }));
