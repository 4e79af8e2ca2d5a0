/*
 * Reads the state of a binding and whether a write is still pending, for a panel that only looks.
 * It uses the same client as the submitting panel, but with ports that refuse posts, journal
 * changes and new keys. The rights are read before and after, and a result is returned only if
 * their version held and the state doesn't contradict itself.
 */
import type { InvoicingPorts } from '../invoicingPorts';
import { NO_INVOICING_RIGHT } from '../setupRefusals';
import { InvoiceSellerBindingError, staleBinding } from './bindingError';
import { type InvoiceSellerBindingState, isApprovedEntity } from './bindingState';
import { createBindingVisit, switchedOff } from './createBindingVisit';
import { sellerBindingPath } from './createInvoiceSellerBindingClient';

export interface BindingProgress {
  state: InvoiceSellerBindingState;
  /** A write on this phone is still undecided. */
  pending: boolean;
}

/** An approval must be that of the present entity, and "can issue" must leave nothing open. */
function isConsistent(state: InvoiceSellerBindingState): boolean {
  const { reviewStatus } = state;
  const isApproved = reviewStatus === 'APPROVED' && isApprovedEntity(state);
  // While invoices can't be issued yet, the one contradiction is an approval of another entity:
  // REJECTED passes, APPROVED with an outdated fingerprint doesn't.
  if (!state.canIssue) return isApproved || reviewStatus !== 'APPROVED';
  return (
    (isApproved || reviewStatus === 'LEGACY_VERIFIED') &&
    state.snapshot !== null &&
    state.providerStatus === 'ENABLED' &&
    state.setupStatus === 'ready' &&
    state.nextAction === 'READY' &&
    state.blockingReasons.length === 0
  );
}

/** Reads how far a binding has come, through a client that can change nothing. */
export async function readBindingProgress(
  ports: InvoicingPorts,
  ended: AbortSignal,
): Promise<BindingProgress> {
  const { send, authorize, openClient } = createBindingVisit(ports, ended, {
    capabilities: ['finance.manage'],
    stale: staleBinding,
    forbidden: NO_INVOICING_RIGHT,
  });
  const { contextVersion } = await authorize();
  const client = openClient(contextVersion, {
    async request(path, { method = 'GET', signal = ended } = {}, token) {
      if (method !== 'GET' || path !== sellerBindingPath(ports.communityId) || token !== ports.token) {
        throw switchedOff('本页只查看绑定进度，不提交申请或授权');
      }
      return send(path, { method, signal });
    },
    storage: {
      // Reading stays open because `hasPending` needs the stored record.
      read: (key) => ports.storage.read(key),
      write: () => Promise.reject(switchedOff('本页不修改原申请记录')),
      remove: () => Promise.reject(switchedOff('本页不删除原申请记录')),
    },
    newKey() {
      throw switchedOff('本页不创建申请');
    },
    // Stops a write at the client's first check; the refusals above would also stop one that got
    // further.
    writesEnabled: () => false,
  });

  const state = await client.read();
  const pending = await client.hasPending();
  // Rights that changed during the two reads make the result void, even if the member could still
  // look.
  if ((await authorize()).contextVersion !== contextVersion) {
    throw new InvoiceSellerBindingError('permission', '管理权限已变化，请重新查询');
  }
  if (!isConsistent(state)) {
    throw new InvoiceSellerBindingError('invalid', '开票绑定状态尚未核对一致，请联系平台');
  }
  return { state, pending };
}
