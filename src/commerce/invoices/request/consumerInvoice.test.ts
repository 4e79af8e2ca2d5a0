/*
 * Drives the invoice client, its body builder and its reply readers against a sandbox server whose
 * faults are set per request. The tests follow one rule through refusals, lost replies, closed
 * pages and crashes: a request that may have made an invoice stays pending and isn't sent again.
 * They look at the stored record and at the requests the sandbox received, as well as at what the
 * client returns.
 */
import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { API_URL, apiRequest } from '../../../core/api';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { DRAFT, invoiceScene } from '../../testing/invoiceScene';
import { findOrderInvoice, readOrderInvoice } from './consumerInvoice';
import { consumerInvoiceBody, type ConsumerInvoiceDraft } from './consumerInvoiceDraft';

const READ = 'GET /invoices/orders/{id}';
const WRITE = 'POST /invoices/orders/{id}';
const PENDING = '原开票申请尚未确认，请先核对结果';
const BAD_TITLE = '请填写有效的发票抬头、单位税号及接收邮箱';
const BAD_SPECIAL = '专票须使用单位抬头，并完整填写税号、地址电话和开户行账号';
/**
 * The values sit near the limits of the body builder: the tax number has exactly the six
 * characters required, and the address ends in a space that the body must lose.
 */
const SPECIAL = {
  ...DRAFT,
  invoiceKind: 'special',
  titleType: 'organization',
  purchaserTaxNo: '913301',
  purchaserAddressPhone: '梧桐巷 1 号 ',
  purchaserBankAccount: '城南支行 62',
} as const;

/**
 * openClient is handed on with the first client, so that a test can open another one over the same
 * storage or with its own request function.
 */
async function start(title?: string) {
  const sandbox = connectSandbox();
  const scene = invoiceScene(sandbox, await sandbox.signIn(), title);
  return { sandbox, ...scene, client: scene.openClient() };
}

// The first draft still carries a tax number, address and bank account, and all three must be
// dropped for an individual's ordinary invoice. The second is compared as JSON text, which pins
// the order of the keys too; toEqual would ignore that.
test('a body holds only what its kind of invoice needs, trimmed', () => {
  expect(consumerInvoiceBody({ ...SPECIAL, invoiceKind: undefined, titleType: 'individual' })).toEqual({
    titleType: 'individual',
    purchaserName: '林小满',
  });
  expect(JSON.stringify(consumerInvoiceBody({ ...SPECIAL, deliveryEmail: 'a@b.cn' }))).toBe(
    '{"titleType":"organization","purchaserName":"林小满","purchaserTaxNo":"913301","deliveryEmail":"a@b.cn",' +
      '"invoiceKind":"special","purchaserAddressPhone":"梧桐巷 1 号","purchaserBankAccount":"城南支行 62"}',
  );
});

// Each row breaks one rule of a valid special draft, and the sentence shows which check met it
// first. '91330' has five characters where six are needed. ' 622 ' is five long but three once
// trimmed, below the minimum of four. The individual with a control character fails on the title
// although that tax number would never be sent, while the plain individual passes the title and
// fails as a special invoice.
test.each<[Partial<ConsumerInvoiceDraft>, string]>([
  [{ purchaserName: ' ' }, BAD_TITLE],
  [{ purchaserName: '名'.repeat(201) }, BAD_TITLE],
  [{ purchaserTaxNo: '91330' }, BAD_TITLE],
  [{ deliveryEmail: 'a@b' }, BAD_TITLE],
  [{ titleType: 'individual', purchaserTaxNo: 'a\u007fb' }, BAD_TITLE],
  [{ titleType: 'individual' }, BAD_SPECIAL],
  [{ purchaserBankAccount: ' 622 ' }, BAD_SPECIAL],
  [{ purchaserAddressPhone: '梧桐巷\n1 号' }, '请核对发票类型、注册地址电话和开户行账号'],
])('a wrong draft is refused (%#)', (changes, sentence) => {
  expect(() => consumerInvoiceBody({ ...SPECIAL, ...changes })).toThrow(sentence);
});

