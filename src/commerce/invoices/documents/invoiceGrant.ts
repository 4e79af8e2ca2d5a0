import { is } from '../../../core/shape';
import type { InvoiceFileKind } from '../../documents/validateInvoiceBytes';
import { noAccess } from './invoiceDocumentErrors';
import type { DeliveryMode, InvoiceDocumentTarget } from './invoiceDocumentTarget';

/** The address is still to be checked. */
interface Grant {
  url: string | null;
  expiresAt: string | null;
}

const textOrNull = is.nullable(is.string);

const storedGrant = is
  .record({ available: is.boolean, downloadUrl: textOrNull, expiresAt: textOrNull })
  .where(
    ({ available, downloadUrl, expiresAt }) => available || (downloadUrl === null && expiresAt === null),
  );

const providerGrant = is.record({ pdfUrl: textOrNull, ofdUrl: textOrNull, expiresAt: is.string });

export function grantPath({ kind, invoiceId, targetId }: InvoiceDocumentTarget, mode: DeliveryMode): string {
  if (mode === 'provider') return `/invoice-management/invoices/${invoiceId}/download`;
  return `/invoices/documents/${kind === 'invoice' ? 'invoices' : 'invoice-adjustments'}/${targetId}/download`;
}

/** Null while the file isn't ready, or not in this format. */
export function readInvoiceGrant(reply: unknown, mode: DeliveryMode, format?: InvoiceFileKind): Grant | null {
  if (mode === 'stored') {
    const { available, downloadUrl, expiresAt } = storedGrant.require(reply, noAccess);
    return available ? { url: downloadUrl, expiresAt } : null;
  }
  const { pdfUrl, ofdUrl, expiresAt } = providerGrant.require(reply, noAccess);
  const url = format ? { pdf: pdfUrl, ofd: ofdUrl }[format] : (pdfUrl ?? ofdUrl);
  return url === null ? null : { url, expiresAt };
}
