import { fromByteArray } from 'base64-js';
import { useEffect, useEffectEvent, useState } from 'react';

import { pdfRenderer } from './pdf/pdfRenderer';
import type { PdfFrameProps } from './pdfFrameProps';

async function* drawnPages(url: string, signal: AbortSignal): AsyncGenerator<string> {
  const response = await fetch(url, { signal, cache: 'no-store', credentials: 'omit', redirect: 'error' });
  if (!response.ok) throw new Error("The document didn't load.");
  const pdf = await pdfRenderer.open(fromByteArray(new Uint8Array(await response.arrayBuffer())), signal);
  for (let index = 0; index < pdf.pageCount; index += 1) yield (await pdf.page(index)).image;
}

/** The pages as pictures: a browser's own viewer would offer a download. */
export function PdfFrame({ url, title, allowNavigation, onError }: PdfFrameProps) {
  const [pages, setPages] = useState<string[]>([]);
  const show = useEffectEvent(async (address: string, signal: AbortSignal) => {
    setPages([]);
    if (!allowNavigation(address)) return;
    try {
      for await (const page of drawnPages(address, signal)) setPages((before) => [...before, page]);
    } catch {
      if (!signal.aborted) onError();
    }
  });
  useEffect(() => {
    const shown = new AbortController();
    void show(url, shown.signal);
    return () => shown.abort();
  }, [url]);

  return (
    <div role="document" aria-label={title} tabIndex={0} style={{ flex: 1, overflowY: 'auto' }}>
      {pages.map((page, index) => (
        <img key={index} alt={`第 ${index + 1} 页`} src={`data:image/png;base64,${page}`} width="100%" />
      ))}
    </div>
  );
}
