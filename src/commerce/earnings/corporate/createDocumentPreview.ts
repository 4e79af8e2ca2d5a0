import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { serverNow } from '../../../core/serverClock';
import { is } from '../../../core/shape';
import { LONGEST_TIMER_MS } from '../../../core/whenReached';
import { systemClock } from '../../../platform/clock';
import type { InvoicePageImage, InvoicePreviewPort } from '../../documents/invoicePreviewPort';
import { saying } from '../records/refusals';
import { hasDocument } from './corporateWithdrawal';
import type { CorporateWithdrawalClient } from './createCorporateWithdrawalClient';

export interface ShownPage extends InvoicePageImage {
  documentId: string;
  pageCount: number;
}

export interface PreviewState {
  shownPage: ShownPage | null;
  previewLoading: boolean;
}

interface PreviewOptions {
  client: CorporateWithdrawalClient;
  port: InvoicePreviewPort | undefined;
  change: (next: Partial<PreviewState>) => void;
  onFailure: (error: unknown) => void;
  /** The phone may still hold a copy of the document. */
  onUncleared: () => void;
}

export const PREVIEW_FAILED = '材料预览未完成，请重新读取本单并核对权限';
const failed = saying(PREVIEW_FAILED);

const isPng = (base64: string) =>
  base64.startsWith('iVBORw0KGgo') && !/[^A-Za-z0-9+/]/.test(base64.replace(/={1,2}$/, ''));

const pageImage = (index: number) =>
  is.record({
    page: is.equal(index),
    width: is.integer(1, 1536),
    height: is.integer(1, 1536),
    image: is.text(1, 12 * 1024 * 1024).where(isPng),
  });

/** One page of an invoice or a receipt at a time. Each is granted and downloaded anew, and goes with its grant. */
export function createDocumentPreview({ client, port, change, onFailure, onUncleared }: PreviewOptions) {
  const loading = createLatestRequest();
  let isLoading = false;
  let opened: string | null = null;
  let expiry: unknown;

  function close(): void {
    loading.abort();
    if (expiry !== undefined) systemClock.clearTimeout(expiry);
    change({ shownPage: null });
    if (opened) port?.close(opened).catch(onUncleared);
    opened = null;
  }

  async function show(withdrawalId: string, documentId: string, index: number): Promise<void> {
    if (!port || isLoading) return;
    isLoading = true;
    close();
    change({ previewLoading: true });
    const signal = loading.begin();
    let bytes: Uint8Array | undefined;
    let own: string | undefined;
    try {
      const { url, expiresAt } = await client.document(withdrawalId, documentId, signal);
      const check = () => {
        if (signal.aborted || expiresAt <= serverNow()) throw failed();
      };
      bytes = await port.download(url, signal);
      if (!hasDocument(await client.summary(withdrawalId, signal), documentId)) throw failed();
      check();
      opened = own = port.operationId();
      const pageCount = is.integer(index + 1, 256).require(await port.open(own, bytes, expiresAt), failed);
      check();
      const page = pageImage(index).require(await port.page(own, index), failed);
      check();
      change({ shownPage: { ...page, documentId, pageCount } });
      expiry = systemClock.setTimeout(close, Math.min(expiresAt - serverNow(), LONGEST_TIMER_MS));
    } catch (error) {
      // It was closed while it opened, so what has opened since is still there.
      if (signal.aborted) return void (own && port.close(own).catch(() => {}));
      close();
      onFailure(error);
    } finally {
      bytes?.fill(0);
      isLoading = false;
      change({ previewLoading: false });
    }
  }

  return { show, close };
}
