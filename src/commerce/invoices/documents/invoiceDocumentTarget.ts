import { isUuidText } from '../../../core/ids';
import { type Checked, is } from '../../../core/shape';
import { noAccess } from './invoiceDocumentErrors';

const target = is
  .exact({
    kind: is.oneOf(['invoice', 'adjustment']),
    invoiceId: isUuidText,
    targetId: isUuidText,
    orderId: is.nullable(isUuidText),
    sourcePage: is.optional(is.integer(1, 100_000)),
  })
  .where(({ kind, invoiceId, targetId }) => kind !== 'invoice' || targetId === invoiceId);

/** A document, and where its invoice stood in the member's list. */
export type InvoiceDocumentTarget = Readonly<Checked<typeof target>>;

/** The file that the platform keeps, or one that it fetches from the invoice's provider and counts. */
export type DeliveryMode = 'stored' | 'provider';

export const checkedTarget = (value: InvoiceDocumentTarget): InvoiceDocumentTarget =>
  Object.freeze(target.require(value, noAccess));
