import { expect, test } from 'vitest';

import { createSandbox, type Sandbox } from '../../../../sandbox/sandbox';
import { earlierWithdrawal, personalWithdrawalView } from '../../../../sandbox/world/withdrawals';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { entered } from '../../testing/entered';
import { createWithdrawalApplication } from './createWithdrawalApplication';
import { parseApplicationAmount } from './parseApplicationAmount';
import { checkWithdrawalEligibility, type WithdrawalContext } from './withdrawalClient';
import { withdrawalDraftStore } from './withdrawalDraftStore';

const APPLY = 'POST /me/personal-withdrawals';
type Page = ReturnType<typeof createWithdrawalApplication>;

function withoutApplications<Server extends Sandbox>(sandbox: Server): Server {
  sandbox.world.withdrawals.personal.length = 0;
  return sandbox;
}

async function open() {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = withoutApplications(connectSandbox());
  const scope = { accountId: sandbox.world.accounts.lin.id, token: await sandbox.signIn() };
  const reopen = () => entered(createWithdrawalApplication(scope, 'personal', true));
  return { ...sandbox, stored, scope, reopen, page: await reopen() };
}

async function prepare(page: Page): Promise<void> {
  if (!page.getSnapshot().draft.pending) page.type('150');
  await page.check();
  for (const place of [0, 1, 2]) page.toggle(place);
}

test('typed yuan become fen exactly', () => {
  expect(['100', '1.5', '0.01', '9999999999999.99'].map(parseApplicationAmount)).toEqual([
    10_000,
    150,
    1,
    1e15 - 1,
  ]);
  expect(() => parseApplicationAmount('0.00')).toThrow('请填写有效的申请金额');
  for (const text of ['01', ' 1', '1.005', '10000000000000']) {
    expect(() => parseApplicationAmount(text)).toThrow('请填写正确金额');
  }
});

const eligible: WithdrawalContext = {
  earnings: { withdrawableMinor: 150 },
  kyc: { status: 'approved', type: 'personal' },
  capability: { enabled: true, minimumMinor: 150, maximumMinor: 150 },
  existing: [{ state: 'paid' }, { state: 'rejected' }],
};

test.each<[Partial<WithdrawalContext>, string]>([
  [{ capability: { enabled: false } }, '渠道尚未开放'],
  [{ earnings: { withdrawalRestricted: true } }, '限制提现'],
  [{ kyc: null }, '实名认证'],
  [{ kyc: { ...eligible.kyc, changePending: true } }, '实名认证'],
  [{ kyc: { ...eligible.kyc, type: 'sole_proprietor' } }, '实名认证'],
  [{ capability: { ...eligible.capability, minimumMinor: 151 } }, '渠道范围'],
  [{ capability: { ...eligible.capability, maximumMinor: 149 } }, '渠道范围'],
  [{ earnings: { withdrawableMinor: 149 } }, '可提现参考额'],
  [{ existing: [{ state: 'paid_tax_review' }] }, '已有待处理个人申请'],
])('%j stands in the way of an application', (obstacle, sentence) => {
  expect(() => checkWithdrawalEligibility({ ...eligible, ...obstacle }, 'personal', 150)).toThrow(sentence);
});

test('bounds are inclusive; a company may have no maximum, and other applications open', () => {
  const company = {
    ...eligible,
    kyc: { status: 'approved', type: 'company' },
    capability: { ...eligible.capability, maximumMinor: null },
    existing: [{ state: 'pending_review' }],
  };
  expect(() => checkWithdrawalEligibility(eligible, 'personal', 150)).not.toThrow();
  expect(() => checkWithdrawalEligibility(company, 'corporate', 150)).not.toThrow();
});

test('a lost application is sent again as the same request, and the next one waits until it’s closed', async () => {
  const { page, reopen, faults, sent, world, scope } = await open();
  await prepare(page);
  faults.once(APPLY, { lost: 'after' });
  await page.confirm();
  expect(page.getSnapshot().message).toBe('网络连接不稳定，请检查网络后重试');

  const again = await reopen();
  await prepare(again);
  await again.confirm();
  expect(sent(APPLY)[1]?.body).toEqual(sent(APPLY)[0]?.body);
  expect(world.withdrawals.personal).toMatchObject([
    { id: again.getSnapshot().application?.id, amountMinor: 15_000 },
  ]);

  const store = withdrawalDraftStore(scope, 'personal');
  const { draft } = again.getSnapshot();
  for (const other of [{ amountMinor: 1 }, { idempotencyKey: 'another-key' }, { withdrawalId: null }]) {
    await expect(store.write({ ...draft, pending: { ...draft.pending!, ...other } })).rejects.toThrow(
      '不能覆盖原请求',
    );
  }
  await again.next();
  expect(await store.read()).toEqual(draft);
  world.later.decide('personal withdrawal review', 'rejected');
  await again.next();
  expect(await store.read()).toMatchObject({ amount: '', pending: null });
});

