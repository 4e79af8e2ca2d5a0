/*
 * Checks the reading of a workspace reply and the decision on whether an application in it can be
 * approved. parts holds a valid, approvable example of each piece, and reply merges a test's
 * changes into it, so a row shows just what differs from the good case. The clock is fixed at now,
 * which lets rows place dates exactly on a limit.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { canApproveManagedInvoice, readManagedInvoiceWorkspace } from './managedInvoiceWorkspace';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c61';
/**
 * Well formed but matching nothing in the reply, so it is refused for what it names and not for
 * its form.
 */
const other = id.replace(/1$/, '2');
const [before, now] = ['2026-04-01T08:00:00Z', '2026-05-01T08:00:00Z'];
const own = { merchantProfileId: id };
const parts = {
  merchant: { id, legalName: '读书会', status: 'active', riskStatus: 'clear' },
  policy: {
    ...own,
    processingMode: 'MANUAL_REVIEW',
    ordinaryEnabled: true,
    specialEnabled: false,
    nonWechatEnabled: false,
    version: 1,
  },
  capability: {
    ...own,
    status: 'ENABLED',
    authorizationMode: 'TENCENT_AUTOMATIC',
    ordinaryAuthorized: true,
    specialAuthorized: true,
    securityExpiresAt: null,
    resourceExpiresAt: '2027-01-01T00:00:00Z',
  },
  path: { id: 'C', manual: false, missing: [] },
  taxItem: {
    ...own,
    id,
    goodsName: '教育服务',
    taxCode: '307',
    taxRateBps: 600,
    active: true,
    effectiveFrom: before,
    effectiveTo: null,
  },
  mapping: { ...own, id, businessType: 'course', taxItemId: id, status: 'approved' },
  invoice: {
    ...own,
    id,
    invoiceRequestNo: 'FP1',
    lifecycleStatus: 'AWAITING_REVIEW',
    invoiceKind: 'ordinary',
    issuanceMethod: null,
    amountMinor: 9,
    redAdjustedMinor: 2,
    netAmountMinor: 7,
    version: 1,
    generation: 1,
    scene: 'wechat_pay',
    invoiceType: 'consumer_sale',
    issuerType: 'community_merchant',
    itemName: '共读营',
    requestedAt: before,
    hasDocument: false,
  },
};
type Changes = { [Part in keyof typeof parts]?: object };

function reply(changes: Changes = {}) {
  // Named fields are replaced and the others keep their good values. Changing only netAmountMinor
  // to 8 leaves the amounts at 9 and 2, which no longer add up.
  const part = (name: keyof typeof parts) => ({ ...parts[name], ...changes[name] });
  return {
    merchant: part('merchant'),
    policy: part('policy'),
    capability: part('capability'),
    paths: [part('path')],
    taxItems: [part('taxItem')],
    mappings: [part('mapping')],
    invoices: [part('invoice')],
  };
}
const read = (value: unknown) => readManagedInvoiceWorkspace(value, Date.parse(now));

testReader('the invoicing workspace', read, reply(), reply({ invoice: { issuanceMethod: 'manual' } }));

// A date written 不读 would make the reader throw if it were looked at. Getting false instead shows
// that it is skipped once the authorisation is suspended or its first date has run out, which a
// date equal to now already has.
test.each<[Changes, boolean]>([
  [{}, true],
  [{ invoice: { lifecycleStatus: 'FAILED_RETRYABLE' }, path: { id: 'E' } }, true],
  [{ invoice: { invoiceKind: 'special' }, policy: { specialEnabled: true, ordinaryEnabled: false } }, true],
  [{ invoice: { scene: 'non_wechat' }, policy: { nonWechatEnabled: true } }, true],
  [{ merchant: { riskStatus: 'frozen' } }, false],
  [{ capability: { securityExpiresAt: now, resourceExpiresAt: '不读' } }, false],
  [{ capability: { status: 'SUSPENDED', securityExpiresAt: '不读' } }, false],
  [{ capability: { ordinaryAuthorized: false } }, false],
  [{ path: { manual: 0 } }, false],
  [{ path: { missing: ['授权'] } }, false],
  [{ invoice: { invoiceKind: 'special' } }, false],
  [{ invoice: { scene: 'non_wechat' } }, false],
  [{ invoice: { issuanceMethod: 'manual' } }, false],
  [{ invoice: { issuerType: 'platform' } }, false],
  [{ invoice: { lifecycleStatus: 'RESULT_UNKNOWN' } }, false],
])('with %j an application can be approved: %s', (changes, expected) => {
  const workspace = read(reply(changes));
  expect(canApproveManagedInvoice(workspace, workspace.invoices[0]!)).toBe(expected);
});

// An item is in force from effectiveFrom inclusive to effectiveTo exclusive, so now is inside at
// the first limit and outside at the second.
test.each([
  [{ effectiveFrom: now }, true],
  [{ effectiveTo: now }, false],
  [{ active: false }, false],
])('a tax item with %j is active: %s', (taxItem, active) => {
  expect(read(reply({ taxItem })).taxItems[0]?.active).toBe(active);
});

const UNCHECKED = '开票工作区暂时无法核对，请重新查询';
// One fault is enough to lose the whole workspace. An undefined capability is refused, whereas
// null would be allowed. A malformed id and duplicate ids have sentences of their own.
test.each([
  [reply({ invoice: { merchantProfileId: other } }), UNCHECKED],
  [reply({ invoice: { netAmountMinor: 8 } }), UNCHECKED],
  [reply({ invoice: { itemName: '共读\n营' } }), UNCHECKED],
  [reply({ mapping: { taxItemId: other } }), UNCHECKED],
  [{ ...reply(), capability: undefined }, UNCHECKED],
  [reply({ invoice: { id: '1' } }), '内容标识无效，请重新进入'],
  [{ ...reply(), invoices: [parts.invoice, parts.invoice] }, '开票工作区包含重复记录，请重新查询'],
])('one wrong field refuses the whole workspace (%#)', (value, sentence) => {
  expect(() => read(value)).toThrow(sentence);
});
