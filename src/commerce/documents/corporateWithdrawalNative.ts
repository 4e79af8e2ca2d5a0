/*
 * Gathers the storage, ids, hashing and invoice file functions that a company's withdrawal needs
 * into one object, so its code can take them as ports and not import the phone's modules itself.
 */
import { textDigest } from '../../core/journal/fingerprints';
import { securePaymentStorage, type TextStorage } from '../../core/session/sessionStorage';
import { pickMerchantInvoice, uploadMerchantInvoice } from '../../merchant/files/merchantInvoiceFile';
import { deviceCrypto } from '../../platform/deviceCrypto';
import { type InvoicePreviewPort, invoicePreviewPort } from './invoicePreviewPort';

export interface CorporateWithdrawalPorts {
  storage: TextStorage;
  uuid: () => string;
  hash: (text: string) => string;
  transfer: typeof uploadMerchantInvoice;
  pick: typeof pickMerchantInvoice;
  preview?: InvoicePreviewPort;
}

/** Binds a company's withdrawal to this phone. */
export const corporateWithdrawalNative = (): CorporateWithdrawalPorts => ({
  storage: securePaymentStorage,
  // The arrow calls randomUuid on deviceCrypto itself, so the method keeps its receiver.
  uuid: () => deviceCrypto.randomUuid(),
  hash: textDigest,
  transfer: uploadMerchantInvoice,
  pick: pickMerchantInvoice,
  preview: invoicePreviewPort(),
});
