import { isLocalUri } from './localUri';
import type { Http } from './ports';

export type HttpTransport = (request: Request) => Response | Promise<Response>;

let transport: HttpTransport | null = null;

/** Hands every request to a function of this process; null goes back to the network. */
export function setHttpTransport(handle: HttpTransport | null): void {
  transport = handle;
}

export const http: Http = {
  async fetch(url, init = {}) {
    if (isLocalUri(url)) return (await import('./localResponse')).localResponse(url, init);
    return send(url, init as RequestInit);
  },
};

/** The way out of this process that requests and uploads share. */
export async function send(url: string, init: RequestInit): Promise<Response> {
  if (!transport) return fetch(url, init);
  const request = new Request(url, init);
  const signal = init.signal ?? undefined;
  const response = await unlessAborted(signal, transport(request));
  if (request.redirect === 'error' && response.headers.has('location')) throw new TypeError('redirected');
  // A body that is still being read ends with the signal, as on a real connection.
  const body = response.body?.pipeThrough(new TransformStream(), { signal });
  return Object.defineProperty(new Response(body, response), 'url', { value: request.url });
}

/** Takes the caller's signal: the request's own one can be garbage before it fires. */
function unlessAborted<T>(signal: AbortSignal | undefined, work: T | Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal?.reason);
    if (signal?.aborted) abort();
    signal?.addEventListener('abort', abort, { once: true });
    Promise.resolve(work)
      .then(resolve, reject)
      .finally(() => signal?.removeEventListener('abort', abort));
  });
}
