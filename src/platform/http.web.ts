import { isLocalUri } from './localUri';
import type { Http } from './ports';

const PIECE_BYTES = 256 * 1024;

export const http: Http = {
  async fetch(url, init = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    const response = await fetch(url, { credentials: 'omit', ...init } as RequestInit);
    return Object.assign(response, { textPieces: () => textInPieces(response) });
  },
};

/** The browser's own `text` freezes the page for as long as a reply of many megabytes comes in. */
async function textInPieces({ body }: Response): Promise<string[]> {
  if (!body) return [];
  const reader = body.getReader();
  const decoder = new TextDecoder();
  const pieces: string[] = [];
  let bytesSincePause = 0;
  for (let read = await reader.read(); !read.done; read = await reader.read()) {
    for (let from = 0; from < read.value.length; from += PIECE_BYTES) {
      const bytes = read.value.subarray(from, from + PIECE_BYTES);
      pieces.push(decoder.decode(bytes, { stream: true }));
      bytesSincePause += bytes.length;
      if (bytesSincePause < PIECE_BYTES) continue;
      bytesSincePause = 0;
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
  return [...pieces, decoder.decode()];
}
