import { fetch } from 'expo/fetch';
import { cacheDirectory, deleteAsync } from 'expo-file-system/legacy';

import { readBody, readInPieces } from './httpBody';
import { isLocalUri } from './localUri';
import type { Http, HttpInit } from './ports';
import { withScreenOn } from './screenOn';

/** If the phone's client had a cache, it would keep replies on the disk in the clear. The header forbids it. */
const mustNotBeKept = ({ cache, headers = {} }: HttpInit) =>
  cache === 'no-store' || Object.keys(headers).some((name) => name.toLowerCase() === 'authorization');

/** Earlier versions had one, and kept what members read. */
const forgetKeptReplies = () =>
  deleteAsync(`${cacheDirectory}http-cache`, { idempotent: true }).catch(() => undefined);
let forgotten: Promise<void> | undefined;

export const http: Http = {
  async fetch(url, given = {}) {
    const { cache: _, credentials, headers, ...init } = given;
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    await (forgotten ??= forgetKeptReplies());
    const send = () =>
      fetch(url, {
        ...(init as { body?: string }),
        headers: { ...headers, ...(mustNotBeKept(given) && { 'Cache-Control': 'no-store' }) },
        // Left out, it would send the cookies of any host.
        credentials: credentials === 'include' ? 'include' : 'omit',
      });
    // Only a file is sent as bytes.
    const response = await (init.body instanceof Uint8Array ? withScreenOn(send) : send());
    // The response's own text() takes a body cut short, or aborted, for a whole one; its stream fails.
    const textPieces = () => readInPieces(response.body);
    const text = async () => (await textPieces()).join('');
    return {
      status: response.status,
      ok: response.ok,
      url: response.url,
      redirected: response.url !== url,
      headers: response.headers,
      body: response.body,
      text,
      textPieces,
      json: async () => JSON.parse(await text()),
      arrayBuffer: async () => (await readBody(response.body)).buffer,
    };
  },
};
