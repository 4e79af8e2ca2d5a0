/*
 * Tests the parts beneath the invoice screen: readers of server replies, the payload of the form,
 * download links, the stored request and the paged list. The first half feeds hand-made values to
 * pure functions, starting from one valid sample and spoiling one thing at a time. The second half
 * signs in to a sandbox server and injects faults, to show that a request is sent at most when it
 * should be, survives a crash, and that pages from different states of the list don't mix.
 */
import { expect, test, vi } from 'vitest';

import type { World } from '../../../../sandbox/world';
import { surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { createInvoicePages } from './list/createInvoicePages';
import { customerInvoice, invoiceAdjustments, invoiceList } from './customerInvoice';
import { requestCustomerInvoice } from './customerInvoiceClient';
import { customerInvoicePage } from './list/customerInvoicePage';
import { invoiceDetails } from './invoiceDetails';
import { emptyInvoiceFields, type InvoiceFields, invoiceFieldsPayload } from './request/invoiceFields';
import { invoiceJournal } from './request/invoiceJournal';
import { pendingDraft } from './request/orderInvoiceSteps';
import { safeInvoiceLink } from './documents/safeInvoiceLink';

const REQUEST = 'POST /invoices/orders/{id}';
const PAGE = 'GET /invoices/me/page';
/**
 * The smallest valid form: an ordinary invoice to an individual needs no more than a name.
 */
const fields = { ...emptyInvoiceFields(), purchaserName: '林小满' };
/**
 * Never aborted and always current, for tests where nothing should interrupt the work.
 */
const running = { signal: new AbortController().signal, isCurrent: () => true };
/**
 * The default title is an order that has no invoice yet but can have one. A misspelt title fails
 * at once on the missing id.
 */
const orderOf = ({ pastOrders }: World, title = '二十四节气小课·夏') =>
  pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id;

/**
 * Its amounts agree, 300 - 100 = 200, so a refusal in the cases below comes from the field that
 * was changed.
 */
const invoice = {
  id: 'b',
  orderId: 'o',
  applicantUserId: 'u',
  invoiceType: 'consumer_sale',
  invoiceKind: 'ordinary',
  titleType: 'individual',
  status: 'issued',
  issuerName: '平台',
  itemName: '课',
  invoiceRequestNo: 'FP1',
  purchaserName: '林',
  amountMinor: 300,
  redAdjustedMinor: 100,
  netAmountMinor: 200,
  requestedAt: '2026-05-01T08:00:00Z',
};
/**
 * The total follows the number of items, so a page is consistent unless a test overrides a field.
 */
const pageOf = (...items: object[]) => ({ items, total: items.length, page: 1, pageSize: 10, pageCount: 1 });
const grant = { available: true, downloadUrl: 'https://files.example.cn/a.pdf?sign=1', expiresAt: null };

// The additional sample has a null orderId, which an invoice may have.
testReader('invoices', (reply) => invoiceList(reply, 'u'), [invoice], [{ ...invoice, orderId: null }]);
testReader(
  'a page of invoices',
  (reply) => customerInvoicePage(reply, 'u', 1),
  pageOf(invoice),
  pageOf({ ...invoice, orderId: null }),
);
testReader('adjustments', invoiceAdjustments, [
  { id: 'a', invoiceId: 'b', amountMinor: 1, status: 'issued' },
]);
testReader('a link', (reply) => safeInvoiceLink(reply, false), grant);

// Each row pairs a part of the expected message with a read that must throw it. Among them are a
// net of 300 where 200 is due, a total of 0 beside one item, and a sole page with one item that
// claims 2. The last two rows are pages with two entries that can't stand together: one differs in
// its id alone, the other repeats the id with an earlier date.
test.each<[string, () => unknown]>([
  ['发票与当前账号不一致', () => invoiceList([invoice], 'other')],
  ['尚未核对一致', () => invoiceList([{ ...invoice, netAmountMinor: 300 }], 'u')],
  ['数量未确认', () => invoiceList({ items: [invoice], total: 0 }, 'u')],
  ['暂时无法核对', () => customerInvoicePage({ ...pageOf(invoice), total: 2 }, 'u', 1)],
  ['列表已变化', () => customerInvoicePage(pageOf(invoice, { ...invoice, id: 'c' }), 'u', 1)],
  [
    '列表已变化',
    () => customerInvoicePage(pageOf(invoice, { ...invoice, requestedAt: '2026-01-01' }), 'u', 1),
  ],
])('refusal %#: %s', (sentence, read) => expect(read).toThrow(sentence));

// The sample carries no stage and no money unit, so its amounts are announced as unconfirmed
// instead of being shown as 300 or 3.00. The raw database message must be replaced by a general
// sentence.
test('an invoice without stage and units is shown, and a technical reason is not', () => {
  const lines = invoiceDetails(customerInvoice({ ...invoice, failureMessage: 'SQLSTATE 23505' }, 'u'));
  expect(lines[0]).toBe('状态待确认');
  expect(lines[4]).toBe('原金额：金额单位待确认；已红冲：金额单位待确认；当前净额：金额单位待确认');
  expect(lines.slice(6)).toEqual(['开票结果尚待核对，请查看原申请进度']);
});

const company = { titleType: 'organization', purchaserTaxNo: '123456' } as const;
/**
 * Holds what a special invoice needs beyond an ordinary one; the cases below spoil one of these
 * fields at a time.
 */
const special = {
  ...company,
  invoiceKind: 'special',
  purchaserAddressPhone: '城南一号',
  purchaserBankAccount: '6222',
} as const;

// The limits are tested just past the edge: 201 characters where 200 are allowed, and a bank
// account of 622 where 6222 passes. The tax number 12345 with a trailing space has six characters,
// but five once trimmed. The 301 spaces show that an overlong field is refused even though it is
// blank.
test.each<[Partial<InvoiceFields>, string]>([
  [{ purchaserName: '林'.repeat(201) }, '200字以内'],
  [{ deliveryEmail: ' '.repeat(301) }, '发票草稿暂时无法读取'],
  [{ ...company, purchaserTaxNo: '12345 ' }, '纳税人识别号'],
  [{ deliveryEmail: 'lin@home' }, '接收邮箱'],
  [{ ...special, titleType: 'individual' }, '专票须'],
  [{ ...special, purchaserBankAccount: '622' }, '专票须'],
])('fields %# are refused', (changes, sentence) => {
  expect(() => invoiceFieldsPayload({ ...fields, ...changes })).toThrow(sentence);
});

// A form can still hold tax and bank details from an earlier choice of kind. They must not reach
// the server for an ordinary invoice to an individual.
test('only the fields that kind and title ask for are sent', () => {
  const hidden = {
    ...fields,
    ...special,
    invoiceKind: 'ordinary',
    titleType: 'individual',
    deliveryEmail: ' ',
  } as const;
  // The strict comparison also fails on keys set to undefined, so the unwanted fields have to be
  // absent altogether. The blank email is dropped as well.
  expect(invoiceFieldsPayload(hidden)).toStrictEqual({
    invoiceKind: 'ordinary',
    titleType: 'individual',
    purchaserName: '林小满',
  });
  expect(invoiceFieldsPayload({ ...fields, ...special })).toStrictEqual({
    ...special,
    purchaserName: '林小满',
  });
});

// Each address differs from an acceptable one in a single way: scheme, user name, port, fragment,
// or a host that isn't a public name. A URL parser reads the backslash as a slash, so the text
// after it only looks like a host. It also turns 0x7f.1 into 127.0.0.1.
test.each([
  'http://files.example.cn/a',
  'https://lin@files.example.cn/a',
  'https://files.example.cn:8443/a',
  'https://files.example.cn/a#b',
  'https://files.example.cn\\@evil.cn/',
  'https://files.internal./a',
  'https://0x7f.1/a',
  'https://[::1]/a',
  'https://files/a',
])('%s is no link to an invoice', (downloadUrl) => {
  expect(() => safeInvoiceLink({ ...grant, downloadUrl }, false)).toThrow('不安全');
});

test('a link is held until it expires, and a minute at most', () => {
  // With the clock fixed at 0, the expected times can be read as plain durations in milliseconds.
  const now = vi.spyOn(Date, 'now').mockReturnValue(0);
  const until = (expiresAt: unknown) => safeInvoiceLink({ ...grant, expiresAt }, false).until;
  // No given end allows the full minute, an end after ten minutes is cut to one, and an end after
  // 20 seconds is kept: 60000, 60000 and 20000.
  expect([null, '1970-01-01T00:10:00Z', '1970-01-01T00:00:20Z'].map(until)).toEqual([60_000, 60_000, 20_000]);
  // A missing end isn't the same as null and is refused, as is an end equal to the present moment.
  for (const end of [undefined, '1970-01-01T00:00:00Z']) expect(() => until(end)).toThrow('已过期');
  now.mockRestore();
});

test('a pending request only ever learns its invoice, once', async () => {
  const journal = invoiceJournal({ accountId: 'u', token: 't' }, 'o');
  const other = { ...fields, purchaserName: '陈' };
  // Both writes start together, so the journal must take them in order: first the request without
  // an invoice, then the same one with invoice x. The other way round, the later write would drop
  // the id and be refused.
  await Promise.all([journal.write(pendingDraft(fields)), journal.write(pendingDraft(fields, 'x'))]);
  // In turn: another invoice id, the id forgotten, other requested fields under the same id, and
  // no pending request at all. Each would lose or falsify what was sent.
  for (const draft of [
    pendingDraft(fields, 'y'),
    pendingDraft(fields),
    pendingDraft(other, 'x'),
    { fields, pending: null },
  ]) {
    await expect(journal.write(draft)).rejects.toThrow('原发票申请待核对，不能覆盖原资料');
  }
  // The form's own fields may still change, since the pending part keeps the fields that were
  // sent.
  const edited = { ...pendingDraft(fields, 'x'), fields: other };
  await journal.write(edited);
  expect(await journal.read()).toEqual(edited);
});

/**
 * Like the sandbox alone, with the session of its signed-in member added as the scope that the
 * client functions take.
 */
async function signedIn() {
  const sandbox = connectSandbox();
  const scope = {
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    request: unguardedRequest,
  };
  return { ...sandbox, scope };
}

test('nothing is sent for an order that has its invoice or can’t have one, and a reply for another order is refused', async () => {
  const { world, scope, sent, faults } = await signedIn();
  const request = (title?: string, enabled = true) =>
    requestCustomerInvoice(scope, orderOf(world, title), fields, running.signal, running.isCurrent, enabled);
  await expect(request(undefined, false)).rejects.toThrow('本版尚未开放提交');
  // An order with an invoice gets that very invoice back, even a fully corrected one, and no
  // request goes out.
  expect(await request('初秋溯溪一日')).toMatchObject({ status: 'red_adjusted' });
  await expect(request('中秋夜游城墙')).rejects.toThrow('尚不满足申请条件');
  // An empty list that claims a total of 1 is incomplete, so it mustn't be taken as proof that
  // there is no invoice.
  faults.once('GET /invoices/me', { answer: '{"items":[],"total":1}' });
  await expect(request()).rejects.toThrow('还未完整读取');
  // Checked before the last case, which does send its request and then refuses the altered reply.
  expect(sent(REQUEST)).toEqual([]);
  faults.once(REQUEST, { change: 'orderId', to: 'other' });
  await expect(request()).rejects.toThrow('申请返回与原订单不一致');
});

// Write runs the submission that may be cut short, restart tells from storage alone what a new
// start would know, and effects counts the invoices that the server made for the order.
test('an invoice request survives a crash anywhere', () =>
  surviveCrashes({
    async write({ sandbox, account, token }) {
      // Imported while the callback runs, so it works with the modules loaded at that time and not
      // with those bound at the top of the file.
      const { unguardedRequest: request } = await import('../../../core/testing/unguardedRequest');
      const scope = { accountId: account.id, token, request };
      const orderId = orderOf(sandbox.world);
      const save = (await import('./request/invoiceJournal')).invoiceJournal(scope, orderId).write;
      return (await import('./request/orderInvoiceSteps')).submitInvoice(
        { ...running, scope, orderId, save },
        fields,
        true,
      );
    },
    async restart({ sandbox, account, token }) {
      const journal = (await import('./request/invoiceJournal')).invoiceJournal(
        { accountId: account.id, token },
        orderOf(sandbox.world),
      );
      // Three states can be left behind: no stored request, one whose outcome is unknown, and one
      // that knows its invoice.
      const pending = (await journal.read())?.pending;
      if (!pending) return 'nothing';
      return pending.invoiceId ? 'done' : 'pending';
    },
    effects: ({ world }) => world.invoices.all.filter(({ orderId }) => orderId === orderOf(world)).length,
  }));

test('pages of a list that changed are never mixed, and the rows go only with the right to see them', async () => {
  const { world, scope, faults, sent } = await signedIn();
  const add = () =>
    world.invoices.add({
      applicantUserId: scope.accountId,
      issuerName: '平台',
      itemName: '课',
      purchaserName: '林',
      amountMinor: 1,
    });
  const own = () => world.invoices.all.filter(({ applicantUserId }) => applicantUserId === scope.accountId);
  // At ten rows a page, 21 invoices leave a third page after the two that the test reads.
  while (own().length < 21) add();
  const pages = createInvoicePages(scope);
  const shown = () => pages.getSnapshot().items.map(({ id }) => id);
  const first = (count: number) =>
    own()
      .slice(0, count)
      .map(({ id }) => id);
  // The page numbers of the latest requests, which show whether the list went on or started over.
  const asked = (count: number) =>
    sent(PAGE)
      .slice(-count)
      .map(({ query }) => new URLSearchParams(query).get('page'));

  await pages.refresh(running);
  // The second page fails, so the first stays in view, but trusted becomes null: the rows are no
  // longer vouched for until a read succeeds.
  faults.once(PAGE, { refuse: 404 });
  await pages.loadMore(running);
  expect(pages.getSnapshot()).toMatchObject({
    error: '暂时无法读取发票记录，请稍后重试',
    trusted: null,
    page: 1,
  });
  // The list grows between the failure and the retry. The retry asks for page 2, finds that the
  // list has changed, and reads pages 1 and 2 anew, hence 2, 1, 2.
  add();
  await pages.retry(running);
  expect(asked(3)).toEqual(['2', '1', '2']);
  // Computed after the new invoice was added, so rows kept from the earlier first page would not
  // match.
  expect(shown()).toEqual(first(20));

  // A single reply with a total one too high disagrees with the others, so the refresh fails and
  // the 20 rows stay.
  faults.once(PAGE, { change: 'total', to: own().length + 1 });
  await pages.refresh(running);
  expect(pages.getSnapshot().error).toBe('发票记录读取失败，请重试；已读取内容暂予保留');
  expect(shown()).toEqual(first(20));
  // A 403 differs from the other failures: the member may no longer see the rows, so they are
  // removed rather than kept.
  faults.once(PAGE, { refuse: 403 });
  await pages.retry(running);
  expect(shown()).toEqual([]);
});
