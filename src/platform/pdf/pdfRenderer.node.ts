/*
 * Opens a PDF with pdf.js inside Node and draws its pages through the function that the web page
 * uses too.
 */
import { createRequire } from 'node:module';
import path from 'node:path';

import type { PdfRenderer } from '../ports';
import { drawPage, WITHOUT_CODE } from './drawPage.web';

/** The same library in this process, on the canvas that it brings for Node. */
export const pdfRenderer: PdfRenderer = {
  async open(base64, signal) {
    const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
    // Finds the package's folder on the disk, where the character maps and fonts are.
    const require = createRequire(import.meta.filename);
    const folder = path.dirname(require.resolve('pdfjs-dist/package.json'));
    // A listener added below wouldn't hear an abort that came during the import.
    signal.throwIfAborted();
    const loading = getDocument({
      ...WITHOUT_CODE,
      data: new Uint8Array(Buffer.from(base64, 'base64')),
      cMapUrl: `${folder}/cmaps/`,
      standardFontDataUrl: `${folder}/standard_fonts/`,
    });
    // Ends a load in progress, and closes a document that is already open.
    signal.addEventListener('abort', () => void loading.destroy());
    const pdf = await loading.promise;
    // The size doesn't matter, as `drawPage` sets its own.
    const createCanvas = (): HTMLCanvasElement => require('@napi-rs/canvas').createCanvas(1, 1);
    return { pageCount: pdf.numPages, page: (index) => drawPage(pdf, index, createCanvas) };
  },
};