test('a request is sent once, proved and then issued; a second one finds it', async () => {
  const { sandbox, client, session, orderId } = await start();
  const first = client.submit(SPECIAL);
  // The first submit has set its flag before its first await, so this second call is turned away
  // without touching the network.
  await expect(client.submit(SPECIAL)).rejects.toThrow('正在申请发票，请勿重复提交');
  expect(await first).toMatchObject({ originalRequestConfirmed: true, invoice: { status: 'requested' } });
  const origin = Buffer.from(new URL(API_URL).origin).toString('hex');
  // The record keeps the draft as it was typed, trailing space included, since only the body is
  // trimmed. It has no receiptId left, because confirming rewrites it without one.
  expect(await storage.read(`consumer-invoice.v1.${origin}.${session.accountId}.${orderId}`)).toBe(
    JSON.stringify({ draft: SPECIAL, pending: false }),
  );
  sandbox.world.later.decide('platform invoice');
  // DRAFT is not the draft that was sent, yet the order already has an invoice, so submit returns
  // that one before it writes or posts anything. With no receipt id in the record, nothing is
  // confirmed in this call.
  expect(await client.submit(DRAFT)).toMatchObject({
    originalRequestConfirmed: false,
    invoice: { status: 'issued' },
  });
  expect(sandbox.sent(WRITE)).toHaveLength(1);
});

// Only the 409 is among the statuses that clear the pending mark; after 429, 500 or a lost reply
// the invoice may exist. A receipt with another title fails before its id is stored. One with
// another id is stored, but the invoice read afterwards has a different id, so the proof fails.
test.each([
  ['a refusal', { refuse: 409 }, false],
  ['too many requests', { refuse: 429 }, true],
  ['a failure of the server', { refuse: 500 }, true],
  ['a lost reply', { lost: 'after' }, true],
  ['a receipt for another title', { change: 'purchaserName', to: '别人' }, true],
  ['a receipt for another invoice', { change: 'id', to: '11111111-1111-4111-8111-111111111111' }, true],
] as const)('after %s the draft stays, pending: $2', async (_, fault, pending) => {
  const { sandbox, client } = await start();
  sandbox.faults.once(WRITE, fault);
  await expect(client.submit(DRAFT)).rejects.toThrow();
  expect(await client.load()).toMatchObject({ draft: DRAFT, pending, originalRequestConfirmed: false });
});

test.each(['the request is sent', 'it is refused'])(
  'a request whose page was left before %s stays pending',
  async (moment) => {
    const { sandbox, openClient } = await start();
    // The callback reads client only when a POST goes out, by which time the constant has been
    // assigned.
    const client = openClient((path, options, token) => {
      if (options?.method === 'POST') client.dispose();
      return unguardedRequest(path, options, token);
    });
    if (moment === 'the request is sent') {
      const { write } = storage;
      vi.spyOn(storage, 'write').mockImplementationOnce((...record) => write(...record).then(client.dispose));
    }
    sandbox.faults.once(WRITE, { refuse: 409 });
    await expect(client.submit(DRAFT)).rejects.toThrow('账号或订单已变化，请重新进入');
    // A fresh client has to read the stored record, because the disposed one fails its own check.
    expect(await openClient().load()).toMatchObject({ draft: DRAFT, pending: true });
  },
);

// The pending mark is written before apiRequest gets to refuse, and that refusal isn't one of the
// server statuses that clear it. The second submit and saveDraft therefore both stop at the mark,
// with no POST sent.
test('this build refuses the request unsent, and the order takes no other', async () => {
  const { sandbox, openClient } = await start();
  const client = openClient(apiRequest);
  await expect(client.submit(DRAFT)).rejects.toThrow('当前版本暂不支持这项交易，请选择其他可用功能');
  await expect(client.submit(DRAFT)).rejects.toThrow(PENDING);
  await expect(client.saveDraft(DRAFT)).rejects.toThrow(PENDING);
  expect(sandbox.sent('POST')).toEqual([]);
});

