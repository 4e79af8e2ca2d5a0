import { readInPieces } from './httpBody';
import { isLocalUri } from './localUri';
import type { Http } from './ports';

export const http: Http = {
  async fetch(url, init = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    const response = await fetch(url, { credentials: 'omit', ...init } as RequestInit);
    return Object.assign(response, { textPieces: () => readInPieces(response.body) });
  },
};
