import { expect, test } from 'vitest';

import { pdfOf } from '../../../../sandbox/documents/pdf';
import { createSandbox } from '../../../../sandbox/sandbox';
import { payeeOf } from '../../../../sandbox/world/payees';
import { apiRequest } from '../../../core/api';
import type { ApiRequest } from '../../../core/request/apiClient';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { type CrashScene, type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { corporateWithdrawalNative } from '../../documents/corporateWithdrawalNative';
import { openEarnings } from '../openEarnings';
import { createCorporateWithdrawalClient } from './createCorporateWithdrawalClient';
import { createCorporateWithdrawalOperation } from './createCorporateWithdrawalOperation';

const { signal } = new AbortController();
const NUMBER = '26332000000000418899';
const invoice = (text = '发票') => [{ name: '发票.pdf', content: pdfOf([[text]]) }];
const CREATE = 'POST /me/corporate-withdrawals';
const SUBMIT = `${CREATE}/{id}/invoice`;
const GRANT = `${SUBMIT}/upload`;
const PUT = 'PUT /{...key}';

async function reopen({ account, token }: Life) {
  const client = (await import('../openEarnings'))
    .openEarnings(account.id, token)
    .client.corporate(() => true);
  const ports = (await import('../../documents/corporateWithdrawalNative')).corporateWithdrawalNative();
  const made = await import('./createCorporateWithdrawalOperation');
  return { ports, operation: made.createCorporateWithdrawalOperation(client, ports) };
}

/** The member of the crashes owns the company, and its withdrawal that awaits an invoice. */
const asCompany: CrashScene['sandbox'] = () => {
  const sandbox = createSandbox();
  const { accounts, corporateWithdrawals, payees, earlierEarnings } = sandbox.world;
  const userId = accounts.lin.id;
  corporateWithdrawals.splice(1);
  corporateWithdrawals[0]!.userId = userId;
  payees.unshift({ ...corporateWithdrawals[0]!.payee, userId });
  earlierEarnings.set(userId, 10_000_000);
  return sandbox;
};

test('an application survives a crash anywhere', () =>
  surviveCrashes({
    sandbox: asCompany,
    write: async (life) => (await reopen(life)).operation.start('888.88', signal),
    async restart(life) {
      const { journal, detail } = await (await reopen(life)).operation.recover(signal);
      return detail ? 'done' : journal ? 'pending' : 'nothing';
    },
    effects: ({ world }) => world.corporateWithdrawals.length - 1,
  }));

test(
  'an invoice survives a crash anywhere, with one grant and one submission at most',
  () =>
    surviveCrashes({
      sandbox: asCompany,
      async write(life) {
        const { operation, ports } = await reopen(life);
        (await import('../../../platform/documentPicker.node')).willPickFiles(invoice());
        const picked = (await ports.pick())!;
        const { phase } = await operation.adopt(life.sandbox.world.corporateWithdrawals[0]!.id, signal);
        if (phase !== 'uploaded') await operation.upload(picked, signal);
        await operation.submit(NUMBER, '', signal);
      },
      async restart(life) {
        const { journal } = await (await reopen(life)).operation.recover(signal);
        return journal?.phase === 'submitted' ? 'done' : journal ? 'pending' : 'nothing';
      },
      effects({ world, sent }) {
        expect(Math.max(sent(GRANT).length, sent(SUBMIT).length)).toBeLessThanOrEqual(1);
        return world.corporateWithdrawals[0]!.revision - 1;
      },
    }),
  120_000,
);

async function open() {
  const sandbox = connectSandbox();
  const { chen } = sandbox.world.accounts;
  const token = await sandbox.signIn(chen);
  const client = openEarnings(chen.id, token).client.corporate(() => true);
  const ports = corporateWithdrawalNative();
  const operation = createCorporateWithdrawalOperation(client, ports);
  const pick = async (text?: string) => (willPickFiles(invoice(text)), (await ports.pick())!);
  const phase = async () => (await operation.pending(signal))?.phase;

  /** Does whatever the phone offers, until nothing moves any more. */
  async function goOn(): Promise<void> {
    const held = await phase();
    if (!held) await operation.start('888.88', signal);
    else if (held === 'created') await operation.upload(await pick(), signal);
    else if (held.startsWith('upload_')) await operation.resumeUpload(await pick(), signal);
    else if (held === 'uploaded') await operation.submit(NUMBER, '', signal);
    else await operation.recover(signal);
    if ((await phase()) !== held) await goOn();
  }
  return { ...sandbox, token, client, operation, pick, phase, goOn, payee: payeeOf(sandbox.world, chen.id)! };
}

test.each([
  [CREATE, { lost: 'before' }, 'create_unknown', 'create_unknown'],
  [CREATE, { refuse: 503 }, 'create_unknown', 'create_unknown'],
  [CREATE, { refuse: 409, code: 'RESULT_UNKNOWN' }, 'create_unknown', 'create_unknown'],
  [CREATE, { lost: 'after' }, 'create_unknown', 'submitted'],
  [CREATE, { change: 'amountMinor', to: 88_889 }, 'create_unknown', 'submitted'],
  [GRANT, { lost: 'before' }, 'upload_init_unknown', 'upload_init_unknown'],
  [GRANT, { lost: 'after' }, 'upload_init_unknown', 'submitted'],
  [PUT, { lost: 'before' }, 'upload_unknown', 'submitted'],
  [PUT, { lost: 'after' }, 'upload_unknown', 'upload_unknown'],
  [SUBMIT, { lost: 'before' }, 'submit_unknown', 'submit_unknown'],
  [SUBMIT, { refuse: 400 }, 'submit_unknown', 'submit_unknown'],
  [SUBMIT, { lost: 'after' }, 'submit_unknown', 'submitted'],
] as const)('%s with %j leaves %s and ends in %s', async (route, fault, left, end) => {
  const { faults, goOn, phase, sent, operation, world } = await open();
  faults.once(route, fault);
  await expect(goOn()).rejects.toThrow();
  expect(await phase()).toBe(left);
  await expect(operation.finish(signal)).rejects.toThrow('原操作尚有未知结果，不能移除责任记录');
  await expect(operation.start('100', signal)).rejects.toThrow('已有原企业提现，请先查询原单，不会新建申请');
  await goOn().catch(() => {});
  expect(await phase()).toBe(end);
  for (const write of [CREATE, GRANT, SUBMIT]) expect(sent(write).length).toBeLessThanOrEqual(1);
  expect(sent(CREATE)[0]?.body).toMatchObject({ amountMinor: 88_888 });

  // Once the money is back, the phone is free again. An application that the server doesn't know may still arrive.
  world.corporateWithdrawals[0]!.state = 'rejected';
  await operation.finish(signal).catch(() => {});
  expect(await phase()).toBe(end === 'create_unknown' ? end : undefined);
});

test('a rejection frees the phone also before the upload, and ends the offer to submit the invoice', async () => {
  const { operation, world, pick, phase } = await open();
  await operation.start('100', signal);
  await expect(operation.finish(signal)).rejects.toThrow('请先处理原申请的发票');
  world.corporateWithdrawals[0]!.state = 'rejected';
  await operation.finish(signal);
  expect(await phase()).toBeUndefined();

  await operation.start('100', signal);
  await operation.upload(await pick(), signal);
  await expect(operation.submit('1234567', '', signal)).rejects.toThrow('发票号码、税号或金额与本单不一致');
  await expect(operation.finish(signal)).rejects.toThrow('原操作尚有未知结果，不能移除责任记录');
  world.corporateWithdrawals[0]!.state = 'rejected';
  await expect(operation.submit(NUMBER, '', signal)).rejects.toThrow(
    '本单已离开发票提交阶段，请重新读取原单',
  );
  await operation.finish(signal);
});

test('an upload begins only for the same company, and in doubt goes on only with the same file and a short grant', async () => {
  const { operation, faults, goOn, pick, payee, sent } = await open();
  await operation.start('888.88', signal);
  const { reviewedAt } = payee;
  payee.reviewedAt = new Date().toISOString();
  await expect(goOn()).rejects.toThrow('企业认证已变化，不能继续原申请材料操作');
  expect(sent(GRANT)).toEqual([]);
  payee.reviewedAt = reviewedAt;
  faults.once(PUT, { lost: 'before' });
  await expect(goOn()).rejects.toThrow();
  const stored = await securePaymentStorage.read(operation.storageKey);
  expect(await operation.queryUpload(signal)).toMatchObject({ uploadPresence: 'not_checked' });
  await expect(operation.resumeUpload(await pick('收据'), signal)).rejects.toThrow(
    '只能重新选择同一PDF原文件，不能替换原上传责任',
  );
  faults.once(`${GRANT}/{documentId}/reauthorize`, {
    change: 'upload.expiresAt',
    to: '2999-01-01T00:00:00Z',
  });
  await expect(goOn()).rejects.toThrow('原文档重签有效期不安全，已停止传输');
  payee.reviewedAt = new Date().toISOString();
  await expect(goOn()).rejects.toThrow('企业认证已变化，不能继续原申请材料操作');
  expect(await securePaymentStorage.read(operation.storageKey)).toBe(stored);
  expect(sent(PUT)).toHaveLength(1);
});

test('an invoice with another number does not settle a lost submission', async () => {
  const { faults, goOn, phase, world } = await open();
  faults.once(SUBMIT, { lost: 'after' });
  await expect(goOn()).rejects.toThrow();
  world.corporateWithdrawals[0]!.invoice = { number: '12345678', code: '' };
  await goOn();
  expect(await phase()).toBe('submit_unknown');
});

test('a company that leaves before its application is sent can apply again', async () => {
  const { phase, sent, signIn, world } = await open();
  const { chen } = world.accounts;
  let isHere = true;
  const client = openEarnings(chen.id, await signIn(chen)).client.corporate(() => isHere);
  const ports = corporateWithdrawalNative();
  async function write(key: string, text: string): Promise<void> {
    await ports.storage.write(key, text);
    isHere = false;
  }
  const storage = { ...ports.storage, write };
  await expect(
    createCorporateWithdrawalOperation(client, { ...ports, storage }).start('100', signal),
  ).rejects.toThrow('企业提现会话已结束，请重新进入');
  expect([await phase(), sent(CREATE)]).toEqual([undefined, []]);
});

test('what a company has just sent arrives though it leaves at once, and the withdrawal goes on', async () => {
  const { operation, phase, pick, token, client } = await open();
  const { accountId } = client;
  async function leaveDuring(act: (own: typeof operation, leaving: AbortSignal) => Promise<unknown>) {
    const visit = new AbortController();
    const request: ApiRequest = (path, options, ...rest) => {
      if (options?.method === 'POST') visit.abort();
      return apiRequest(path, options, ...rest);
    };
    const isCurrent = () => !visit.signal.aborted;
    const visited = createCorporateWithdrawalClient({ accountId, token, isCurrent, request });
    const own = createCorporateWithdrawalOperation(visited, corporateWithdrawalNative());
    await expect(act(own, visit.signal)).rejects.toThrow('企业提现会话已结束，请重新进入');
  }
  await leaveDuring((own, leaving) => own.start('888.88', leaving));
  await operation.recover(signal);
  const picked = await pick();
  await leaveDuring((own, leaving) => own.upload(picked, leaving));
  await operation.resumeUpload(picked, signal);
  await leaveDuring((own, leaving) => own.submit(NUMBER, '', leaving));
  await operation.recover(signal);
  expect(await phase()).toBe('submitted');
});

test("a company's unknown application doesn't concern another member of this phone", async () => {
  const { operation, faults, world, signIn } = await open();
  faults.once(CREATE, { lost: 'before' });
  await expect(operation.start('100', signal)).rejects.toThrow();
  const { lin } = world.accounts;
  const client = openEarnings(lin.id, await signIn(lin)).client.corporate(() => true);
  const other = createCorporateWithdrawalOperation(client, corporateWithdrawalNative());
  expect([await other.pending(signal), (await operation.pending(signal))?.phase]).toEqual([
    null,
    'create_unknown',
  ]);
});

test('one operation runs at a time, and a record with a key too many blocks them all', async () => {
  const { operation } = await open();
  const first = operation.start('100', signal);
  await expect(operation.start('100', signal)).rejects.toThrow('原企业提现正在处理中，请勿重复操作');
  await first;
  const damaged = JSON.stringify({ ...(await operation.pending(signal)), more: 1 });
  await securePaymentStorage.write(operation.storageKey, damaged);
  await expect(operation.finish(signal)).rejects.toThrow(
    '原企业提现记录不可读取，请保留并联系支持，不会重新申请',
  );
  expect(await securePaymentStorage.read(operation.storageKey)).toBe(damaged);
});

test('a refused check of the company stops writes only, and a refused original ends the visit', async () => {
  const { client, faults, world, sent } = await open();
  const expired = watchSessionExpiry();
  const { id } = world.corporateWithdrawals[0]!;
  faults.once('GET /me/kyc', { refuse: 403 });
  await expect(client.preflight(signal)).rejects.toMatchObject({ status: 403 });
  await expect(client.create(10_000, 'key-0001', signal)).rejects.toThrow(
    '企业提现资格尚未确认，请重新核验后继续原操作',
  );
  faults.once('GET /me/corporate-withdrawals/{id}/invoice-context', { refuse: 401 });
  await expect(client.detail(id, signal)).rejects.toMatchObject({ status: 401 });
  await expect(client.preflight(signal)).rejects.toThrow('企业提现会话已结束，请重新进入');
  expect([expired.mock.calls.length, sent('POST')]).toEqual([1, []]);
});
