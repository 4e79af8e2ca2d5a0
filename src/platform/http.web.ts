import { isLocalUri } from './localUri';
import type { Http } from './ports';

const LONG_TEXT = 500_000;

export const http: Http = {
  async fetch(url, init = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    const response = await fetch(url, { credentials: 'omit', ...init } as RequestInit);
    return Object.assign(response, { text: () => textInPieces(response) });
  },
};

/** The browser's own `text` freezes the page for as long as a reply of many megabytes comes in. */
async function textInPieces({ body }: Response): Promise<string> {
  if (!body) return '';
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    text += decoder.decode(piece.value, { stream: true });
    if (text.length > LONG_TEXT) await new Promise((resolve) => setTimeout(resolve));
  }
  return text + decoder.decode();
}
