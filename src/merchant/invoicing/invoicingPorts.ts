import { androidMerchantInvoiceWritesEnabled } from '../merchantFlags';
import { type MerchantPorts, merchantPorts, type MerchantSession } from '../merchantPorts';

export interface InvoicingPorts extends MerchantPorts {
  now?: () => number;
  /** Takes the place of the release flag. It's read anew at each use. */
  enabled?: boolean;
}

/** What a host may hand a panel in place of the phone's own services. It must name the panel's session. */
export type InvoicingOverrides = MerchantSession & Partial<InvoicingPorts>;

export const invoiceWritesEnabled = (ports?: Pick<InvoicingPorts, 'enabled'>): boolean =>
  ports?.enabled ?? androidMerchantInvoiceWritesEnabled;

export function invoicingPorts(
  session: MerchantSession,
  isCurrent: () => boolean,
  overrides?: InvoicingOverrides,
): InvoicingPorts {
  const own = merchantPorts(session, () => isCurrent() && overrides?.isCurrent?.() !== false);
  return {
    ...own,
    apiUrl: overrides?.apiUrl ?? own.apiUrl,
    request: overrides?.request ?? own.request,
    storage: overrides?.storage ?? own.storage,
    uuid: overrides?.uuid ?? own.uuid,
    onSessionExpired: overrides?.onSessionExpired ?? own.onSessionExpired,
    now: overrides?.now,
    get enabled() {
      return overrides?.enabled;
    },
  };
}

export const invoicingPath = (communityId: string) =>
  `/invoice-management/communities/${encodeURIComponent(communityId)}`;
