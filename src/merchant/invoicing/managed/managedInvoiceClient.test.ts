/*
 * Runs the approval client against a sandbox server and checks how often an approval is posted,
 * which sentence the user gets and what stays in the phone's record. scene builds the common
 * start, one application that has been inspected, and the tests then vary the server's answer, the
 * rights, the page's currentness or the stored text. The last test puts the approval through
 * crashes and looks at what a restarted client finds.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { securePostDraftStorage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { connectManager } from '../../../management/testing/connectManager';
import { merchantPorts } from '../../merchantPorts';
import { merchantScope } from '../../merchantScope';
import { addApplication, APPROVE, readingTaxItems } from '../../testing/invoiceApplication';
import type { InvoicingPorts } from '../invoicingPorts';
import { createManagedInvoiceClient } from './createManagedInvoiceClient';
import { managedInvoiceJournal } from './managedInvoiceJournal';

const UNSETTLED = '原开票结果待核对，请查询原单，不会自动重试';
const NOT_APPLIED = '本次审核未完成，请核对原发票状态和开票资格后重试';

/**
 * Entries in own replace the default ports. The application is inspected once here, so approve
 * sends that snapshot even if a test changes stored afterwards.
 */
async function scene(own: Partial<InvoicingPorts> = {}) {
  const manager = await connectManager();
  const stored = addApplication(manager.world);
  const ports = { ...merchantPorts(manager.scope, () => true), ...own };
  const client = createManagedInvoiceClient(ports);
  const { invoice } = await client.inspect(stored.id);
  const taxItemId = readingTaxItems(manager.world)[0]!.id;
  // The default note has spaces around it, so comparing the posted body also shows that it is
  // trimmed.
  const approve = (note = ' 已核对 ', item = taxItemId) => client.approve(invoice, item, note, true);
  return { ...manager, stored, ports, client, taxItemId, approve };
}
type Scene = Awaited<ReturnType<typeof scene>>;

test('an approval is sent once and stays on record until its own generation has ended', async () => {
  const { approve, client, stored, sent, taxItemId, world } = await scene();
  // Not awaited, so that the second call meets the lock. The third comes after the first has
  // finished and is stopped by the stored record instead.
  const first = approve();
  await expect(approve()).rejects.toThrow('本张发票正在处理，请勿重复点击');
  expect(await first).toMatchObject({ invoice: { lifecycle: 'ACCEPTED' }, pending: true });
  await expect(approve()).rejects.toThrow('原开票结果仍待核对，只能查询原单，不会再次提交');
  expect(sent(APPROVE).map(({ body }) => body)).toEqual([{ taxItemId, reason: '已核对' }]);

  world.later.decide('merchant invoice');
  // The application has ended by now, but an end in generation 0 is older than the recorded
  // approval and must not clear it.
  stored.generation = 0;
  expect((await client.inspect(stored.id)).pending).toBe(true);
  stored.generation = 1;
  expect((await client.inspect(stored.id)).pending).toBe(false);
  expect(await client.pending(stored.id)).toBeNull();
});

// A row without a phase expects the record to be gone. A reply with another number or a lower
// generation counts as unsettled, and so do the 401 and the coded 409. Of the refusals here, only
// the 422 is taken as proof that nothing was applied.
test.each<[Parameters<Scene['faults']['once']>[1], sentence: string | null, phase?: string]>([
  [{ change: 'lifecycleStatus', to: 'DELIVERING' }, null],
  [{ change: 'lifecycleStatus', to: 'RESULT_UNKNOWN' }, null, 'unknown'],
  [{ refuse: 422 }, NOT_APPLIED],
  [{ refuse: 409, code: 'PROVIDER_RESULT_UNKNOWN' }, UNSETTLED, 'unknown'],
  [{ refuse: 401 }, UNSETTLED, 'unknown'],
  [{ change: 'invoiceRequestNo', to: 'FP0' }, UNSETTLED, 'unknown'],
  [{ change: 'generation', to: 0 }, UNSETTLED, 'unknown'],
])('the answer %j ends in %s and leaves the phase %s', async (fault, sentence, phase) => {
  const { approve, client, stored, faults } = await scene();
  const expired = watchSessionExpiry();
  faults.once(APPROVE, fault);
  expect(
    await approve().then(
      () => null,
      (error: Error) => error.message,
    ),
  ).toBe(sentence);
  expect((await client.pending(stored.id))?.phase).toBe(phase);
  expect(expired).toHaveBeenCalledTimes('refuse' in fault && fault.refuse === 401 ? 1 : 0);
});

