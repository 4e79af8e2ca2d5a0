/*
 * Connects a finance client to the sandbox for tests. connectFinance starts from a connected
 * manager, builds the ports, creates the client and loads its first page of invoices, from which
 * it picks one invoice and one adjustment to work on. untouchedInvoice finds the same invoice in
 * the sandbox's world, so a test can compare both sides.
 */
import type { World } from '../../../sandbox/world';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { connectManager } from '../../management/testing/connectManager';
import { createMerchantOperationsClient } from '../operations/createMerchantOperationsClient';
import { merchantOperationsPorts } from '../operations/merchantOperationsPorts';
import type { MerchantOperationsPorts } from '../operations/operationsContext';

export const BOOKS = '/invoices/communities/{id}';
export const PDF = { name: '发票.pdf', content: '%PDF-1.7 invoice' };

/** An application of the reading club's that nobody has looked at yet. */
export const untouchedInvoice = ({ invoices, communities }: World) =>
  invoices.all.find(
    ({ communityId, orderId, status }) =>
      communityId === communities.reading.id && orderId && status === 'requested',
  )!;

/** The reading club's owner with a client whose writes get past the request guard. */
export async function connectFinance(changes: Partial<MerchantOperationsPorts> = {}) {
  const manager = await connectManager();
  // Later entries win: the unguarded request replaces the usual one, and a test's own changes
  // replace either.
  const ports = {
    ...merchantOperationsPorts(manager.scope, () => true),
    request: unguardedRequest,
    ...changes,
  };
  const client = createMerchantOperationsClient(ports);
  const { items, adjustments } = await client.invoicePage(1, 50);
  // The invoice is matched by id among the 50 just loaded. If it lay on a later page, the result
  // would be undefined in spite of the exclamation mark.
  const invoice = items.find(({ id }) => id === untouchedInvoice(manager.world).id)!;
  const adjustment = adjustments.find(({ canIssueManually }) => canIssueManually)!;
  return { ...manager, ports, client, invoices: items, invoice, adjustment };
}
