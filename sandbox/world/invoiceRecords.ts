export interface Invoice {
  id: string;
  invoiceRequestNo: string;
  requestedAt: string;
  applicantUserId: string;
  orderId: string | null;
  /** The community whose merchant issues it, or pays the fee that it's for. */
  communityId: string | null;
  invoiceType: 'consumer_sale' | 'platform_service_fee';
  invoiceKind: 'ordinary' | 'special';
  issuerType: 'platform' | 'community_merchant';
  issuerName: string;
  itemName: string;
  titleType: 'individual' | 'organization';
  purchaserName: string;
  purchaserTaxNo?: string;
  status:
    | 'requested'
    | 'reviewing'
    | 'issued'
    | 'rejected'
    | 'red_adjustment_pending'
    | 'partially_red_adjusted'
    | 'red_adjusted'
    | 'cancelled';
  lifecycleStatus: string;
  amountMinor: number;
  redAdjustedMinor: number;
  netAmountMinor: number;
  generation: number;
  version: number;
  issuanceMethod: 'manual' | 'wechat_service_provider' | null;
  invoiceNo: string | null;
  /** Without a stored document, an issued invoice can only be fetched from the provider. */
  hasDocument: boolean;
  /** The object that a merchant has uploaded. Any other document is drawn when it's asked for. */
  objectKey?: string;
  providerDownloads: number;
}

export type NewInvoice = Partial<Invoice> &
  Pick<Invoice, 'applicantUserId' | 'issuerName' | 'itemName' | 'purchaserName' | 'amountMinor'>;

export interface InvoiceAdjustment extends Pick<Invoice, 'id' | 'amountMinor' | 'objectKey'> {
  invoiceId: string;
  status: 'pending' | 'issued' | 'rejected';
  issuedAt: string | null;
}
