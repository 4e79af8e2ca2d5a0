import { API_URL } from '../../../../core/api';
import { ensure } from '../../../../core/ensure';
import { createManualInvoiceRecovery } from '../../../../merchant/operations/manual/createManualInvoiceRecovery';
import { businessActionStorage } from '../../../growth/businessActionStorage';
import type { FinanceScope } from '../../financeScope';
import { blankDraft, checkedDraft, type MerchantInvoiceDraft, projectManualDraft } from './manualDraft';

const LEFT = '原票据页面已变化';

/** An invoice's draft, and the journal of its requests, which Android's editor shares. Ids that aren't UUIDs throw. */
export function merchantInvoiceDraftStore(
  { accountId, communityId }: FinanceScope,
  merchantId: string,
  invoiceId: string,
) {
  const owner = { communityId, merchantId, invoiceId };
  const slot = businessActionStorage(
    accountId,
    `/merchant-invoice/${communityId}/${merchantId}/${invoiceId}`,
  );
  const recovery = createManualInvoiceRecovery({
    apiScope: API_URL,
    actorUserId: accountId,
    communityId,
    merchantProfileId: merchantId,
    invoiceId,
  });
  return {
    recovery,

    async read(): Promise<MerchantInvoiceDraft | null> {
      const stored = await slot.read();
      const journal = await recovery.read();
      if (stored === null && !journal) return null;
      const draft = stored ?? {
        ...blankDraft(merchantId, invoiceId, '{}'),
        pending: true,
        stage: 'initializing',
      };
      return projectManualDraft(checkedDraft(draft, owner), journal);
    },

    async write(draft: MerchantInvoiceDraft, isCurrent = () => true): Promise<void> {
      ensure(isCurrent(), LEFT);
      await slot.write(checkedDraft(draft, owner));
      ensure(isCurrent(), LEFT);
    },
  };
}