test('a refused amount can be corrected, but not once an earlier request may have arrived', async () => {
  const { page, faults, sent, scope } = await open();
  await prepare(page);
  faults.once(APPLY, { refuse: 422 });
  await page.confirm();
  expect(page.getSnapshot().message).toBe('信息未能提交，请检查填写内容后再试');
  const store = withdrawalDraftStore(scope, 'personal');
  expect(await store.read()).toMatchObject({ amount: '150', pending: null });

  await prepare(page);
  faults.once(APPLY, { lost: 'before' });
  await page.confirm();
  await prepare(page);
  faults.once(APPLY, { refuse: 409 });
  await page.confirm();
  const [refused, lost, again] = sent(APPLY);
  expect(again?.body).toEqual(lost?.body);
  expect(lost?.body).not.toEqual(refused?.body);
  expect(await store.read()).toMatchObject({ pending: lost?.body });
});

test.each([403, 500])(
  'a request that never left (%i) binds no amount, and takes away no other’s',
  async (refuse) => {
    const { page, reopen, faults, sent, scope } = await open();
    const store = withdrawalDraftStore(scope, 'personal');
    const accessReads = () => sent('GET /account/access-context').length;
    const before = accessReads();
    await prepare(page);
    // The last look at the access, right before the request.
    for (let read = accessReads() - before; read > 0; read--)
      faults.once('GET /account/access-context', { late: 0 });
    faults.once('GET /account/access-context', { refuse });
    await page.confirm();
    expect(await store.read()).toMatchObject({ amount: '150', pending: null });

    const unfollow = page.subscribe(() => {
      if (!page.getSnapshot().draft.pending) return;
      unfollow();
      page.stop();
    });
    await page.confirm();
    expect(page.getSnapshot().message).toMatch(/^已停止本次处理/);
    expect(sent(APPLY)).toEqual([]);
    expect(await store.read()).toMatchObject({ amount: '150', pending: null });

    const other = await reopen();
    await prepare(other);
    await prepare(page);
    faults.once(APPLY, { lost: 'before' });
    await other.confirm();
    await page.confirm();
    expect(await store.read()).toMatchObject({ pending: sent(APPLY)[0]?.body });
  },
);

test('nothing is written or sent with a confirmation missing, or once the conditions have changed', async () => {
  const { page, sent, world, scope } = await open();
  await prepare(page);
  page.toggle(1);
  await page.confirm();
  page.toggle(1);
  world.earlierEarnings.set(scope.accountId, 9_000_000);
  await page.confirm();
  expect(page.getSnapshot()).toMatchObject({ prepared: null, draft: { pending: null }, failed: true });
  expect(sent('POST')).toEqual([]);
});

test('an application that was opened elsewhere since the check stops the confirmation', async () => {
  const { page, sent, faults, scope } = await open();
  await prepare(page);
  const elsewhere = personalWithdrawalView({
    ...earlierWithdrawal(scope.accountId, 100, Date.now(), 'processing'),
    state: 'processing',
    revision: 1,
    reviewNote: null,
  });
  faults.once('GET /me/personal-withdrawals', { answer: JSON.stringify([elsewhere]) });
  await page.confirm();
  expect(page.getSnapshot()).toMatchObject({ draft: { pending: null }, failed: true });
  expect(sent('POST')).toEqual([]);
});

test('a reply about another amount isn’t taken for the application', async () => {
  const { page, faults } = await open();
  await prepare(page);
  faults.once(APPLY, { change: 'amountMinor', to: 14_000 });
  await page.confirm();
  expect(page.getSnapshot()).toMatchObject({ application: null, draft: { pending: { withdrawalId: null } } });
});

test('a damaged draft blocks the page and stays as it is', async () => {
  const { page, reopen, stored } = await open();
  await page.save();
  const key = [...stored.keys()].find((name) => /^ios_withdrawal_.*_3Apersonal_/.test(name))!;
  stored.set(key, '{"version":2}');
  await page.save();
  const again = await reopen();
  await again.save();
  expect(again.getSnapshot().message).toBe('本机原申请记录无法读取，请保留记录并联系支持，暂不新建申请');
  expect(stored.get(key)).toBe('{"version":2}');
});

const openInLife = async ({ account, token }: Life) => {
  const code = await import('./createWithdrawalApplication');
  return entered(code.createWithdrawalApplication({ accountId: account.id, token }, 'personal', true));
};

test('an application survives a crash anywhere', { timeout: 120_000 }, () =>
  surviveCrashes({
    sandbox: () => withoutApplications(createSandbox()),
    async write(life) {
      const page = await openInLife(life);
      await prepare(page);
      await page.confirm();
    },
    async restart(life) {
      const { application, draft } = (await openInLife(life)).getSnapshot();
      if (application) return 'done';
      return draft.pending ? 'pending' : 'nothing';
    },
    effects: ({ world }) => world.withdrawals.personal.length,
  }),
);
