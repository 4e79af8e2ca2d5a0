import { createInvoiceDocuments } from './createInvoiceDocuments';
import { createMerchantReads } from './createMerchantReads';
import { createMerchantWrites } from './createMerchantWrites';
import { createManualStages } from './manual/createManualStages';
import { createOperationsContext, type MerchantOperationsPorts } from './operationsContext';

/** One account's way to a community's finances. It throws at once for an odd id or API base. */
export function createMerchantOperationsClient(ports: MerchantOperationsPorts) {
  const context = createOperationsContext(ports);
  return {
    /** The write whose outcome is unknown, if there is one. */
    async pending(): Promise<{ action: string; targetId: string } | null> {
      const record = await context.pendingRecord.read();
      return record && { action: record.action, targetId: record.targetId };
    },
    ...createMerchantReads(context),
    ...createMerchantWrites(context),
    ...createInvoiceDocuments(context),
    ...createManualStages(context),
  };
}

export type MerchantOperationsClient = ReturnType<typeof createMerchantOperationsClient>;
