import { fetch } from 'expo/fetch';

import { readBody } from './httpBody';
import { isLocalUri } from './localUri';
import type { Http, HttpInit } from './ports';

// The phone's client keeps a cache and has no cache option: it obeys the request's header.
const cacheHeaders: Record<NonNullable<HttpInit['cache']>, Record<string, string>> = {
  default: {},
  'no-store': { 'Cache-Control': 'no-store' },
  'no-cache': { 'Cache-Control': 'no-cache' },
  reload: { 'Cache-Control': 'no-cache' },
};

export const http: Http = {
  async fetch(url, { cache = 'default', credentials, headers, ...init } = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    const response = await fetch(url, {
      ...(init as { body?: string }),
      headers: { ...headers, ...cacheHeaders[cache] },
      // Left out, it would send the cookies of any host.
      credentials: credentials === 'include' ? 'include' : 'omit',
    });
    // The response's own text() takes a body cut short, or aborted, for a whole one; its stream fails.
    const bytes = () => readBody(response.body);
    const text = async () => new TextDecoder().decode(await bytes());
    return {
      status: response.status,
      ok: response.ok,
      url: response.url,
      redirected: response.url !== url,
      headers: response.headers,
      body: response.body,
      text,
      json: async () => JSON.parse(await text()),
      arrayBuffer: async () => (await bytes()).buffer,
    };
  },
};
