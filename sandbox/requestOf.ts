import type { IncomingMessage } from 'node:http';

/** The browser phone puts this before the headers that a page may not set, such as `date`. */
const PREFIX = 'x-sandbox-';

/** A request as a phone would have sent it. Its body is read only as fast as the sandbox takes it. */
export function requestOf(incoming: IncomingMessage, url: URL, signal: AbortSignal): Request {
  const headers = new Headers();
  const given = Object.entries(incoming.headers);
  for (const [name, value] of given) if (!name.startsWith(PREFIX)) headers.set(name, String(value));
  for (const [name, value] of given) {
    if (name.startsWith(PREFIX)) headers.set(name.slice(PREFIX.length), String(value));
  }
  const { method } = incoming;
  const body = method === 'GET' || method === 'HEAD' ? null : bodyOf(incoming);
  const init = { method, headers, body, signal, duplex: 'half' };
  return new Request(url, init);
}

function bodyOf(incoming: IncomingMessage): ReadableStream<Uint8Array> {
  const chunks: AsyncIterator<Uint8Array> = incoming[Symbol.asyncIterator]();
  return new ReadableStream(
    {
      async pull(stream) {
        const { done, value } = await chunks.next();
        if (done) stream.close();
        else stream.enqueue(value);
      },
    },
    { highWaterMark: 0 },
  );
}
