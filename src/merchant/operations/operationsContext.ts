import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { createMerchantRequests, type MerchantRequestPorts } from '../createMerchantRequests';
import {
  androidMerchantInvoiceWritesEnabled,
  androidMerchantOperationsWritesEnabled,
} from '../merchantFlags';
import type { MerchantPorts } from '../merchantPorts';
import { merchantScope } from '../merchantScope';
import { MAX_ROWS } from '../records/merchantFields';
import type { ManualDigest } from './manual/manualInvoiceRequest';
import { createPendingOperation } from './pendingOperation';

export interface MerchantOperationsPorts extends MerchantPorts, MerchantRequestPorts {
  /** Goes before both flags of the build. */
  enabled?: boolean;
  /** Goes before `enabled`, for invoices. */
  invoiceEnabled?: boolean;
  manualHash?: ManualDigest;
}

export const NO_FINANCE_RIGHT = '未获得财务管理权限，请联系管理员或社群主';

export function openWrites({ enabled, invoiceEnabled }: Partial<MerchantOperationsPorts> = {}) {
  return {
    refunds: enabled ?? androidMerchantOperationsWritesEnabled(),
    invoices: invoiceEnabled ?? enabled ?? androidMerchantInvoiceWritesEnabled,
  };
}

/** What all operations of one client share. */
export function createOperationsContext(ports: MerchantOperationsPorts) {
  const scope = merchantScope(ports);
  const requests = createMerchantRequests(
    // A client that can't tell whose session has expired reports none.
    { ...ports, currentToken: ports.currentToken ?? (() => null) },
    {
      stale: refusal('账号或当前社群已变化，请重新进入经营管理'),
      denied: refusal(NO_FINANCE_RIGHT),
    },
  );
  return {
    ...requests,
    ports,
    scope,
    base: `/invoices/communities/${scope.communityId}`,
    writes: openWrites(ports),
    pendingRecord: createPendingOperation(ports.storage, scope),
  };
}

export type OperationsContext = ReturnType<typeof createOperationsContext>;

/** The entries of a reply that is a whole list. */
export function wholeList(reply: unknown, sentence: string): unknown[] {
  if (!Array.isArray(reply) || reply.length > MAX_ROWS) throw new NonpaymentInputError(sentence);
  return reply;
}