// Eligibility is tested before the pending record is written, so an order that can't have an
// invoice leaves the storage empty.
test.each(['写给新手的阳台种菜手记', '中秋夜游城墙'])('the order of %s gets no invoice', async (title) => {
  const { client } = await start(title);
  await expect(client.submit(DRAFT)).rejects.toThrow('当前订单不满足开票条件，请核对原订单');
  expect(await storage.read(client.key)).toBeNull();
});

test('a damaged record blocks and stays', async () => {
  const { client, orderId } = await start();
  // The order id serves as a well-formed receiptId, so the record breaks just one rule: a receipt
  // id may only stand beside pending: true.
  const damaged = JSON.stringify({ draft: DRAFT, pending: false, receiptId: orderId });
  await storage.write(client.key, damaged);
  // load, saveDraft and submit all read the journal before they write, so the damaged text must
  // survive each of them.
  for (const act of [client.load, client.saveDraft, client.submit]) {
    await expect(act(DRAFT)).rejects.toThrow('本机开票草稿无法核对，原记录已保留');
  }
  expect(await storage.read(client.key)).toBe(damaged);
});

test('only a 405 turns to the list, for good, and a 401 leads to sign-in', async () => {
  const { sandbox, client, orderId } = await start('周末木工体验');
  const expired = watchSessionExpiry();
  // The three refusals meet the first three loads in turn. The 401 is passed on, the 404 becomes a
  // sentence, and the 405 makes the same load go on to the list. The fourth load goes straight
  // there, which is why the count of exact reads stays at three.
  for (const status of [401, 404, 405]) sandbox.faults.once(READ, { refuse: status });
  await expect(client.load()).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
  await expect(client.load()).rejects.toThrow('按订单查询发票暂未接通或订单不可访问');
  expect((await client.load()).invoice?.netAmountMinor).toBe(16_800);
  // The copy gets an id of its own, so what fails here is the rule of one consumer invoice for an
  // order, not the check for repeated ids.
  sandbox.world.invoices.all.push({ ...sandbox.world.invoices.ofOrder(orderId)!, id: orderId });
  await expect(client.load()).rejects.toThrow('订单发票记录重复，请联系平台客服');
  expect(sandbox.sent(READ)).toHaveLength(3);
});

test(
  'killed anywhere, an invoice is asked for once',
  () =>
    surviveCrashes({
      write: async ({ sandbox, token }) =>
        (await import('../../testing/invoiceScene')).invoiceScene(sandbox, token).openClient().submit(DRAFT),
      // A load that fails counts as pending, since it tells nothing about whether the invoice was
      // made. Only a record that isn't pending can report 'done' or 'nothing', depending on
      // whether an invoice was read.
      async restart({ sandbox, token }) {
        const { openClient } = (await import('../../testing/invoiceScene')).invoiceScene(sandbox, token);
        const found = await openClient()
          .load()
          .catch(() => null);
        if (!found || found.pending) return 'pending';
        return found.invoice ? 'done' : 'nothing';
      },
      // Counts the invoices the sandbox really holds for this item, so a second request would show
      // up even if the client believed it had sent one.
      effects: ({ world }) =>
        world.invoices.all.filter(({ itemName }) => itemName === '二十四节气小课·夏').length,
    }),
  120_000,
);

/**
 * Takes an invoice that belongs to an order and derives the owner from it, so the readers'
 * equality checks hold for the unchanged reply. The variant without a kind covers the optional
 * field.
 */
const invoice = createSandbox().world.invoices.all.find(({ orderId }) => orderId)!;
const owner = { accountId: invoice.applicantUserId, orderId: invoice.orderId! };
const kindless = { ...invoice, invoiceKind: undefined };
testReader(
  "an order's invoice",
  (reply) => readOrderInvoice(reply, owner),
  { invoice },
  { invoice: kindless },
  { invoice: null },
);
testReader('an invoice in the list', (reply) => findOrderInvoice(reply, owner), [invoice], [kindless], []);
