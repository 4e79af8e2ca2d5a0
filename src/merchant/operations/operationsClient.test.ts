/*
 * Runs the client of the finance workspace against a sandbox server and checks what it hands out,
 * what it sends and what it says when a call goes wrong. Most cases get a connected client from
 * connectFinance, plant a fault on a route, then look at the error, the requests sent or the
 * sandbox's own data. One stored pending record links many of them: a write with an unclear
 * outcome leaves it behind, and it blocks later writes. The last two tests build the client anew
 * in each life, so only what was stored can tell them what happened before a crash.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { API_URL, apiRequest } from '../../core/api';
import { saveAccessToken } from '../../core/session/sessionStorage';
import { surviveCrashes, type Life } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { BOOKS, connectFinance, untouchedInvoice } from '../testing/connectFinance';
import { readUploadLease } from './createInvoiceDocuments';

/**
 * Serves both to plant a fault on the route and to count the requests that reached it.
 */
const REJECT = `POST ${BOOKS}/invoices/{invoiceId}/reject`;
/**
 * Said when the write may have taken effect. The pending record then stays.
 */
const UNKNOWN = '经营操作结果尚未确认，请查询原记录；不会自动重复执行';
/**
 * Said when the server has plainly turned the write down, so nothing is left to settle.
 */
const REFUSED = '本次操作未完成，请核对原记录、资料与处理权限后重试';

test('a page of invoices comes with the adjustments of its own invoices only', async () => {
  const { client, invoices } = await connectFinance();
  expect((await client.invoicePage(1)).adjustments).toHaveLength(2);
  // The second page starts at index 10, so a page holds ten. The total still counts all invoices,
  // not those of the page.
  expect(await client.invoicePage(2)).toMatchObject({
    items: invoices.slice(10),
    total: invoices.length,
    adjustments: [],
  });
});

test('nothing is handed out when the right is lost during the read', async () => {
  const { client, owner, faults, sent } = await connectFinance();
  const answer = faults.hold(`GET ${BOOKS}/finance`);
  const reading = client.finance();
  // The right may be taken away only once the request is out. Otherwise the client could refuse
  // before reading, and the loss during the read would go untested.
  await expect.poll(() => sent(`GET ${BOOKS}/finance`)).toHaveLength(1);
  owner.capabilities = [];
  answer();
  await expect(reading).rejects.toThrow('未获得财务管理权限，请联系管理员或社群主');
});

test('a list that names two merchants is refused', async () => {
  const { client, faults, scope } = await connectFinance();
  // The path changes the second row only, so the first row keeps its merchant and the two
  // disagree.
  faults.once(`GET ${BOOKS}`, { change: '1.merchantProfileId', to: scope.accountId });
  await expect(client.invoicePage()).rejects.toThrow('票据所属商户无法确认，暂不展示或处理');
});

test('a 401 ends the session only while the phone still has this token', async () => {
  const { client, faults, scope } = await connectFinance();
  const expired = watchSessionExpiry();
  for (const [token, reports] of [
    ['newer', 0],
    [scope.token, 1],
  ] as const) {
    // The client keeps the token it was made with, while the phone's stored one changes. With
    // "newer" stored, the 401 concerns a session already replaced and isn't reported.
    await saveAccessToken(token);
    faults.once(`GET ${BOOKS}/finance`, { refuse: 401 });
    await expect(client.finance()).rejects.toMatchObject({ status: 401 });
    // The calls add up over both rounds, 0 and then 1, so the row with the newer token has to come
    // first.
    expect(expired).toHaveBeenCalledTimes(reports);
  }
});

// A 409 or 425 settles the write as refused. A 404, a 401, a lost reply and a reply about another
// id all leave it open.
test.each([
  [{ refuse: 409 }, REFUSED],
  [{ refuse: 425 }, REFUSED],
  [{ refuse: 404 }, UNKNOWN],
  [{ refuse: 401 }, UNKNOWN],
  [{ lost: 'after' }, UNKNOWN],
  [{ change: 'id', to: 'another' }, UNKNOWN],
] as const)('a write that meets %j says "%s"', async (fault, sentence) => {
  const { client, invoice, adjustment, faults } = await connectFinance();
  faults.once(REJECT, fault);
  await expect(client.rejectInvoice(invoice, '抬头有误', true)).rejects.toThrow(sentence);
  // A different target is used on purpose: one pending record covers the whole account in a
  // community, so an open write on the invoice also blocks the adjustment. Success gives undefined
  // here, failure its sentence.
  const next = await client
    .rejectInvoice(adjustment, '金额不符', true)
    .catch((error: Error) => error.message);
  expect(next).toBe(
    sentence === UNKNOWN ? '上次经营操作结果尚未确认，请先查询原记录，不会自动重复执行' : undefined,
  );
});

