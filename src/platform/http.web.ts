import { isLocalUri } from './localUri';
import type { Http } from './ports';

export const http: Http = {
  async fetch(url, init = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    return fetch(url, { credentials: 'omit', ...init } as RequestInit);
  },
};
