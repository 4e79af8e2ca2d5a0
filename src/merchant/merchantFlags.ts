import { androidBusinessEntryReleaseConfig } from '../core/release/flags';
import { shutFlag } from '../core/release/shutFlag';

/** Refund decisions in the finance workspace. */
export const androidMerchantOperationsWritesEnabled = shutFlag('androidMerchantOperationsWritesEnabled');

/** Every write that concerns a merchant's invoices, by hand or automatic. */
export const androidMerchantInvoiceWritesEnabled = androidBusinessEntryReleaseConfig.merchantInvoices;
