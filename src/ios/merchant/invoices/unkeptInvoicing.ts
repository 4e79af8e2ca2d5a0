import type { InvoiceMode } from './invoiceWorkspace';
import type { MerchantInvoiceDraft } from './manual/manualDraft';

/**
 * What the owner has typed or chosen and not yet kept. The panels go away whenever something is looked up in another app
 * or on another tab, so the workspace holds it.
 */
export interface UnkeptInvoicing {
  /** By invoice. */
  entries: Map<string, Partial<MerchantInvoiceDraft>>;
  /** By merchant, with the version of the policy that it would replace. */
  modes: Map<string, { mode: InvoiceMode; version: number }>;
}

export const nothingUnkept = (): UnkeptInvoicing => ({ entries: new Map(), modes: new Map() });
