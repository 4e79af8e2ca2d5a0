import { expect, test, vi } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { secureStore } from '../../../platform/secureStore';
import { socialReportSubmission } from './socialReportSubmission';

const scope = { api: 'A', accountId: 'u1', postId: 'p1' };
const KEY =
  'ztv_report_submission_v1_7b.22.61.70.69.22.3a.22.41.22.2c.22.61.63.63.6f.75.6e.74.49.64.22.3a.22.75.31.22.2c.22.70.6f.73.74.49.64.22.3a.22.70.31.22.7d';
const current = () => true;
const receipt = () => vi.fn(async () => 'r1');

test('a confirmed report is kept in its stored form', async () => {
  expect(await socialReportSubmission(scope).submit('广告', current, receipt())).toBe('r1');
  expect(await secureStore.read(KEY)).toMatch(
    /^{"api":"A","accountId":"u1","postId":"p1","version":1,"attemptId":"[-\w]{36}","phase":"confirmed","detail":"广告","receiptId":"r1"}$/,
  );
});

test.each([
  ['a 422', () => Promise.reject(Object.assign(new Error(), { status: 422 })), 'rejected', 'r1'],
  ['a 409', () => Promise.reject(Object.assign(new Error(), { status: 409 })), 'submitted', 'unconfirmed'],
  ['an empty receipt', async () => '', 'submitted', 'unconfirmed'],
])('only a clear refusal lets the member try again: %s', async (_, send, phase, secondTry) => {
  const journal = socialReportSubmission(scope);
  await expect(journal.submit('广告', current, send)).rejects.toThrow();
  expect(await journal.read()).toMatchObject({ phase });
  expect(await journal.submit('广告', current, receipt()).catch(({ kind }) => kind)).toBe(secondTry);
});

test('a sheet that is left just before the request sends nothing', async () => {
  const journal = socialReportSubmission(scope);
  const send = receipt();
  let asked = 0;
  await expect(journal.submit('广告', () => ++asked < 4, send)).rejects.toMatchObject({ kind: 'not_sent' });
  expect(await journal.read()).toMatchObject({ phase: 'not_sent' });
  expect(send).not.toHaveBeenCalled();
});

test('of two reports at once only the later goes out', async () => {
  const send = receipt();
  const tries = ['一', '二'].map((detail) => socialReportSubmission(scope).submit(detail, current, send));
  expect(await Promise.allSettled(tries)).toMatchObject([{ reason: { kind: 'not_sent' } }, { value: 'r1' }]);
  expect(send).toHaveBeenCalledOnce();
});

const sound = { ...scope, version: 1, attemptId: 'a', phase: 'rejected', detail: '广告', receiptId: null };

test.each([{ version: 2 }, { phase: 'confirmed' }, { accountId: 'u2' }, { detail: '广'.repeat(120_000) }])(
  'a damaged record blocks and stays (%#)',
  async (damage) => {
    const text = JSON.stringify({ ...sound, ...damage });
    await secureStore.write(KEY, text);
    const submitted = socialReportSubmission(scope).submit('广告', current, receipt());
    await expect(submitted).rejects.toMatchObject({ kind: 'storage' });
    expect(await secureStore.read(KEY)).toBe(text);
  },
);

async function journalOf({ account }: Life) {
  const code = await import('./socialReportSubmission');
  return code.socialReportSubmission({ ...scope, accountId: account.id });
}

test('a report survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { sendPostReport } = await import('./sendPostReport');
      return (await journalOf(life)).submit('广告', current, () => sendPostReport(life.token, 'p1', '广告'));
    },
    async restart(life) {
      const phase = (await (await journalOf(life)).read())?.phase;
      if (phase === 'confirmed') return 'done';
      return phase === 'submitted' ? 'pending' : 'nothing';
    },
    effects: ({ world }) => world.reports.filter(({ targetId }) => targetId === 'p1').length,
  }));
