import { loadAccessToken } from '../../core/session/sessionStorage';
import { androidMerchantInvoiceWritesEnabled } from '../merchantFlags';
import { merchantPorts, type MerchantSession } from '../merchantPorts';
import type { MerchantOperationsPorts } from './operationsContext';

/** Binds the client of the finance workspace to this phone. */
export const merchantOperationsPorts = (
  session: MerchantSession,
  isCurrent: () => boolean,
): MerchantOperationsPorts => ({
  ...merchantPorts(session, isCurrent),
  currentToken: loadAccessToken,
  invoiceEnabled: androidMerchantInvoiceWritesEnabled,
});
