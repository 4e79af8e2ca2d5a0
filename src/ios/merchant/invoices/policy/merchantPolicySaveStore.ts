import { API_URL } from '../../../../core/api';
import { ensure, fault } from '../../../../core/ensure';
import { queued } from '../../../../core/journal/exclusive';
import { recordOf } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { businessActionStorage } from '../../../growth/businessActionStorage';
import type { FinanceScope } from '../../financeScope';
import { type InvoiceMode, invoiceMode } from '../invoiceWorkspace';
import {
  checkedRequest,
  merchantPolicySaveReceipt,
  type MerchantPolicySaveRequest,
  savableVersion,
  STILL_CONFIRMING,
} from './policySave';

export interface MerchantPolicySaveRecord {
  pending: boolean;
  receiptId: string;
  mode: InvoiceMode;
  expectedVersion: number;
  /** Without it, the record can never be settled. */
  request?: MerchantPolicySaveRequest;
}

/** A merchant's last save. It's never removed: a settled one stays until the next begins. */
export function merchantPolicySaveStore(scope: FinanceScope, merchantId: string) {
  const { accountId, communityId } = scope;
  const slot = businessActionStorage(accountId, `/merchant-invoice-policy/${communityId}/${merchantId}`);
  const lock = {
    space: 'invoice policy save',
    key: JSON.stringify([API_URL, accountId, communityId, merchantId]),
  };

  async function load(): Promise<MerchantPolicySaveRecord | null> {
    const stored = await slot.read();
    if (stored === null) return null;
    const head = is
      .record({
        pending: is.boolean,
        receiptId: is.equal(merchantId),
        mode: invoiceMode,
        expectedVersion: savableVersion,
      })
      .require(stored, fault('上次保存记录暂不可读，请保留原记录'));
    const kept = recordOf(stored).request;
    if (kept === undefined) return head;
    const request = checkedRequest(kept, scope, merchantId);
    ensure(
      request.expectedVersion === head.expectedVersion &&
        request.submittedFields.processingMode === head.mode,
      '上次保存内容无法确认，请保留原记录',
    );
    return { ...head, request };
  }

  return {
    read: () => queued(lock, load),

    begin: (given: MerchantPolicySaveRequest) =>
      queued(lock, async () => {
        const request = checkedRequest(given, scope, merchantId);
        const last = await load();
        ensure(!last?.pending && last?.request?.requestKey !== request.requestKey, STILL_CONFIRMING);
        const { expectedVersion, submittedFields } = request;
        await slot.write({
          pending: true,
          receiptId: merchantId,
          mode: submittedFields.processingMode,
          expectedVersion,
          request,
        });
      }),

    resolve: (answer: unknown, isCurrent: () => boolean) =>
      queued(lock, async () => {
        const last = await load();
        ensure(last?.request, '旧保存记录缺少原请求编号，请保留记录并联系支持');
        const receipt = await merchantPolicySaveReceipt(answer, last.request);
        ensure(isCurrent(), '本次查询已停止，请保留原记录');
        await slot.write({ ...last, pending: false });
        return receipt;
      }),
  };
}
