import { recordOf } from '../../core/json';
import { phoneTimeOf, serverNow } from '../../core/serverClock';
import { systemClock } from '../../platform/clock';
import { deviceCrypto } from '../../platform/deviceCrypto';
import { http } from '../../platform/http';
import { ownModule } from '../../platform/ownModule';
import { pdfRenderer } from '../../platform/pdf/pdfRenderer';
import type { PdfPageImage } from '../../platform/ports';
import { createPdfPreviewModule } from './createPdfPreviewModule';
import { moduleCalls } from './moduleCalls';
import { readInvoiceFileBytes } from './readInvoiceFileBytes';
import { invoiceBytesBase64 } from './validateInvoiceBytes';

export interface InvoicePageImage extends PdfPageImage {
  page: number;
}

export interface InvoicePreviewPort {
  operationId: () => string;
  download: (url: string, signal: AbortSignal) => Promise<Uint8Array>;
  /** Answers the number of pages, unchecked. */
  open: (operationId: string, bytes: Uint8Array, expiresAt: number) => Promise<unknown>;
  /** Answers an `InvoicePageImage`, unchecked. */
  page: (operationId: string, pageIndex: number) => Promise<unknown>;
  close: (operationId: string) => Promise<void>;
}

const findModule = ownModule('ZtvCoursePdfPreview', () => createPdfPreviewModule(pdfRenderer, systemClock));

export function invoicePreviewPort(): InvoicePreviewPort | undefined {
  const module = moduleCalls(findModule(), ['open', 'page', 'close']);
  if (!module) return undefined;
  return {
    operationId: () => deviceCrypto.randomUuid(),
    download: (url, signal) => readInvoiceFileBytes(http, url, 'pdf', signal),
    async open(operationId, bytes, expiresAt) {
      if (findModule() !== module || !(expiresAt > serverNow())) throw new Error('材料预览授权已失效');
      const base64 = invoiceBytesBase64(bytes);
      return recordOf(await module.open(operationId, base64, phoneTimeOf(expiresAt))).pageCount;
    },
    page: (operationId, pageIndex) => module.page(operationId, pageIndex),
    async close(operationId) {
      if ((await module.close(operationId)) !== true) throw new Error('材料缓存清理未确认');
    },
  };
}
