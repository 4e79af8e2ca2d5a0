import type { Sandbox } from '../../../sandbox/sandbox';
import { unguardedRequest } from '../../core/testing/unguardedRequest';
import { openOrderReadClient } from '../orders/openOrderClients';
import { openConsumerInvoiceClient } from '../invoices/openInvoiceClients';
import { emptyConsumerInvoiceDraft } from '../invoices/request/consumerInvoiceDraft';

export const DRAFT = { ...emptyConsumerInvoiceDraft(), purchaserName: ' 林小满 ' };

/** `lin` with one of her orders; by default one that is paid and has no invoice. */
export function invoiceScene({ world }: Sandbox, token: string, title = '二十四节气小课·夏') {
  const session = { accountId: world.accounts.lin.id, token, isCurrent: () => true };
  const orderId = world.pastOrders.find(({ subjectTitle }) => subjectTitle === title)!.id;
  const openClient = (request = unguardedRequest) =>
    openConsumerInvoiceClient(session, openOrderReadClient(session), orderId, request);
  return { session, orderId, openClient };
}
