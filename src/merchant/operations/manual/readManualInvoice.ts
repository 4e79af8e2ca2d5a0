/*
 * Reads an invoice afresh and opens the journal that belongs to it. The list establishes the
 * seller, the detail request is then read for that seller, and the two together with the session
 * make up the journal's scope. Doubt about kind, ownership or number ends in a
 * NonpaymentInputError before the journal is opened.
 */
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { merchantRecord } from '../../records/merchantFields';
import { type MerchantInvoiceRow, merchantNormalInvoice } from '../../records/merchantInvoice';
import { sellersOf } from '../invoiceLists';
import { type OperationsContext, wholeList } from '../operationsContext';
import { createManualInvoiceRecovery } from './createManualInvoiceRecovery';

/** An invoice as the server has it now, proved to be this merchant's, with its journal on this phone. */
export async function readManualInvoice(
  context: OperationsContext,
  entry: MerchantInvoiceRow,
  signal?: AbortSignal,
) {
  const { send, base, ports, scope } = context;
  context.check(signal);
  // An ordinary invoice is its own invoice, so a row whose two ids differ is turned away like an
  // adjustment.
  if (entry.kind !== 'invoice' || entry.id !== entry.invoiceId) {
    throw new NonpaymentInputError('红字调整不能使用普通发票原请求协议');
  }

  return context.bracketed(signal, async () => {
    const listed = wholeList(await send(base, { signal }), '原发票列表无法核实').map(merchantRecord);
    const [seller, another] = sellersOf(listed);
    // The list must show exactly one seller and hold this entry exactly once. With none or two of
    // either, the owner can't be established.
    if (!seller || another || listed.filter(({ id }) => id === entry.id).length !== 1) {
      throw new NonpaymentInputError('原发票销方或归属无法核实');
    }
    const invoice = merchantNormalInvoice(await send(`${base}/requests/${entry.id}`, { signal }), seller);
    if (invoice.id !== entry.id || invoice.number !== entry.number) {
      throw new NonpaymentInputError('原发票身份已变化，请重新进入');
    }
    // The seller comes from the list just read, not from the entry passed in.
    const recovery = createManualInvoiceRecovery(
      {
        apiScope: ports.apiUrl,
        actorUserId: scope.accountId,
        communityId: scope.communityId,
        merchantProfileId: seller,
        invoiceId: invoice.id,
      },
      ports.storage,
      ports.manualHash,
    );
    return { invoice, recovery, journal: await recovery.read() };
  });
}

export type ManualInvoiceBundle = Awaited<ReturnType<typeof readManualInvoice>>;
