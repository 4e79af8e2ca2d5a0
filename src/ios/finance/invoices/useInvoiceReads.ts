/*
 * Reads the invoice list, the order and the adjustments for one order under a shared lease. The
 * lease and the authorization together decide whether an answer still counts, and an access
 * refusal in any of the reads is passed to the same handler. The result also offers `again`, which
 * wraps chosen reads into one guarded action.
 */
import { useLease } from '../../../core/currentness/useLease';
import { userFacingError } from '../../../core/messages/userFacing';
import { isAccessRefusal } from '../../../core/request/apiError';
import { useReading } from '../../../core/useReading';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { verifyConsumerOrder } from '../financialRecords';
import { useFinancialRead } from '../useFinancialRead';
import { invoiceList } from './customerInvoice';
import { loadInvoiceAdjustments, orderPath } from './customerInvoiceClient';
import type { InvoiceAccess } from './request/useOrderInvoice';

/** The three reads behind the details of one order's invoice. */
export function useInvoiceReads(
  { scope, authorizationCurrent, onAuthorizationDenied }: InvoiceAccess,
  orderId: string,
) {
  const lease = useLease([scope.accountId, scope.token, orderId], { active: useIOSRouteFocus().focused });
  const isCurrent = () => lease.isCurrent() && authorizationCurrent();
  // The generation is part of the key, so a renewed lease for the same order still gives a
  // different key.
  const options = { key: JSON.stringify([orderId, lease.generation]), isCurrent, onAuthorizationDenied };

  const readList = (reply: unknown) => invoiceList(reply, scope.accountId);
  const readOrder = (reply: unknown) => verifyConsumerOrder(reply, orderId);
  const list = useFinancialRead(scope, 'account', '/invoices/me', readList, options);
  const order = useFinancialRead(scope, 'account', orderPath(orderId), readOrder, options);
  const adjustments = useReading([lease], {
    paused: !lease.active,
    read: (signal) => loadInvoiceAdjustments(scope, signal, isCurrent),
    failure(cause) {
      if (isAccessRefusal(cause)) onAuthorizationDenied();
      return userFacingError(cause, '红冲记录未能读取，请重新查询', { operation: 'read' });
    },
  });

  // Without an active lease this is false even when nothing has been loaded; `again` is then held
  // back by `isCurrent` instead.
  const refreshing = lease.active && (!list.loaded || !order.loaded || adjustments.loading);

  /** An action that makes these reads again, unless any is still running. */
  const again =
    (...reads: (() => void)[]) =>
    () => {
      if (isCurrent() && !refreshing) for (const read of reads) read();
    };

  // `current` is a snapshot from this render, while `isCurrent` inside the reads is asked afresh
  // each time.
  return { list, order, adjustments, refreshing, current: isCurrent(), again };
}
