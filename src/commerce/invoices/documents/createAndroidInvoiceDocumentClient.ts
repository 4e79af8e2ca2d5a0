import { paidPostUuid } from '../../../core/ids';
import {
  type ClientContext,
  createScopedPaidPostRequest,
  uncached,
} from '../../../core/request/scopedRequest';
import { validatedLessonDownloadUrl } from '../../../core/downloadUrl';
import { serverNow } from '../../../core/serverClock';
import type { InvoiceSavePort } from '../../documents/androidInvoiceNativePort';
import type { InvoiceFileKind } from '../../documents/validateInvoiceBytes';
import { authorizeOwner, type InvoiceHistory } from './authorizeOwner';
import {
  createInvoiceNativeActions,
  type GrantSink,
  type InvoiceNativeActions,
} from './createInvoiceNativeActions';
import {
  DOCUMENT_UNAVAILABLE,
  InvoiceDocumentAccessError,
  noAccess,
  refusalOf,
} from './invoiceDocumentErrors';
import { checkedTarget, type DeliveryMode, type InvoiceDocumentTarget } from './invoiceDocumentTarget';
import { grantPath, readInvoiceGrant } from './invoiceGrant';

export const androidInvoiceProviderDownloadEnabled = true;

/** However long a grant holds, it isn't used for longer. */
const GRANT_LIFE_MS = 60_000;

export interface InvoiceDocumentOptions extends ClientContext {
  accountId: string;
  history: InvoiceHistory;
  /** It's read at every use, so it may be a getter. */
  providerDownloadEnabled: boolean;
  openExternal: (url: string) => Promise<void>;
  nativePort?: InvoiceSavePort;
  now?: () => number;
}

export interface InvoiceDelivery {
  status: 'opened' | 'unavailable';
}

export interface InvoiceDocumentClient {
  providerDownloadEnabled: boolean;
  open: (target: InvoiceDocumentTarget, signal: AbortSignal, mode?: DeliveryMode) => Promise<InvoiceDelivery>;
  native?: InvoiceNativeActions;
}

interface Delivery {
  target: InvoiceDocumentTarget;
  signal: AbortSignal;
  mode: DeliveryMode;
  /** Without it, the document opens in the browser. */
  saving?: { format: InvoiceFileKind; sink: GrantSink };
}

export function createAndroidInvoiceDocumentClient(options: InvoiceDocumentOptions): InvoiceDocumentClient {
  const { token, history, isCurrent, nativePort, now = serverNow } = options;
  const accountId = paidPostUuid(options.accountId);
  if (!token || history.accountId !== accountId) throw noAccess();
  const request = createScopedPaidPostRequest(options);
  let isProviderOn = true;
  let isDelivering = false;
  const providerAllowed = () => isProviderOn && options.providerDownloadEnabled;

  function guard(signal: AbortSignal, mode: DeliveryMode = 'stored'): void {
    const isAllowed = mode === 'stored' || providerAllowed();
    if (!isAllowed || !isCurrent() || signal.aborted || !Number.isFinite(now())) throw noAccess();
  }
  const authorize = (target: InvoiceDocumentTarget, signal: AbortSignal) =>
    authorizeOwner(history, target, signal, guard);

  function checkInTime(deadline: number): void {
    if (!(now() < deadline)) throw new InvoiceDocumentAccessError('本次票据链接已失效，请重新点击查看。');
  }

  async function handOver({ signal, mode, saving, ...delivery }: Delivery): Promise<InvoiceDelivery> {
    guard(signal, mode);
    const target = checkedTarget(delivery.target);
    if (mode === 'provider' && target.kind !== 'invoice') throw noAccess();
    await authorize(target, signal);
    guard(signal, mode);
    const reply = await request(
      grantPath(target, mode),
      { ...uncached, method: 'GET', retryCount: 0, signal },
      token,
    );
    guard(signal, mode);

    const grant = readInvoiceGrant(reply, mode, saving?.format);
    if (!grant) return { status: 'unavailable' };
    if (saving && grant.expiresAt === null) {
      throw new InvoiceDocumentAccessError('原票缺少短时下载授权，请稍后重试。', {
        reason: 'short_lived_grant_required',
      });
    }
    const expiresAt = Math.min(
      now() + GRANT_LIFE_MS,
      grant.expiresAt === null ? Infinity : Date.parse(grant.expiresAt),
    );
    checkInTime(expiresAt);
    const url = validatedLessonDownloadUrl(grant.url, token);

    await authorize(target, signal);
    guard(signal, mode);
    checkInTime(expiresAt);
    await (saving ? saving.sink({ url, expiresAt }) : options.openExternal(url));
    guard(signal, mode);
    return { status: 'opened' };
  }

  async function deliver(delivery: Delivery): Promise<InvoiceDelivery> {
    if (isDelivering) throw noAccess();
    isDelivering = true;
    try {
      return await handOver(delivery);
    } catch (failure) {
      if (failure instanceof InvoiceDocumentAccessError) throw failure;
      throw new InvoiceDocumentAccessError(DOCUMENT_UNAVAILABLE, { status: refusalOf(failure) });
    } finally {
      isDelivering = false;
    }
  }

  return {
    get providerDownloadEnabled() {
      return providerAllowed();
    },
    set providerDownloadEnabled(isOn) {
      isProviderOn = isOn;
    },
    open: (target, signal, mode = 'stored') => deliver({ target, signal, mode }),
    native:
      nativePort &&
      createInvoiceNativeActions({
        port: nativePort,
        isCurrent,
        now,
        providerAllowed,
        authorize,
        deliver: (target, format, mode, signal, sink) =>
          deliver({ target, signal, mode, saving: { format, sink } }),
      }),
  };
}
