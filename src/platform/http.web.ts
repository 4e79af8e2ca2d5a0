import type { Http } from './ports';

export const http: Http = {
  fetch: (url, init) => fetch(url, { credentials: 'omit', ...init } as RequestInit),
};
