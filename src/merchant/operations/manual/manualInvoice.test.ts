/*
 * Tests manual invoicing from the inside out. The first cases build requests and validate answers
 * directly, the middle ones drive a journal created for one scope, and the last two run the whole
 * client against the backend that connectFinance sets up. `review` and `fileRequest` supply
 * requests, while `settled` and `notFound` build answers that fit them. A case then alters one
 * part of a fitting answer or of a stored text, so that the refusal can be put down to that part.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { BOOKS, connectFinance } from '../../testing/connectFinance';
import { createManualInvoiceRecovery } from './createManualInvoiceRecovery';
import {
  createManualInvoiceRequest,
  type ManualInvoiceRequest,
  normalizeManualScope,
} from './manualInvoiceRequest';
import { validateManualInvoiceResponse } from './manualInvoiceResponse';

/**
 * The sentence carried by protocolError, spelled out here, so a change of wording there makes
 * these tests fail.
 */
const UNVERIFIED = '原手工开票记录无法核实，请保留原记录并重新查询';
/**
 * Five distinct ids, so putting one in the place of another gives a well-formed UUID that belongs
 * to the wrong thing.
 */
const [actorUserId, communityId, merchantProfileId, invoiceId, operationId] = Array.from({ length: 5 }, () =>
  randomUUID(),
);
/**
 * Already in normalized form, with lower-case ids and no slash at the end, which is why the result
 * of normalizeManualScope can be compared with it directly.
 */
const scope = { apiScope: 'https://api.example/v1', actorUserId, communityId, merchantProfileId, invoiceId };
const versions = { expectedGeneration: 1, expectedVersion: 2 };
const FILE = { fileName: 'invoice.pdf', mimeType: 'application/pdf', byteSize: 9, sha256: 'a'.repeat(64) };

/**
 * Without a key each call draws a fresh one, so two calls give two different requests even for the
 * same reason.
 */
const review = (reason = '核对无误', key: string = randomUUID()) =>
  createManualInvoiceRequest(scope, 'manual-review', { ...versions, reason }, key);
/**
 * Awaited at the top level because `granted`, built from it, is needed while the tests are still
 * being registered.
 */
const fileRequest = await createManualInvoiceRequest(
  scope,
  'document-init',
  { ...versions, ...FILE },
  randomUUID(),
);

/**
 * Builds the final answer that fits a request: the receipt repeats the request without its payload
 * and adds the two expected versions. A null result makes it a rejection. `changes` reach the
 * receipt alone, so a changed status there contradicts the outer one.
 */
function settled({ payload: _, ...request }: ManualInvoiceRequest, result: object | null, changes = {}) {
  const status = result ? 'completed' : 'rejected';
  const rejection = result ? null : { code: 'NO', provesNotApplied: true, mayStartNewIntent: true };
  const receipt = {
    ...request,
    ...versions,
    operationId,
    status,
    completedAt: '2026-05-01T00:00:00Z',
    result,
    rejection,
  };
  // The outer result is the live part of an answer. Null is accepted there and simply comes back
  // as null.
  return { status, receipt: { ...receipt, ...changes }, result: null };
}
/**
 * Version 3 lies above the expected 2, and a null number is accepted because a review's payload
 * holds no invoiceNo.
 */
const reviewed = { invoiceId, generation: 1, version: 3, invoiceNo: null };
/**
 * Both flags have to be false for the answer to be accepted. The id may stay null until an
 * operation is known.
 */
const notFound = ({ identity }: ManualInvoiceRequest, id: string | null = null) => ({
  status: 'not_found',
  identity,
  operationId: id,
  provesNotApplied: false,
  mayStartNewIntent: false,
});

const granted = settled(fileRequest, { documentOperationId: operationId, ...FILE });
testReader('the answer to a stage', (reply) => validateManualInvoiceResponse(fileRequest, reply), granted);

test('the same request has one fingerprint, however it was spelt', async () => {
  const key = randomUUID();
  // The key is lower-cased and the reason trimmed before hashing, so both spellings give equal
  // requests, fingerprint included.
  expect(await review(' 核对无误 ', key.toUpperCase())).toEqual(await review('核对无误', key));
  expect(normalizeManualScope({ ...scope, apiScope: `${scope.apiScope}/` })).toEqual(scope);
  // The first reason trims to one character, below the minimum of two. The second contains a line
  // break, which the character check refuses.
  for (const reason of [' 好 ', '核对\n无误']) await expect(review(reason)).rejects.toThrow(UNVERIFIED);
});

// Each change breaks one link to the request. Version 1, for example, is below the expected 2, and
// the status 'rejected' disagrees with the outer 'completed'.
test.each([
  { requestFingerprint: 'b'.repeat(64) },
  { merchantProfileId: communityId },
  { expectedVersion: 3 },
  { status: 'rejected' },
  { result: { ...reviewed, version: 1 } },
  { result: { ...reviewed, invoiceId: communityId } },
])('a receipt with %j proves nothing', async (changes) => {
  const request = await review();
  expect(() => validateManualInvoiceResponse(request, settled(request, reviewed, changes))).toThrow(
    UNVERIFIED,
  );
});

