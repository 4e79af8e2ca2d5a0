import type { PDFDocumentProxy } from 'pdfjs-dist';

import type { PdfPageImage } from '../ports';

const LONGEST_SIDE = 1536;

/** Nothing in a document becomes code. Its own scripts run only in the library's viewer, which we don't carry. */
export const WITHOUT_CODE = { isEvalSupported: false, enableXfa: false, verbosity: 0 };

export async function drawPage(
  document: PDFDocumentProxy,
  index: number,
  createCanvas: () => HTMLCanvasElement,
): Promise<PdfPageImage> {
  const page = await document.getPage(index + 1);
  const natural = page.getViewport({ scale: 1 });
  const viewport = page.getViewport({ scale: LONGEST_SIDE / Math.max(natural.width, natural.height) });
  const size = { width: Math.round(viewport.width) || 1, height: Math.round(viewport.height) || 1 };
  const canvas = Object.assign(createCanvas(), size);
  // Drawing for the screen waits for animation frames, which a hidden page doesn't get.
  await page.render({ canvas, viewport, intent: 'print' }).promise;
  return { ...size, image: canvas.toDataURL('image/png').replace(/^[^,]*,/, '') };
}
