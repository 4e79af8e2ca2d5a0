import { useLayoutEffect } from 'react';

import type { PdfFrameProps } from './pdfFrameProps';

/** The documents on the screen, newest last. Nothing is loaded. */
export const pdfFrames: PdfFrameProps[] = [];

export function PdfFrame(props: PdfFrameProps) {
  useLayoutEffect(() => {
    pdfFrames.push(props);
    return () => void pdfFrames.splice(pdfFrames.indexOf(props), 1);
  });
  return null;
}
