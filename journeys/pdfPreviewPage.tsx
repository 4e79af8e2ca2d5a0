import { createRoot } from 'react-dom/client';

import { type InvoicePreviewPort, invoicePreviewPort } from '../src/commerce/documents/invoicePreviewPort';
import { OffscreenHost } from '../src/platform/offscreen';

declare global {
  interface Window {
    preview: InvoicePreviewPort;
  }
}

createRoot(document.body.appendChild(document.createElement('div'))).render(<OffscreenHost />);
window.preview = invoicePreviewPort()!;