test('this build refuses an invoice write unsent, and cannot tell that from a lost reply', async () => {
  const { client, invoice, adjustment, sent } = await connectFinance({ request: apiRequest });
  await expect(client.rejectInvoice(invoice, '抬头有误', true)).rejects.toThrow(UNKNOWN);
  // The record is written before the request is made, so a request refused on the phone leaves the
  // same trace as a lost reply.
  expect(await client.pending()).toEqual({ action: 'invoice_reject', targetId: invoice.id });
  const file = { byteSize: 9, sha256: 'a'.repeat(64) };
  await expect(client.documentLease(adjustment, file, true)).rejects.toThrow(
    '上次经营操作未确认，暂不上传新票据',
  );
  // Reading stays possible while a write is pending. Only the start of a new stage is refused.
  const { invoice: fresh } = await client.manualRead(invoice);
  await expect(client.manualStart(fresh, 'manual-review', { reason: '核对无误' }, true)).rejects.toThrow(
    '旧经营原操作尚未确认',
  );
  expect(sent('POST')).toEqual([]);
});

test('a second tap, and a tap on what has changed meanwhile, send nothing', async () => {
  const { client, invoice, sent } = await connectFinance();
  const reject = () => client.rejectInvoice(invoice, '抬头有误', true);
  // Not awaited, so that the second tap meets the first still running.
  const first = reject();
  await expect(reject()).rejects.toThrow('经营操作正在处理中，请勿重复点击');
  await first;
  // The invoice in hand still shows its old state, which no longer matches the server's after the
  // rejection.
  await expect(reject()).rejects.toThrow('原票据状态已变化，请重新查询');
  expect(sent(REJECT)).toHaveLength(1);
});

// The first text isn't JSON, the second is JSON but no object, and the third is an object that
// lacks the owner and target fields, hence its other sentence.
test.each([
  ['{', '原操作记录无法读取，已保留，请联系支持人员'],
  ['[]', '原操作记录无法读取，已保留，请联系支持人员'],
  ['{"action":"invoice_issue"}', '原经营操作记录无法确认，暂不发起新操作'],
])('the stored record %s blocks writes and stays', async (text, sentence) => {
  const { client, invoice, ports, scope } = await connectFinance();
  const scopeText = `${new URL(API_URL).origin}:${scope.accountId}:${scope.communityId}`;
  // Built by hand to match the key the client uses: origin, account and community joined by
  // colons, as hex. If the two drifted apart, the client would find no record and the write would
  // go through.
  const key = `merchant-operations.v1.${Buffer.from(scopeText).toString('hex')}`;
  await ports.storage.write(key, text);
  await expect(client.rejectInvoice(invoice, '抬头有误', true)).rejects.toThrow(sentence);
  expect(await ports.storage.read(key)).toBe(text);
});

// Undefined leaves the choice to the flag of the build, which is off here.
test.each([undefined, true])('a refund is decided only where that is switched on (%s)', async (enabled) => {
  const { client, world } = await connectFinance({ enabled });
  const refund = (await client.refundPage()).items.find(({ status }) => status === 'owner_review')!;
  const input = { decision: 'approve', mode: 'percent', value: '50', reason: '退一半' } as const;
  const said = await client.decideRefund(refund, input, true).catch((error: Error) => error.message);
  // Half of the requested amount must be approved: 50 percent of 2000 minor units would be 1000.
  // When refused, the amount stays null.
  expect([said, world.refunds.byId(refund.id)?.approvedMinor]).toEqual(
    enabled ? [undefined, refund.requestedMinor / 2] : ['本版本暂未开放经营操作，可先查询原记录', null],
  );
});

const objectKey = 'tax-invoices/c/adjustment/a/红.pdf';
/**
 * The key holds a Chinese character, so the path is percent-encoded, while encodeURI leaves the
 * slashes as they are.
 */
