/*
 * Opens the binding for a member who may submit it, and guards the one post that this allows. The
 * rights are read first, then the state and the pending record, then the rights again; a changed
 * context version at any later reading ends the work. The client's requests pass through a filter
 * that knows just the binding's own path, and a post gets through only while `submit` is running
 * for a confirmed entity.
 */
import { isOneOf } from '../../../core/json';
import type { ApiRequest } from '../../../core/request/apiClient';
import { invoiceWritesEnabled, type InvoicingPorts } from '../invoicingPorts';
import { InvoiceSellerBindingError } from './bindingError';
import { applicationVersion, type InvoiceSellerBindingState } from './bindingState';
import { createBindingVisit, switchedOff } from './createBindingVisit';
import { sellerBindingPath } from './createInvoiceSellerBindingClient';

export interface ApplicationStanding {
  state: InvoiceSellerBindingState;
  /** Null when the record on this phone couldn't be read. */
  pending: boolean | null;
  canApply: boolean;
}

/**
 * `pending` has to be exactly false: null, an unreadable record, closes submission just as true
 * does, since an earlier write may still be open.
 */
export const isOpenForSubmission = ({ state, pending, canApply }: ApplicationStanding): boolean =>
  canApply &&
  pending === false &&
  state.snapshot !== null &&
  state.canSubmit &&
  isOneOf(['NOT_SUBMITTED', 'REJECTED', 'REVIEW_REQUIRED'], state.reviewStatus);

export const submissionClosed = () => switchedOff('提交审核已关闭，请查询原申请');
const rightChanged = () =>
  new InvoiceSellerBindingError('permission', '管理权限已变化，请重新查询原申请', 403);

/** Reads the binding for someone who may want to submit it, under one version of their rights. */
export async function openBindingApplication(ports: InvoicingPorts, ended: AbortSignal) {
  const { isCurrent, check, send, authorize, openClient } = createBindingVisit(ports, ended, {
    capabilities: ['merchant.open', 'finance.manage'],
    stale: () => new InvoiceSellerBindingError('stale', '账号、社群或页面已变化，请重新查询原申请'),
    forbidden: '未获得主体申请查看权限，请联系社群主或平台管理员',
  });
  const first = await authorize();
  /** True only between the member's yes and the end of that submission. */
  let isConfirmed = false;
  // A function rather than a value, because the confirmation and the switch for writes can change
  // between two awaits.
  const mayPost = () => isConfirmed && first.canApply && invoiceWritesEnabled(ports);

  async function authorizeAgain(options?: { insideClient: boolean }): Promise<boolean> {
    const { contextVersion, canApply } = await authorize(options);
    if (contextVersion !== first.contextVersion) throw rightChanged();
    return canApply;
  }

  const request: ApiRequest = async (path, { method = 'GET', body, signal } = {}, token) => {
    check();
    // The path must match in full, so the invitation address below it is refused as well.
    const isOwn = path === sellerBindingPath(ports.communityId) && token === ports.token;
    if (!isOwn || !isOneOf(['GET', 'POST'], method) || (body !== undefined && typeof body !== 'string')) {
      throw switchedOff('本页只办理主体审核申请，不创建授权邀请');
    }
    if (method === 'POST') {
      if (!mayPost()) throw switchedOff('暂时不能提交审核，请查询原申请');
      if (!(await authorizeAgain({ insideClient: true }))) throw rightChanged();
      // Repeated because the rights were awaited in between, and the switch may have been turned
      // off during that time.
      if (!mayPost()) throw submissionClosed();
    }
    return send(path, { method, body, signal });
  };

  const client = openClient(first.contextVersion, {
    request,
    storage: ports.storage,
    newKey: ports.uuid,
    writesEnabled: () => isCurrent() && mayPost(),
  });

  /** Submits the entity that the member has just confirmed. */
  async function submit(shown: InvoiceSellerBindingState): Promise<ApplicationStanding> {
    // Set before the first await and cleared in `finally`, so a failed submission can't leave
    // posting open.
    isConfirmed = true;
    try {
      if (!(await authorizeAgain())) throw rightChanged();
      if (await client.hasPending()) {
        throw new InvoiceSellerBindingError('pending', '已有原申请待核对，请查询原申请，不要重复提交');
      }
      // Sends the version of the state on show. If the client has since read another version, it
      // refuses, and the member has to confirm again.
      const state = await client.submit({ expectedVersion: applicationVersion(shown), confirmed: true });
      return { state, pending: false, canApply: await authorizeAgain() };
    } finally {
      isConfirmed = false;
    }
  }

  // These run one after another on purpose: the two client calls share a lock, and the rights come
  // last so that they cover both reads.
  const standing: ApplicationStanding = {
    state: await client.read(),
    pending: await client.hasPending(),
    canApply: await authorizeAgain(),
  };
  return { standing, submit, hasPending: client.hasPending };
}

export type BindingApplication = Awaited<ReturnType<typeof openBindingApplication>>;