test('a journal lets a stage begin again only after a rejection, and keeps a receipt for good', async () => {
  const journal = createManualInvoiceRecovery(scope);
  // Same stage and same reason, but different keys: to the journal these are two separate
  // requests.
  const [first, second] = [await review(), await review()];
  await journal.prepare(first);
  // This answer settles nothing, yet it names an operation id to which later answers for the same
  // request are held.
  await journal.resolve(first, notFound(first, operationId));
  // Reuses the first key with another reason, so the fingerprint differs: a key can't be given new
  // content.
  const altered = await review('另一个说明', first.identity.requestKey);
  // While the first review is unsettled there is no room for a rival review, for a changed copy of
  // it, or for the next stage.
  for (const refused of [second, altered, fileRequest])
    await expect(journal.prepare(refused)).rejects.toThrow(UNVERIFIED);
  // A different operation id contradicts the one remembered above.
  await expect(journal.resolve(first, notFound(first, randomUUID()))).rejects.toThrow(UNVERIFIED);

  // The rejection frees the stage, so `second`, refused a moment ago, is now accepted.
  await journal.resolve(first, settled(first, null));
  await journal.prepare(second);
  await journal.resolve(second, settled(second, reviewed));
  // The same receipt with another completion time. A stored receipt can neither be swapped for it
  // nor be undone by a later not_found.
  const later = settled(second, reviewed, { completedAt: '2026-05-02T00:00:00Z' });
  for (const answer of [later, notFound(second)])
    await expect(journal.resolve(second, answer)).rejects.toThrow(UNVERIFIED);
  // A completed review still stands, so a third one is refused, although the next stage may now
  // begin.
  await expect(journal.prepare(await review())).rejects.toThrow(UNVERIFIED);
  await journal.prepare(fileRequest);
  expect((await journal.read())?.operations.map(({ status }) => status)).toEqual([
    'rejected',
    'completed',
    'prepared',
  ]);
});

// The first edit no longer fits the fingerprint, the second adds a key that a rewritten journal
// wouldn't have, and the third claims completion without a receipt.
test.each([
  ['核对无误', '核对有误'],
  ['"receipt":null', '"receipt":null,"more":1'],
  ['"prepared"', '"completed"'],
])('a journal in which %s became %s blocks, and stays', async (from, to) => {
  let stored: string | null = null;
  const write = async (_key: string, text: string) => void (stored = text);
  const journal = createManualInvoiceRecovery(scope, {
    read: async () => stored,
    write,
    remove: async () => {},
  });
  const request = await review();
  await journal.prepare(request);
  // Keeps a copy of the damaged text, so the last check can show that the refusal wrote nothing
  // over it.
  const damaged = (stored = String(stored).replace(from, to));
  await expect(journal.markPending(request)).rejects.toThrow(UNVERIFIED);
  expect(stored).toBe(damaged);
});

test('a lost stage is not repeated once its invoice has moved on', async () => {
  const { client, invoice: entry, faults, sent, world } = await connectFinance();
  const { invoice } = await client.manualRead(entry);
  const route = `POST ${BOOKS}/invoices/{invoiceId}/manual-review`;
  faults.once(route, { lost: 'before' });
  await expect(client.manualStart(invoice, 'manual-review', { reason: '核对无误' }, true)).rejects.toThrow();
  // Moves the invoice on at the backend, so the version stored in the lost request no longer fits.
  world.invoices.byId(invoice.id)!.version += 1;
  const { invoice: moved } = await client.manualRead(entry);
  await expect(client.manualReplay(moved, 'manual-review', true)).rejects.toThrow('原阶段版本已变化');
  // The single entry is the first attempt, so the replay was refused before it sent anything.
  expect(sent(route)).toHaveLength(1);
});

test('stages go in order, a lost one is repeated as it was, and an issue waits for its file', async () => {
  const { client, invoice: entry, faults, sent } = await connectFinance();
  const read = async () => (await client.manualRead(entry)).invoice;
  const asked = await read();
  // No review has been completed yet, so the second stage can't begin.
  await expect(client.manualStart(asked, 'document-init', FILE, true)).rejects.toThrow(
    '请先核对已完成的手工审核',
  );
  await expect(client.manualLookup(entry, 'issue')).rejects.toThrow('本机没有该阶段原请求');

  const route = `POST ${BOOKS}/invoices/{invoiceId}/manual-review`;
  const start = () => client.manualStart(asked, 'manual-review', { reason: '核对无误' }, true);
  faults.once(route, { lost: 'before' });
  await expect(start()).rejects.toThrow();
  // The lost request is still in the journal, so starting afresh is refused and the caller has to
  // ask for a replay.
  await expect(start()).rejects.toThrow('已有该阶段原请求，请查询或显式恢复原请求');
  await client.manualReplay(asked, 'manual-review', true);
  // The repeat carries the key and body of the lost attempt, so both count as one request.
  const [lost, repeated] = sent(route).map(({ key, body }) => ({ key, body }));
  expect(repeated).toEqual(lost);
  // `asked` was read before the review went through, so its version is now behind.
  await expect(client.manualStart(asked, 'document-init', FILE, true)).rejects.toThrow(
    '原发票代次、版本、来源或金额已变化',
  );

  const invoice = await read();
  await expect(client.manualReplay(invoice, 'manual-review', true)).rejects.toThrow(
    '不能重复已结束的业务阶段',
  );
  const { grant } = await client.manualStart(invoice, 'document-init', FILE, true);
  // Ties the issue to one document operation and to the hash of the file announced for it.
  const ticket = {
    documentOperationId: grant?.operationId,
    invoiceFileHash: FILE.sha256,
    issuedOn: '2026-05-01',
  };
  const issue = (amountMinor: number) =>
    client.manualStart(
      invoice,
      'issue',
      { ...ticket, invoiceCode: '', invoiceNo: '1', amountMinor },
      true,
      undefined,
      grant?.reference,
    );
  // One minor unit above the invoice's own amount is enough for a refusal.
  await expect(issue(invoice.amountMinor + 1)).rejects.toThrow('原文件回执或真实票面金额无法核实');
  // No PDF has been uploaded in this test, so the issue stays unsettled and asks for its file
  // grant to be renewed.
  expect(await issue(invoice.amountMinor)).toMatchObject({
    needsRenew: true,
    response: { status: 'not_found' },
  });
});