const uploadUrl = `https://files.oss-cn-hangzhou.aliyuncs.com/${encodeURI(objectKey)}?Signature=1`;
const upload = { method: 'PUT', objectKey, uploadUrl, headers: {}, expiresAt: '2999-01-01T00:00:00Z' };
const readLease = (reply: unknown) => readUploadLease(reply, 'tax-invoices/c/adjustment/a/');

testReader('an upload lease', readLease, { reference: 'idoc1.a.b', upload });

// Each row spoils one field of a valid lease: its expiry, a key outside the expected folder, a
// port, user info, a foreign host, a path for another object, a broken escape, or a header that is
// unexpected or contains a line break.
test.each([
  [{ expiresAt: '2020-01-01T00:00:00Z' }, '票据上传授权已失效'],
  [{ objectKey: '红.pdf' }, '票据上传授权已失效'],
  [{ uploadUrl: uploadUrl.replace('.com', '.com:8443') }, '票据上传地址不属于本次授权对象'],
  [{ uploadUrl: uploadUrl.replace('//', '//@') }, '票据上传地址不属于本次授权对象'],
  [{ uploadUrl: uploadUrl.replace('.aliyuncs', '.notaliyuncs') }, '票据上传地址不属于本次授权对象'],
  [{ uploadUrl: uploadUrl.replace('/a/', '/b/') }, '票据上传地址不属于本次授权对象'],
  [{ uploadUrl: uploadUrl.replace('.com/', '.com/%/') }, '票据上传地址不属于本次授权对象'],
  [{ headers: { Authorization: 'x' } }, '票据上传请求头无法确认'],
  [{ headers: { 'x-oss-meta': 'a\r\nb' } }, '票据上传请求头无法确认'],
])('an upload with %j is refused', (changes, sentence) => {
  expect(() => readLease({ reference: 'idoc1.a.b', upload: { ...upload, ...changes } })).toThrow(sentence);
});

async function open({ account, token, sandbox: { world } }: Life) {
  const { createMerchantOperationsClient } = await import('./createMerchantOperationsClient');
  const { merchantOperationsPorts } = await import('./merchantOperationsPorts');
  const { unguardedRequest: request } = await import('../../core/testing/unguardedRequest');
  const session = { accountId: account.id, token, communityId: world.communities.reading.id };
  // The request comes after the spread to replace the one from the ports, which would refuse
  // invoice writes unsent in this build.
  return createMerchantOperationsClient({ ...merchantOperationsPorts(session, () => true), request });
}

/**
 * Taken from a sandbox of its own, so this relies on each new sandbox giving the invoice the same
 * id.
 */
const INVOICE_ID = untouchedInvoice(createSandbox().world).id;

async function listed(life: Life) {
  const client = await open(life);
  return { client, entry: (await client.invoicePage()).items.find(({ id }) => id === INVOICE_ID)! };
}

test('a rejection survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { client, entry } = await listed(life);
      await client.rejectInvoice(entry, '抬头有误', true);
    },
    async restart(life) {
      // The pending record is asked first, since while it exists the outcome counts as unsettled,
      // whatever the invoice's status says.
      if (await (await open(life)).pending()) return 'pending';
      return (await listed(life)).entry.status === 'rejected' ? 'done' : 'nothing';
    },
    // An untouched invoice is at version 1. One rejection makes it 2, so the result is 1, and a
    // repeated one would show as 2.
    effects: ({ world }) => world.invoices.byId(INVOICE_ID)!.version - 1,
  }));

test('a stage of a manual invoice survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { client, entry } = await listed(life);
      const { invoice, journal } = await client.manualRead(entry);
      // A journal means an earlier life already began this stage, so the original request is
      // replayed instead of a second one being started.
      if (journal) await client.manualReplay(invoice, 'manual-review', true);
      else await client.manualStart(invoice, 'manual-review', { reason: '核对无误' }, true);
    },
    async restart(life) {
      const { client, entry } = await listed(life);
      if (!(await client.manualRead(entry)).journal) return 'nothing';
      // The journal only proves a start. The receipt from the lookup tells whether the server
      // finished the stage.
      return (await client.manualLookup(entry, 'manual-review')).response.receipt ? 'done' : 'pending';
    },
    effects: ({ world }) => world.manualReceipts.size,
  }));