// Rows with a comma expression change the world or the ports first and then approve. Each refusal
// comes before the record is written, so nothing is left on the phone.
test.each<[string, (scene: Scene) => Promise<unknown>]>([
  ['请填写审核说明并确认本次操作', ({ approve }) => approve(' 好 ')],
  [
    '所选税务项目已失效或不属于当前商户',
    ({ approve, world }) => approve('已核对', readingTaxItems(world).at(-1)!.id),
  ],
  ['原发票或开票资格已变化，请重新查询并核对', ({ approve, stored }) => ((stored.version += 1), approve())],
  [
    '未获得开票管理权限，请联系管理员或社群主',
    ({ approve, owner }) => ((owner.capabilities = []), approve()),
  ],
  [
    '当前版本只查询开票工作区，实际审核提交尚未开放',
    ({ approve, ports }) => ((ports.enabled = false), approve()),
  ],
])('%s: nothing is sent or kept', async (sentence, attempt) => {
  const made = await scene();
  await expect(attempt(made)).rejects.toThrow(sentence);
  expect(made.sent('POST')).toEqual([]);
  expect(await made.client.pending(made.stored.id)).toBeNull();
});

test('a page that is left while the record is written sends nothing and keeps nothing', async () => {
  let isThere = true;
  // Flips isThere just before the record is stored. The approval thus passes its earlier checks,
  // finds the page gone after writing, and has to remove the record without posting.
  const write = (key: string, text: string) => ((isThere = false), securePostDraftStorage.write(key, text));
  const { approve, client, stored, sent } = await scene({
    isCurrent: () => isThere,
    storage: { ...securePostDraftStorage, write },
  });
  await expect(approve()).rejects.toThrow(NOT_APPLIED);
  expect(sent('POST')).toEqual([]);
  expect(await client.pending(stored.id)).toBeNull();
});

// The first text isn't valid JSON; the second parses but lacks the other fields. Either way the
// client must refuse and leave the text untouched, as it may be the trace of a real approval.
test.each([
  ['{', '原开票操作记录无法读取，已保留，请联系支持人员'],
  ['{"version":1}', '原开票操作记录无法确认，请先查询原单'],
])('the record %s blocks and stays', async (text, sentence) => {
  const { approve, ports, stored } = await scene();
  const { key } = managedInvoiceJournal(ports.storage, merchantScope(ports), stored.id);
  await ports.storage.write(key, text);
  await expect(approve()).rejects.toThrow(sentence);
  expect(await ports.storage.read(key)).toBe(text);
});

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c61';

/**
 * Builds a new client from the life's sandbox, account and token, so no client object is carried
 * over a restart.
 */
async function inspectIn({ sandbox: { world }, account, token }: Life) {
  const session = { accountId: account.id, communityId: world.communities.reading.id, token };
  const ports = (await import('../../merchantPorts')).merchantPorts(session, () => true);
  const client = (await import('./createManagedInvoiceClient')).createManagedInvoiceClient(ports);
  return { client, ...(await client.inspect(id)) };
}

// The effects count attempts and not accepted approvals, so a repeated submission would show as 2
// while the first is still waiting on the server.
test('an approval survives a crash anywhere', () =>
  surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      addApplication(sandbox.world, { id });
      return sandbox;
    },
    async write(life) {
      const { client, invoice, workspace } = await inspectIn(life);
      await client.approve(invoice, workspace.taxItems[0]!.id, '已核对', true);
    },
    restart: async (life) => ((await inspectIn(life)).pending ? 'pending' : 'nothing'),
    // The server refuses a second approval, so count what was tried.
    effects: ({ world, sent }) => (world.later.waiting.length === 0 ? 0 : sent(APPROVE).length),
  }));
