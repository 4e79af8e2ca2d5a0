import { haveDistinctIds } from '../../core/areDistinct';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { merchantFee } from '../records/merchantFee';
import { merchantFinanceDashboard } from '../records/merchantFinanceDashboard';
import { merchantInvoiceAdjustment } from '../records/merchantInvoice';
import { merchantPage } from '../records/merchantPage';
import { merchantRefund } from '../records/merchantRefund';
import { readInvoices } from './invoiceLists';
import { type OperationsContext, wholeList } from './operationsContext';

export function createMerchantReads(context: OperationsContext) {
  const { send, bracketed, base } = context;
  const { communityId } = context.scope;

  const finance = (signal?: AbortSignal) =>
    bracketed(signal, async () =>
      merchantFinanceDashboard(await send(`${base}/finance`, { signal }), communityId),
    );

  async function refundPage(page = 1, pageSize = 10, signal?: AbortSignal) {
    merchantPage([], page, pageSize);
    return bracketed(signal, async () => {
      const query = `communityId=${communityId}&page=${page}&pageSize=${pageSize}`;
      const served = merchantPage(
        await send(`/refunds/owner-queue/page?${query}`, { signal }),
        page,
        pageSize,
      );
      const items = served.items.map(merchantRefund);
      if (!haveDistinctIds(items)) throw new NonpaymentInputError('退款记录重复，暂不处理');
      return { ...served, items };
    });
  }

  const invoicePage = (page = 1, pageSize = 10, signal?: AbortSignal) =>
    bracketed(signal, async () => {
      const invoices = await readInvoices(context, signal);
      const entries = wholeList(
        await send(`${base}/invoice-adjustments`, { signal }),
        '红字调整记录暂时无法核对',
      );
      const shown = merchantPage(invoices, page, pageSize);
      const all = entries.map((entry) => merchantInvoiceAdjustment(entry, invoices));
      if (!haveDistinctIds(all)) throw new NonpaymentInputError('红字调整记录重复，暂不处理');
      const adjustments = all.filter(({ invoiceId }) => shown.items.some(({ id }) => id === invoiceId));
      return { ...shown, adjustments };
    });

  const fees = (page = 1, pageSize = 10, signal?: AbortSignal) =>
    bracketed(signal, async () => {
      const shown = merchantPage(await send(`${base}/platform-fees`, { signal }), page, pageSize);
      return { ...shown, items: shown.items.map(merchantFee) };
    });

  return { finance, refundPage, invoicePage, fees };
}
