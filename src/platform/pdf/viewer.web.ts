// Runs inside the hidden web view. scripts/buildPdfPage.ts makes the page of it.
import { toByteArray } from 'base64-js';
import { getDocument, GlobalWorkerOptions, type PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';

import { drawPage, WITHOUT_CODE } from './drawPage.web';
import { READY, type ViewerOrder } from './viewerOrders';

declare const WORKER_SCRIPT: string;
/** Character maps, fonts and image decoders in Base64, by file name: the page may fetch nothing. */
declare const CARRIED_FILES: Record<string, string | undefined>;
declare const ReactNativeWebView: { postMessage(data: string): void };

/**
 * pdf.js creates this itself and asks it for a file by name, where it would otherwise fetch an
 * address.
 */
class CarriedFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const file = CARRIED_FILES[filename];
    if (!file) throw new Error(`The page doesn't carry ${filename}.`);
    return toByteArray(file);
  }
}

const pieces: string[] = [];
let pdf: PDFDocumentProxy | undefined;

/**
 * Failures are answered too, with null; a silent one would keep the app waiting until its time
 * limit.
 */
async function answer(question: number, work: () => Promise<unknown>): Promise<void> {
  ReactNativeWebView.postMessage(`${question}:${JSON.stringify(await work().catch(() => null))}`);
}

async function open(): Promise<number> {
  // The worker starts from text within the page, so no script has to be fetched.
  const script = new Blob([WORKER_SCRIPT], { type: 'text/javascript' });
  GlobalWorkerOptions.workerPort = new Worker(URL.createObjectURL(script));
  // `splice(0)` empties the list as it reads it, so the pieces aren't held beside the decoded
  // bytes.
  const data = toByteArray(pieces.splice(0).join(''));
  const options = { ...WITHOUT_CODE, useWorkerFetch: false, BinaryDataFactory: CarriedFiles };
  pdf = await getDocument({ data, ...options }).promise;
  return pdf.numPages;
}

function obey(event: Event): void {
  // Other messages may reach the window as well, and only text can be an order.
  if (!('data' in event) || typeof event.data !== 'string') return;
  const order: ViewerOrder = JSON.parse(event.data);
  if ('piece' in order) return void pieces.push(order.piece);
  const { question, index } = order;
  void answer(question, async () => {
    // JSON leaves out an undefined index, so the question for the count arrives without one. It
    // has to come before any page, which is null until the document is open.
    if (index === undefined) return open();
    return pdf ? drawPage(pdf, index, () => document.createElement('canvas')) : null;
  });
}

// The web view delivers messages to the document on Android and to the window on iOS.
document.addEventListener('message', obey);
addEventListener('message', obey);
// Posts "0:true". Both listeners are in place by then, so no order sent in reply is lost.
addEventListener('load', () => void answer(READY, async () => true));
